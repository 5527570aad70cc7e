/*
 * Asks the service for new ICE parameters and applies them to the existing transport, so that its
 * producers and consumers need not be built again. Whether an attempt may start is decided from
 * the room's state and from what is remembered of earlier attempts on the same transport.
 */
import type { types } from "mediasoup-client";
import { shouldAttemptVoiceIceRestart } from "./voiceRecovery";
import type { RoomTransport, TalkingRoom } from "./voiceRoom";

/** Looks for a new way through the network under a transport that stays. Never fails. */
export type RestartIce = (transport: RoomTransport) => Promise<void>;

export function iceRestarts(room: TalkingRoom): RestartIce {
  const { state, session, dependencies, signalling } = room;
  // Keyed weakly by transport: a discarded one takes its record with it, and a new one starts
  // fresh.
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
    attempts.set(transport, attempt);
    // Set before the first `await`, so a second call meanwhile already finds it.
    attempt.inFlight = true;
    try {
      const reply = await signalling.emitVoiceAsync<{ iceParameters?: types.IceParameters }>(
        "restartIce",
        { transportId: transport.id },
      );
      const iceParameters = reply?.iceParameters;
      if (iceParameters) await transport.restartIce({ iceParameters });
    } catch {
      // The transport's next state tells whether it needs another attempt.
    }
    // Reached after a failure too, otherwise the transport would stay marked as busy for good. The
    // time counts from the end of the attempt, not its start.
    attempt.inFlight = false;
    attempt.lastAt = dependencies.clock.now();
  };
}
