/*
 * Obeys the service's "migrate" event until the room closes. resolveVoiceMigrationPlan first
 * decides whether the order concerns this session; then the socket moves, the old session ends and
 * a new one starts, in that order. If a step fails while the session is still current, the
 * ordinary reconnect takes over.
 */
import { toText } from "../../../core/toText";
import { endForNext } from "./sessionRecovery";
import type { VoiceRoom } from "../voiceRoom";
import { resolveVoiceMigrationPlan } from "./serviceOrders";

/** Takes the session to another voice server when the service wants it there. */
export function followMigrations(room: VoiceRoom): void {
  const { kind, state, session, signalling } = room;
  // One move at a time: an order that comes during another is dropped, and its number is not
  // stored.
  let isMigrating = false;

  async function migrate(payload: Record<string, unknown> | undefined): Promise<void> {
    const { roomId, voiceSocketUrl } = state.getState();
    const plan = resolveVoiceMigrationPlan({
      payload,
      scopeKey: kind.key,
      scopeId: roomId,
      activeVoiceSessionId: session.voiceSessionId,
      activeCallId: kind.callId?.(),
      activeSocketUrl: voiceSocketUrl,
      lastSeq: session.lastMigrationSeq,
    });
    if (!plan || session.manualLeave || isMigrating) return;
    const isCurrent = room.holdSession();
    // Stored before the first await, so the same order is not obeyed twice: while 7 is stored,
    // another 7 gives no plan.
    session.lastMigrationSeq = plan.nextSeq;
    isMigrating = true;
    room.tellError("server", "Администратор переносит голосовой сервер...");
    const [nodeId, region] = [toText(payload?.nodeId), toText(payload?.region)];
    kind.note?.({ type: "migrating", nodeId, region });
    try {
      // False means that the session changed meanwhile, so nothing is ended here; the finally
      // block still clears isMigrating.
      if (!(await signalling.connectVoiceSocketByWsUrl(plan.targetWsUrl))) return;
      // endForNext keeps the socket, so startVoice joins over the one just connected.
      endForNext(room);
      // Until it is up, it is looked after like one that was lost.
      session.reconnectPending = true;
      await room.startVoice();
    } catch {
      if (isCurrent()) room.recovery.triggerVoiceReconnect(kind.texts.migrationFailed);
    } finally {
      isMigrating = false;
    }
  }

  room.onClose(
    signalling.listen({ migrate: (event?: Record<string, unknown>) => void migrate(event) }),
  );
}
