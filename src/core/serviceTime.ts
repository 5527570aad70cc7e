import type { Time } from "./records";

/**
 * How far the service's clock is ahead of this computer's, which may be hours off. Live messages teach it: they
 * arrive at the moment that they name.
 */
let aheadMs = 0;

const LIVE_MESSAGE = /^(dm|channel)(:\d+:message|\.notify)$/;

/** To be called with every event of the gateway. */
export function learnServiceTime(event: string, payload: unknown): void {
  if (!LIVE_MESSAGE.test(event)) return;
  const { createdAt } = (payload ?? {}) as { createdAt?: Time | null };
  const time = Date.parse(createdAt ?? "");
  if (Number.isFinite(time)) aheadMs = time - Date.now();
}

/** A moment of this computer's clock as the service would date it, so that it finds its place among messages. */
export function toServiceTime(time: number): number {
  return time + aheadMs;
}
