import { listenTo } from "../../core/gateway/listenTo";
import { iceRestarts } from "./iceRestarts";
import {
  resolveVoiceTransportRecoveryPlan,
  shouldRunVoiceTransportRecovery,
  shouldTriggerVoiceReconnect,
} from "./voiceRecovery";
import type { RoomRecovery, VoiceRoom } from "./voiceRoom";

/** From a failed join or a lost session to the join that follows by itself. */
const AUTO_RETRY_MS = 1500;
/** After a lost session whose first successor fails as well; each wait is this much longer than the last. */
const NEXT_ATTEMPT_MS = 3000;
/** Nobody wants to find himself in a conversation that he has long given up. */
const MAX_ATTEMPTS = 5;

/** The session ends, but not the stay: the next one takes its place, over the same socket. */
export function endForNext(room: VoiceRoom): void {
  room.cleanup(room.kind.leavesToRejoin, {
    preserveUsers: true,
    preserveRelay: true,
    preserveSocket: true,
    preservePictures: true,
  });
}

/** Keeps the session alive: first on its transports, then by a new one. */
export function roomRecovery(room: VoiceRoom): RoomRecovery {
  const { kind, state, session, dependencies } = room;
  const restartIceOf = iceRestarts(room);
  /** In a row, by transport id. */
  const failures = new Map<string, number>();
  /** A join whose requests went down with the connection: their answers never come. */
  let lostJoin: Promise<void> | null = null;
  let failedAttempts = 0;

  const mayRejoin = (): boolean => !session.manualLeave && kind.mayRejoin();

  function triggerVoiceReconnect(message: string): void {
    const isDue = shouldTriggerVoiceReconnect({
      scopeId: state.getState().roomId,
      sessionEligible: !session.manualLeave,
      reconnectPending: session.reconnectPending,
    });
    if (!isDue) return;
    session.reconnectPending = true;
    endForNext(room);
    state.setState({ autoRetry: true });
    room.tellError("server", message);
    kind.note?.({ type: "reconnecting" });
  }

  function restartIce(): void {
    for (const transport of [session.sendTransport, session.recvTransport]) {
      if (transport) void restartIceOf(transport);
    }
  }

  function startAgain(): void {
    if (lostJoin !== null && lostJoin === session.joining) endForNext(room);
    lostJoin = null;
    if (session.joining === null && mayRejoin()) void room.startVoice();
  }

  function tryOnAfterFailure(): (() => void) | undefined {
    const { connected, connecting } = state.getState();
    if (connected || !session.reconnectPending) {
      failedAttempts = 0;
      return undefined;
    }
    if (connecting) return undefined;
    if (failedAttempts >= MAX_ATTEMPTS) {
      room.producers.stopPictures();
      return undefined;
    }
    failedAttempts += 1;
    return dependencies.clock.after(failedAttempts * NEXT_ATTEMPT_MS, startAgain);
  }

  room.follow(() => [state.getState().connecting], tryOnAfterFailure);
  room.follow(
    () => {
      const { autoRetry, connected, roomId } = state.getState();
      return [autoRetry, connected, roomId, mayRejoin()];
    },
    () => {
      const { autoRetry, connected } = state.getState();
      if (!autoRetry || connected || !mayRejoin()) return;
      return dependencies.clock.after(AUTO_RETRY_MS, () => void room.startVoice());
    },
  );
  room.onClose(
    room.signalling.followConnection({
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
        scopeId: state.getState().roomId,
        sessionEligible: !session.manualLeave,
      });
      if (!isPossible) return;
      restartIce();
      if (!state.getState().connected) triggerVoiceReconnect("Переподключаемся...");
    },
    end: () => failures.clear(),
  };
}
