import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { GuildVoiceRoom } from "../../voice/session/voiceRoom";
import { sessionFacts, shouldAutoStartVoice, shouldRunVoiceAutoRetry } from "./sessionPredicates";

const AUTO_RETRY_MS = 1500;

/**
 * Joins and leaves as the rest of the client wants it. A press on a channel changes the voice context
 * in several steps, and each looks like a wish of its own: the room acts when they are all done, and
 * so comes to one join.
 */
export function followVoiceContext(room: GuildVoiceRoom): void {
  const { state, session, dependencies, follow } = room;
  const { voice, callUi, clock } = dependencies;
  let handledJoinToken = voice.getState().joinToken;
  let isWaiting = false;
  let isClosed = false;

  function changeChannel(channelId: Id | null): void {
    if (state.getState().channelId !== null) room.cleanup(true);
    state.setState({ channelId });
  }

  function act(): void {
    isWaiting = false;
    if (isClosed) return;
    const { voiceChannel, joinToken, setVoiceLeft } = voice.getState();
    const channelId = channelIdOf(voiceChannel);
    if (channelId !== state.getState().channelId) changeChannel(channelId);
    if (channelId !== null && joinToken !== handledJoinToken) {
      handledJoinToken = joinToken;
      const chosenByUser = !session.moving;
      session.moving = false;
      setVoiceLeft(false);
      room.cleanup(session.connectedChannelId !== null);
      void room.startVoice({ chosenByUser });
    } else if (shouldAutoStartVoice(sessionFacts(room))) {
      void room.startVoice();
    }
  }

  function actSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    queueMicrotask(act);
  }

  /** The room's own record there comes and goes with its sessions. */
  const isInCall = (): boolean => (callUi.getState().hud?.owner ?? "guild") !== "guild";

  room.onClose(() => (isClosed = true));
  follow(() => {
    const { voiceChannel, joinToken, voiceLeft } = voice.getState();
    return [channelIdOf(voiceChannel), joinToken, voiceLeft, isInCall()];
  }, actSoon);
  follow(
    () => {
      const { autoRetry, connected, channelId } = state.getState();
      return [autoRetry, connected, channelId, voice.getState().voiceLeft, isInCall()];
    },
    () => {
      if (!shouldRunVoiceAutoRetry(sessionFacts(room))) return;
      return clock.after(AUTO_RETRY_MS, () => void room.startVoice());
    },
  );
  follow(
    () => [state.getState().connected, state.getState().users, voice.getState().voiceLeft],
    () => {
      const { connected, users } = state.getState();
      const { voiceLeft, setVoiceConnected, setVoiceUserIds } = voice.getState();
      setVoiceConnected(connected);
      setVoiceUserIds(connected && !voiceLeft ? users : []);
    },
  );
  follow(
    () => [state.getState().speakingIds],
    () => voice.getState().setVoiceSpeakingIds(state.getState().speakingIds),
  );
}

/** The places where a channel's record may hold its id. */
function channelIdOf(record: unknown): Id | null {
  const { channelId, id, channel, voiceChannel, voiceChannelId } = (record ?? {}) as {
    channelId?: unknown;
    id?: unknown;
    channel?: { id?: unknown; channelId?: unknown } | null;
    voiceChannel?: { id?: unknown } | null;
    voiceChannelId?: unknown;
  };
  return toId(
    channelId ?? id ?? channel?.id ?? voiceChannel?.id ?? voiceChannelId ?? channel?.channelId,
  );
}
