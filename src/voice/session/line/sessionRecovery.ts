import { JOINED_ELSEWHERE } from "../../../core/dialogs/joinedElsewhere";
import { listenTo } from "../../../core/gateway/listenTo";
import { iceRestarts } from "./iceRestarts";
import { NOTHING_OPEN } from "../ownWishes";
import type { RoomTransport } from "../roomSession";
import { CONNECTION_LOST } from "../roomState";
import {
  resolveVoiceTransportRecoveryPlan,
  shouldRunVoiceTransportRecovery,
  shouldTriggerVoiceReconnect,
} from "./transportRecovery";
import type { RoomRecovery, VoiceRoom } from "../voiceRoom";

/** How long a failed join or a lost session waits for the next join. */
const AUTO_RETRY_MS = 1500;
/** Once that has failed too, each wait is this much longer than the last. */
const NEXT_ATTEMPT_MS = 3000;
const LONGEST_WAIT_MS = 15_000;
/** Nobody wants to find himself in a conversation that he has long given up. */
const AWAY_LIMIT_MS = 3 * 60_000;
const PRESENT_EVERY_MS = 5000;

const UNSTABLE = "Связь с голосовым сервером нестабильна. Переподключаемся...";

/** Ends the session, and keeps what the next one goes on with: the people, the socket, and what the user sends. */
export function endForNext(room: VoiceRoom): void {
  const { session } = room;
  session.lostSessionId = session.voiceSessionId ?? session.lostSessionId;
  room.cleanup(room.kind.leavesToRejoin, {
    preserveUsers: true,
    preserveRelay: true,
    preserveSocket: true,
    preserveWishes: true,
  });
}

/** Keeps the session alive: first on its transports, then by a new one. */
export function sessionRecovery(room: VoiceRoom): RoomRecovery {
  const { kind, state, session, dependencies } = room;
  const restartIceOf = iceRestarts(room, () => triggerVoiceReconnect(UNSTABLE));
  /** In a row, by the id of each transport that is in use. */
  const failures = new Map<string, number>();
  /** A join whose requests went down with the connection: their answers never come. */
  let lostJoin: Promise<void> | null = null;

  const mayRejoin = (): boolean => !session.manualLeave && kind.mayRejoin();

  /** A clock that was set back in the middle of a talk does not end it. */
  function isAwayTooLong(): boolean {
    const { presentAt } = session;
    return presentAt !== null && dependencies.clock.now() - presentAt >= AWAY_LIMIT_MS;
  }

  function triggerVoiceReconnect(message: string): void {
    const isDue = shouldTriggerVoiceReconnect({
      scopeId: state.getState().roomId,
      sessionEligible: !session.manualLeave,
      reconnectPending: session.reconnectPending,
    });
    if (!isDue) return;
    session.reconnectPending = true;
    endForNext(room);
    room.tellError("server", message);
    kind.note?.({ type: "reconnecting" });
    state.setState({ autoRetry: true });
  }

  function restartIce(isWanted: (transport: RoomTransport) => boolean = () => true): void {
    for (const transport of [session.sendTransport, session.recvTransport]) {
      if (transport && isWanted(transport)) void restartIceOf(transport);
    }
  }

  function startAgain(): void {
    const { connected, failed } = state.getState();
    // Who has read that he is not in the room has perhaps forgotten that he wanted to be.
    if (connected || failed) return;
    if (lostJoin !== null && lostJoin === session.joining) endForNext(room);
    lostJoin = null;
    if (session.joining !== null || !mayRejoin()) return;
    if (isAwayTooLong()) giveUp();
    else void room.startVoice();
  }

  /** From now on only the user's own press joins, and opens anything. */
  function giveUp(): void {
    session.reconnectPending = false;
    // The service may have taken him in all the same, and would show him to the others.
    room.signalling.emitVoiceEvent("leave");
    room.tellError("server", session.refusal ?? kind.texts.joinFailed);
    state.setState({ autoRetry: false, failed: true, wishes: NOTHING_OPEN });
  }

  /** Null when it would be in vain. A first join is tried twice; who was in before is brought back for a while. */
  function untilNextJoin(): number | null {
    const { failedJoins, reconnectPending, refusal } = session;
    if (refusal === JOINED_ELSEWHERE || isAwayTooLong()) return null;
    if (!reconnectPending) return failedJoins > 1 ? null : AUTO_RETRY_MS;
    return Math.min(failedJoins * NEXT_ATTEMPT_MS || AUTO_RETRY_MS, LONGEST_WAIT_MS);
  }

  function stayPresent(): void {
    // A machine that has slept wakes up in a session that only seems to stand.
    if (isAwayTooLong()) triggerVoiceReconnect(CONNECTION_LOST);
    else if (state.getState().lineStands) session.presentAt = dependencies.clock.now();
  }

  room.follow(
    () => {
      const { autoRetry, connected, connecting, roomId } = state.getState();
      return [autoRetry && !connected && !connecting && mayRejoin(), roomId];
    },
    (isToJoin) => {
      if (!isToJoin) return undefined;
      const wait = untilNextJoin();
      if (wait !== null) return dependencies.clock.after(wait, startAgain);
      giveUp();
      return undefined;
    },
  );
  room.follow(
    () => [state.getState().connected],
    (connected) => {
      if (!connected) return undefined;
      if (failures.size === 0) state.setState({ lineStands: true });
      // What has broken during the join was left alone until now, and would never tell of it again.
      restartIce(({ id }) => Boolean(failures.get(id)));
      return dependencies.clock.every(PRESENT_EVERY_MS, stayPresent);
    },
  );
  room.follow(
    () => [state.getState().connected && state.getState().lineStands],
    (isWellAgain) => {
      if (isWellAgain) room.tellError("server", null);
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
      if (connectionState === "connected" || plan.shouldRestartIce) {
        state.setState({ lineStands: [...failures.values()].every((count) => count === 0) });
      }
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
    end() {
      failures.clear();
      state.setState({ lineStands: false });
    },
  };
}
