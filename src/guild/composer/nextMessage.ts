/*
 * Holds the parts of the next message in the composer's state and sends them through the gateway.
 * Without a connection, send only raises waitingToSend, and the connect listener that enter sets
 * up sends again once the gateway is back. What went out is noted in sent, from which takeBack
 * refills the field on a disconnect or on entering the channel. enter has to run before a waiting
 * message can go out by itself, and leave ends the listening and the wait.
 */
import { listenTo } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import type { ChannelFiles } from "./channelFiles";
import type { ComposerDesk } from "./composerDesk";
import type { ComposerState } from "./composerState";
import { sentMessages } from "./sentMessages";
import { typingAnnouncement } from "./typingAnnouncement";

type Extra = Parameters<ComposerState["send"]>[0];

export interface MessageField {
  state: Pick<
    ComposerState,
    | "text"
    | "waitingToSend"
    | "replyTo"
    | "setText"
    | "stopTyping"
    | "send"
    | "startReply"
    | "clearReply"
  >;
  enter: (channelId: Id) => void;
  leave: () => void;
}

/**
 * The text, the answer and the file of the next message. They stay in the field until the message
 * really goes out: sent without a connection it waits for one, unless the user changes it meanwhile.
 */
export function messageField(desk: ComposerDesk, files: ChannelFiles): MessageField {
  const { gateway, clock, feed, get, set, writableChannelId } = desk;
  const typing = typingAnnouncement(gateway, clock);
  const sent = sentMessages(desk);
  // Only the extra is kept for the later send: text, reply and file are read from the state again
  // when it runs.
  let waiting: Extra;
  let endListening = (): void => {};

  // A change to text, reply or file calls a waiting send off. Both states must be waiting, so the
  // set in send that empties the field and ends the wait at once does not count as a change.
  desk.subscribe((now, before) => {
    const isSame =
      now.text === before.text &&
      now.replyTo === before.replyTo &&
      now.pendingAttachment === before.pendingAttachment;
    if (before.waitingToSend && now.waitingToSend && !isSame) set({ waitingToSend: false });
  });

  function send(extra?: Extra): void {
    const channelId = writableChannelId();
    if (channelId === null) return;
    const { replyTo, pendingAttachment } = get();
    // An empty content counts as given, because ?? passes over null and undefined only. It keeps
    // the field's text out of the message.
    const content = (extra?.content ?? get().text).trim();
    const fileUrl = extra?.fileUrl ?? pendingAttachment?.fileUrl;
    const stickerId = extra?.stickerId;
    if (!content && !fileUrl && !stickerId) return;
    if (!gateway.connected) {
      waiting = extra;
      set({ waitingToSend: true });
      return;
    }
    feed.getState().followOwnMessage();
    const replyToId = replyTo?.id;
    gateway.emit("message.send", { channelId, content, fileUrl, stickerId, replyToId });
    // A sticker without text or file has nothing to put back into the field, so it is not noted.
    if (content || pendingAttachment) {
      sent.add({ channelId, content, replyTo, pendingAttachment });
    }
    set({ text: "", replyTo: null, waitingToSend: false });
    files.set(channelId, { pendingAttachment: null, uploadError: null });
    typing.stop();
  }

  // Lost texts go before what stands in the field: "a" and "b" lost with "c" typed since become
  // three lines, a, b, c, and blank parts drop out. A reply or file already chosen stays;
  // otherwise the first lost one returns.
  function takeBack(channelId: Id): void {
    const lost = sent.takeBack(channelId);
    if (lost.length === 0) return;
    const { text, replyTo } = get();
    const { pendingAttachment } = files.of(channelId);
    const texts = [...lost.map(({ content }) => content), text];
    set({
      text: texts.filter((part) => part.trim()).join("\n"),
      replyTo: replyTo ?? lost.find((message) => message.replyTo)?.replyTo ?? null,
    });
    const file = lost.find((message) => message.pendingAttachment)?.pendingAttachment;
    if (file && !pendingAttachment) files.set(channelId, { pendingAttachment: file });
  }

  return {
    state: {
      text: "",
      waitingToSend: false,
      replyTo: null,
      setText(text) {
        set({ text });
        const channelId = writableChannelId();
        if (channelId === null) return;
        if (text.trim()) typing.renew(channelId);
        else typing.stop();
      },
      stopTyping: typing.stop,
      send,
      startReply: (replyTo) => set({ replyTo }),
      clearReply: () => set({ replyTo: null }),
    },
    enter(channelId) {
      endListening = listenTo(gateway, {
        // After the other listeners, which join the channel's room: the message must be heard there.
        connect: () =>
          void clock.after(0, () => {
            // Asked only inside the delayed call, since a change or leave may have ended the wait
            // after the connection came back.
            if (get().waitingToSend) send(waiting);
          }),
        disconnect() {
          sent.lose();
          takeBack(channelId);
        },
      });
      takeBack(channelId);
    },
    leave() {
      endListening();
      typing.stop();
      set({ replyTo: null, waitingToSend: false });
    },
  };
}
