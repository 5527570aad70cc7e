/*
 * Ties a guild room to the voice store, in both directions. A change of channel, join token,
 * `voiceLeft` or DM call queues one pass, which reads the store afresh, changes the room's channel
 * if needed and then joins if asked or allowed. The other way, connection, users, failure and
 * speakers go back to the store.
 */
import { toId } from "../../core/recordFields";
import { isInDmCall } from "../../voice/callUiStore";
import { sessionFacts, shouldAutoStartVoice } from "../mayJoin";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/**
 * Joins and leaves as the voice store says. One press on a channel changes several fields of the store, one
 * after the other. So the room acts only when the press is done, and joins once.
 */
export function joinAsAsked(room: GuildVoiceRoom): void {
  const { state, session, dependencies, follow } = room;
  const { voice, callUi } = dependencies;
  let isWaiting = false;
  let isClosed = false;

  function act(): void {
    isWaiting = false;
    // A queued microtask can't be taken back, so a pass that is still waiting when the room closes
    // has to end here.
    if (isClosed) return;
    const { voiceChannel, joinToken, handledJoinToken, joinReason, setVoiceLeft } =
      voice.getState();
    const channelId = toId(voiceChannel?.id);
    const isAsked = channelId !== null && joinToken !== handledJoinToken;
    const preserveWishes = isAsked && joinReason === "move";
    if (channelId !== state.getState().roomId) room.changeRoom(channelId, { preserveWishes });
    if (isAsked) {
      // The token counts as used before anything else is done. The next lines change the store and
      // the room again, and a further pass must not take the same press for a new one.
      voice.setState({ handledJoinToken: joinToken });
      setVoiceLeft(false);
      room.cleanup(session.connectedRoomId !== null, { preserveWishes });
      void room.startVoice({ chosenByUser: joinReason === "choice" });
    } else if (shouldAutoStartVoice(sessionFacts(room))) {
      void room.startVoice();
    }
  }

  function actSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    queueMicrotask(act);
  }

  room.onClose(() => (isClosed = true));
  follow(() => {
    const { voiceChannel, joinToken, voiceLeft } = voice.getState();
    return [toId(voiceChannel?.id), joinToken, voiceLeft, isInDmCall(callUi.getState())];
  }, actSoon);
  follow(
    () => [state.getState().connected, state.getState().users, voice.getState().voiceLeft],
    (connected, users, voiceLeft) => {
      const { setVoiceConnected, setVoiceUserIds } = voice.getState();
      setVoiceConnected(connected);
      setVoiceUserIds(connected && !voiceLeft ? users : []);
    },
  );
  follow(
    () => [state.getState().failed],
    (hasFailed) => voice.getState().setVoiceFailed(hasFailed),
  );
  follow(
    () => [state.getState().speakingIds],
    (speakingIds) => voice.getState().setVoiceSpeakingIds(speakingIds),
  );
}
