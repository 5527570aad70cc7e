import { toText } from "../../core/toText";
import type { Clock } from "../../core/clock";
import type { VoiceSocket } from "./voiceRouting";

const EMIT_TIMEOUT_MS = 10_000;
/** Who is on his way out waits for nobody. */
const LEAVE_TIMEOUT_MS = 1500;

/** Fails with the service's own words, or when no answer comes in time: then nothing is sent later. */
export function request(
  socket: VoiceSocket,
  clock: Clock,
  event: string,
  payload: Record<string, unknown>,
  timeoutMs = EMIT_TIMEOUT_MS,
): Promise<unknown> {
  const limit = timeoutMs > 0 && Number.isFinite(timeoutMs) ? timeoutMs : EMIT_TIMEOUT_MS;
  return new Promise((resolve, reject) => {
    const stopWaiting = clock.after(limit, () => reject(new Error(`Timeout waiting for ${event}`)));
    socket.timeout(limit).emit(event, payload, (failure, reply) => {
      // The connection was lost or the limit reached: both end with the limit.
      if (failure) return;
      stopWaiting();
      const refusal = toText((reply as { error?: unknown } | null | undefined)?.error);
      if (refusal) reject(new Error(refusal));
      else resolve(reply);
    });
  });
}

/** Never fails: refused or not heard, the member is gone all the same. */
export async function requestLeave(
  socket: VoiceSocket,
  clock: Clock,
  channelId: unknown,
): Promise<void> {
  await request(socket, clock, "voice.leave", { channelId }, LEAVE_TIMEOUT_MS).catch(() => {});
}
