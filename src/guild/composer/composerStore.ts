/*
 * Builds the store behind the message composer of a guild page. The message field, files, voice
 * messages, message actions and picker are separate parts that share one desk, through which they
 * read and write the same state. This module joins them and owns which channel is open. Switching
 * channels lets the parts leave the old one, swaps the id, then starts listening to the new one.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { GuildMessage, Id } from "../../core/records";
import { guildGates } from "../page/guildGates";
import { channelFiles } from "./channelFiles";
import type { ComposerDesk, ComposerSurroundings } from "./composerDesk";
import type { ComposerState } from "./composerState";
import { messageActions } from "./messageActions";
import { messageField } from "./nextMessage";
import { picker, PICKER_CLOSED } from "./picker";
import { voiceMessages } from "./voiceMessages";
import { pageVoiceMedia } from "./voiceRecorder";

export function createComposer(surroundings: ComposerSurroundings): StoreApi<ComposerState> {
  const { gateway, session, guild } = surroundings;
  // Kept beside the state, so changing it notifies no subscriber. The parts read it through
  // openChannelId.
  let openId: Id | null = null;
  let endFollowing = (): void => {};

  // Worked out anew at each call, since rights, user and open channel can all change while the
  // composer lives. Null covers both no open channel and no right to write.
  function writableChannelId(): Id | null {
    const userId = toId(session.getState().user?.id);
    return guildGates(guild.getState(), userId).canSendMessages ? openId : null;
  }

  return createStore<ComposerState>((set, get, { subscribe }) => {
    // The surroundings are spread after the two defaults, so a clock or media given by the caller
    // wins.
    const desk: ComposerDesk = {
      clock: pageClock,
      media: pageVoiceMedia,
      ...surroundings,
      get,
      set,
      subscribe,
      openChannelId: () => openId,
      writableChannelId,
    };
    // Made before field and voice, which both work with it.
    const files = channelFiles(desk);
    const field = messageField(desk, files);
    const voice = voiceMessages(desk, files);

    function follow(channelId: Id): () => void {
      const ends = [
        guild.subscribe(() => {
          // The right to write can be lost while the picker is open, and the picker would then
          // offer what cannot be sent.
          if (get().pickerTab && writableChannelId() === null) set(PICKER_CLOSED);
        }),
        listenTo(gateway, {
          [`channel:${channelId}:message.delete`](message?: GuildMessage) {
            // A message deleted by anyone while it is being edited here takes the edit with it.
            if (toId(message?.id) === get().editingMessageId) get().cancelEditing();
          },
        }),
      ];
      return () => ends.forEach((end) => end());
    }

    return {
      ...field.state,
      ...files.state,
      ...voice.state,
      ...messageActions(desk),
      ...picker(desk),
      openChannel(channelId) {
        if (channelId === openId) return;
        // Listening ends and the parts leave while openId still names the old channel, so whatever
        // they finish on leaving belongs there. Swapping the id earlier would assign it to the new
        // channel.
        endFollowing();
        field.leave();
        voice.leave();
        openId = channelId;
        // The file state is replaced by that of the new channel, so a file waiting elsewhere is
        // not shown here.
        set({ ...PICKER_CLOSED, ...files.of(channelId) });
        if (channelId === null) return;
        endFollowing = follow(channelId);
        field.enter(channelId);
      },
      // Closing is a switch to no channel: everything is left in the same order, and nothing new
      // is followed.
      close: () => get().openChannel(null),
    };
  });
}
