import { listenTo } from "../../core/gateway/listenTo";
import { iceRestarts } from "./iceRestarts";
import { NOTHING_OPEN } from "./ownWishes";
import { CONNECTION_LOST } from "./roomState";
import {
  resolveVoiceTransportRecoveryPlan,
  shouldRunVoiceTransportRecovery,
  shouldTriggerVoiceReconnect,
} from "./voiceRecovery";
import type { RoomSession } from "./roomSession";
import type { RoomRecovery, VoiceRoom } from "./voiceRoom";

/** From a failed join or a lost session to the join that follows by itself. */
const AUTO_RETRY_MS = 1500;
/** After a lost session whose first successor fails as well; each wait is this much longer than the last. */
const NEXT_ATTEMPT_MS = 3000;
/** Nobody wants to find himself in a conversation that he has long given up. */
const MAX_ATTEMPTS = 5;

const UNSTABLE = "Связь с голосовым сервером нестабильна. Переподключаемся...";

/** The session ends, but not the stay: the next one takes its place, over the same socket. */
export function endForNext(room: VoiceRoom): void {
  room.cleanup(room.kind.leavesToRejoin, {
    preserveUsers: true,
    preserveRelay: true,
    preserveSocket: true,
    preserveWishes: true,
  });
}

/** Keeps the session alive: first on its transports, then by a new one. */
export function roomRecovery(room: VoiceRoom): RoomRecovery {
  const { kind, state, session, dependencies } = room;
  const restartIceOf = iceRestarts(room, () => triggerVoiceReconnect(UNSTABLE));
  /** In a row, by transport id. */
  const failures = new Map<string, number>();
  /** A join whose requests went down with the connection: their answers never come. */
  let lostJoin: Promise<void> | null = null;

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
    // Who was turned away has perhaps forgotten that he asked, and would be heard without knowing it.
    const isTurnedAway = session.isRefused && !session.reconnectPending;
    if (state.getState().failed && isTurnedAway) return;
    if (lostJoin !== null && lostJoin === session.joining) endForNext(room);
    lostJoin = null;
    if (session.joining === null && mayRejoin()) void room.startVoice();
  }

  room.follow(
    () => {
      const { autoRetry, connected, connecting, roomId } = state.getState();
      return [autoRetry, connected, connecting, roomId, mayRejoin()];
    },
    () => {
      const { autoRetry, connected, connecting } = state.getState();
      if (!autoRetry || connected || connecting || !mayRejoin()) return undefined;
      const wait = untilNextJoin(session);
      if (wait !== null) return dependencies.clock.after(wait, startAgain);
      // From now on only the user's own press joins, and opens anything.
      state.setState({ wishes: NOTHING_OPEN });
      // The service may have taken him in all the same, and would show him to the others.
      room.signalling.emitVoiceEvent("leave");
      state.setState({ failed: true });
      return undefined;
    },
  );
  room.onClose(
    room.signalling.followConnection({
      connect: startAgain,
      disconnect() {
        lostJoin = session.joining;
        if (state.getState().connected) {
          triggerVoiceReconnect(CONNECTION_LOST);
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
      if (plan.shouldTriggerReconnect && !kind.mustStay?.()) {
        triggerVoiceReconnect(UNSTABLE);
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

/** Null when it would be in vain: a first join is tried twice, and who was in before is brought back for a while. */
function untilNextJoin({ failedJoins, reconnectPending }: RoomSession): number | null {
  const tries = reconnectPending ? MAX_ATTEMPTS : 1;
  if (failedJoins > tries) return null;
  return reconnectPending && failedJoins > 0 ? failedJoins * NEXT_ATTEMPT_MS : AUTO_RETRY_MS;
}
