import { listenTo } from "../../core/gateway/listenTo";
import {
  resolveVoiceTransportRecoveryPlan,
  shouldRunVoiceTransportRecovery,
  shouldTriggerVoiceReconnect,
} from "./voiceRecovery";
import type { GuildVoiceRoom, RoomRecovery } from "./voiceRoom";
import { iceRestarts } from "./iceRestarts";
import { sessionFacts, shouldAutoStartVoice } from "../../guild-voice/room/sessionPredicates";

/** The session ends, but not the stay: the next one takes its place, over the same socket. */
export const KEEP_PLACE = { preserveUsers: true, preserveRelay: true, preserveSocket: true };

/** After a lost session whose first successor fails as well; each wait is this much longer than the last. */
const NEXT_ATTEMPT_MS = 3000;
/** Nobody wants to find himself in a conversation that he has long given up. */
const MAX_ATTEMPTS = 5;

/** Keeps the session alive: first on its transports, then by a new one. */
export function roomRecovery(room: GuildVoiceRoom): RoomRecovery {
  const { state, session, dependencies } = room;
  const restartIceOf = iceRestarts(room);
  /** In a row, by transport id. */
  const failures = new Map<string, number>();
  /** A join whose requests went down with the connection: their answers never come. */
  let lostJoin: Promise<void> | null = null;
  let failedAttempts = 0;

  function triggerVoiceReconnect(message: string): void {
    const isDue = shouldTriggerVoiceReconnect({
      scopeId: state.getState().channelId,
      sessionEligible: !session.manualLeave,
      reconnectPending: session.reconnectPending,
    });
    if (!isDue) return;
    session.reconnectPending = true;
    room.cleanup(false, KEEP_PLACE);
    state.setState({ error: message, autoRetry: true });
  }

  function restartIce(): void {
    for (const transport of [session.sendTransport, session.recvTransport]) {
      if (transport) void restartIceOf(transport);
    }
  }

  function startAgain(): void {
    if (lostJoin !== null && lostJoin === session.joining) room.cleanup(false, KEEP_PLACE);
    lostJoin = null;
    if (shouldAutoStartVoice(sessionFacts(room))) void room.startVoice();
  }

  function tryOnAfterFailure(): (() => void) | undefined {
    const { connected, connecting } = state.getState();
    if (connected || !session.reconnectPending) failedAttempts = 0;
    else if (!connecting && failedAttempts < MAX_ATTEMPTS) {
      failedAttempts += 1;
      return dependencies.clock.after(failedAttempts * NEXT_ATTEMPT_MS, startAgain);
    }
    return undefined;
  }

  room.follow(() => [state.getState().connecting], tryOnAfterFailure);
  room.onClose(
    room.signalling.listen({
      connect: startAgain,
      disconnect() {
        lostJoin = session.joining;
        if (state.getState().connected) {
          triggerVoiceReconnect("Соединение потеряно. Переподключаемся...");
        }
      },
    }),
  );
  // The gateway may be back while the voice server that the room waits for is gone for good.
  room.onClose(listenTo(dependencies.gateway, { connect: startAgain }));

  return {
    handleTransportState(transport, connectionState) {
      const plan = resolveVoiceTransportRecoveryPlan({
        state: connectionState,
        currentFailures: failures.get(transport.id),
      });
      failures.set(transport.id, plan.nextFailures);
      if (plan.shouldRestartIce) void restartIceOf(transport);
      if (plan.shouldForceRelay) session.forceRelay = true;
      if (plan.shouldTriggerReconnect) {
        triggerVoiceReconnect("Связь с голосовым сервером нестабильна. Переподключаемся...");
      }
    },
    triggerVoiceReconnect,
    restartIce,
    manualReconnect() {
      const isPossible = shouldRunVoiceTransportRecovery({
        scopeId: state.getState().channelId,
        sessionEligible: !session.manualLeave,
      });
      if (!isPossible) return;
      restartIce();
      if (!state.getState().connected) triggerVoiceReconnect("Переподключаемся...");
    },
    end: () => failures.clear(),
  };
}
