/*
 * Asks the service for new ICE parameters and applies them to a transport that stays in place.
 * Each transport has a small record of whether a request is running and when the last one ended,
 * and shouldAttemptVoiceIceRestart decides from it before anything is sent. Failures end here,
 * except that an error reading as kind.absent, in a session that is still current, calls
 * onForgotten.
 */
import type { types } from "mediasoup-client";
import { errorText } from "../../../core/toText";
import { shouldAttemptVoiceIceRestart } from "./transportRecovery";
import type { RoomTransport } from "../roomSession";
import type { TalkingRoom } from "../talkingRoom";

/** Looks for a new way through the network under a transport that stays. Never fails. */
type RestartIce = (transport: RoomTransport) => Promise<void>;

export function iceRestarts(room: TalkingRoom, onForgotten: () => void): RestartIce {
  const { kind, state, session, dependencies, signalling, holdSession } = room;
  // Held weakly, so a record goes with its transport and needs no clearing when a session ends.
  const attempts = new WeakMap<RoomTransport, { inFlight: boolean; lastAt: number }>();

  return async (transport) => {
    const { roomId, connected } = state.getState();
    const attempt = attempts.get(transport) ?? { inFlight: false, lastAt: 0 };
    const isAllowed = shouldAttemptVoiceIceRestart({
      transportId: transport.id,
      scopeId: roomId,
      sessionEligible: connected && !session.manualLeave,
      ...attempt,
      now: dependencies.clock.now(),
    });
    if (!isAllowed) return;
    // No await stands between the check and this mark, so a second call for the same transport
    // already finds inFlight true.
    attempts.set(transport, attempt);
    attempt.inFlight = true;
    // Taken before the request: the session may change while the answer is on its way, and an old
    // failure must not touch the new one.
    const isCurrent = holdSession();
    try {
      const reply = await signalling.emitVoiceAsync<{ iceParameters?: types.IceParameters }>(
        "restartIce",
        { transportId: transport.id },
      );
      const iceParameters = reply?.iceParameters;
      if (iceParameters) await transport.restartIce({ iceParameters });
    } catch (error) {
      // Of other failures the transport's next state tells whether it needs another attempt.
      if (isCurrent() && errorText(error) === kind.absent) onForgotten();
    }
    // Reached after a caught failure too, so lastAt counts from the end of an attempt, not from
    // its start.
    attempt.inFlight = false;
    attempt.lastAt = dependencies.clock.now();
  };
}
