import { PLACE_KEPT_MS } from "../../../core/dialogs/callTimes";
import { toText } from "../../../core/toText";
import type { Id } from "../../../core/records";
import type { RoomBase } from "../roomBase";
import type { VoiceSocket } from "../line/voiceSocket";

const EMIT_TIMEOUT_MS = 10_000;
/** How the failure begins when no answer came in time. */
export const NO_ANSWER = "Timeout waiting for";
/** Who is on his way out waits for nobody. */
const LEAVE_TIMEOUT_MS = 1500;

/** What is said about a room on one connection, whichever connection the room itself uses by now. */
interface RoomMessage {
  readonly socket: VoiceSocket;
  readonly roomId: Id | null;
  /** Without the prefix of the room's kind. */
  readonly event: string;
  readonly payload?: Record<string, unknown>;
}

/** Why something is refused, in words for the user. Of other failures he is told what they mean to him. */
export class Refusal extends Error {}

/** Fails with a refusal in the service's own words, or when no answer comes in time: then nothing is sent later. */
export function request(
  { kind, dependencies: { clock } }: RoomBase,
  { socket, roomId, event, payload }: RoomMessage,
  timeoutMs = EMIT_TIMEOUT_MS,
): Promise<unknown> {
  const limit = timeoutMs > 0 && Number.isFinite(timeoutMs) ? timeoutMs : EMIT_TIMEOUT_MS;
  const name = `${kind.prefix}.${event}`;
  return new Promise((resolve, reject) => {
    const stopWaiting = clock.after(limit, () => reject(new Error(`${NO_ANSWER} ${name}`)));
    const named = { [kind.key]: roomId, ...payload };
    socket.timeout(limit).emit(name, named, (failure, reply) => {
      // The connection was lost or the limit reached: both end with the limit.
      if (failure) return;
      stopWaiting();
      const refusal = toText((reply as { error?: unknown } | null | undefined)?.error);
      if (refusal) reject(new Refusal(refusal));
      else resolve(reply);
    });
  });
}

/**
 * Never fails: refused or not heard, the member is gone all the same. Without a connection it is said as soon as
 * there is one, before anything that is asked for later.
 */
export async function requestLeave(room: RoomBase, socket: VoiceSocket, roomId: Id): Promise<void> {
  const limit = socket.connected ? LEAVE_TIMEOUT_MS : PLACE_KEPT_MS;
  await request(room, { socket, roomId, event: "leave" }, limit).catch(() => {});
}

/** Tells without waiting. Lost when there is no connection: a later session would be told of it. */
export function tell({ kind }: RoomBase, { socket, roomId, event, payload }: RoomMessage): void {
  if (socket.connected) socket.emit(`${kind.prefix}.${event}`, { [kind.key]: roomId, ...payload });
}
