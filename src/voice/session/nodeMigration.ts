/*
 * Listens for the service's order to move and carries the session over: connect to the named
 * server, clean up the old session, start voice again. The socket comes first, so a server that
 * can't be reached fails the move before anything is torn down, and the catch then hands over to
 * the reconnect.
 */
import { resolveVoiceMigrationPlan } from "./voiceSessionPlans";
import type { GuildVoiceRoom } from "./voiceRoom";
import { KEEP_PLACE } from "./roomRecovery";

/** Takes the session to another voice server when the service wants it there. */
export function followMigrations(room: GuildVoiceRoom): void {
  const { state, session, signalling } = room;
  let isMigrating = false;

  async function migrate(payload: Record<string, unknown> | undefined): Promise<void> {
    const { channelId, voiceSocketUrl } = state.getState();
    const plan = resolveVoiceMigrationPlan({
      payload,
      scopeKey: "channelId",
      scopeId: channelId,
      activeVoiceSessionId: session.voiceSessionId,
      activeSocketUrl: voiceSocketUrl,
      lastSeq: session.lastMigrationSeq,
    });
    // An order that comes during a move is dropped without its number being noted.
    if (!plan || session.manualLeave || isMigrating) return;
    // Held before the first wait, so that a late failure triggers no reconnect for a session that
    // has since moved on.
    const isCurrent = room.holdSession();
    session.lastMigrationSeq = plan.nextSeq;
    isMigrating = true;
    state.setState({ error: "Администратор переносит голосовой сервер..." });
    try {
      // False means that the session moved on during the connecting: its successor must not be
      // cleaned up here.
      if (!(await signalling.connectVoiceSocketByWsUrl(plan.targetWsUrl))) return;
      room.cleanup(false, KEEP_PLACE);
      session.reconnectPending = false;
      await room.startVoice();
    } catch {
      if (!isCurrent()) return;
      room.recovery.triggerVoiceReconnect(
        "Не удалось сменить голосовой сервер. Переподключаемся...",
      );
    } finally {
      isMigrating = false;
    }
  }

  room.onClose(
    signalling.listen({
      "voice.migrate": (event?: Record<string, unknown>) => void migrate(event),
    }),
  );
}
