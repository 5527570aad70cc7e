import { listenTo } from "../../core/gateway/listenTo";
import type { GuildMessage, Id } from "../../core/records";
import type { FilesPart } from "./waitingFiles";
import type { PartDependencies, ComposerPart } from "./composerStore";
import { sentMessages } from "./sentMessages";
import { typingAnnouncement } from "./typingAnnouncement";

interface Extra {
  stickerId?: Id;
  /** In place of the text in the field, which goes as well. */
  content?: string;
}

export interface NextMessage {
  readonly text: string;
  readonly replyTo: GuildMessage | null;
  /**
   * Sent while the gateway is down: everything stays in the field until the connection is back, and
   * goes out then, unless the user changes it meanwhile.
   */
  readonly waitingToSend: boolean;
  readonly setText: (text: string) => void;
  readonly stopTyping: () => void;
  readonly startReply: (message: GuildMessage) => void;
  readonly clearReply: () => void;
  readonly send: (extra?: Extra) => void;
}

export function nextMessage(shared: PartDependencies, files: FilesPart): ComposerPart<NextMessage> {
  const { gateway, clock, feed, get, set, writableChannelId } = shared;
  const typing = typingAnnouncement(gateway, clock);
  const sent = sentMessages(shared);
  let waiting: Extra | undefined;

  shared.subscribe((now, before) => {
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
    const content = (extra?.content ?? get().text).trim();
    const fileUrl = pendingAttachment?.fileUrl;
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
    if (content || pendingAttachment) {
      sent.add({ channelId, content, replyTo, pendingAttachment });
    }
    set({ text: "", replyTo: null, waitingToSend: false });
    files.set(channelId, { pendingAttachment: null, uploadError: null });
    typing.stop();
  }

  function takeBack(channelId: Id): void {
    const lost = sent.takeBack(channelId);
    if (lost.length === 0) return;
    const { text, replyTo } = get();
    const texts = [...lost.map(({ content }) => content), text];
    set({
      text: texts.filter((part) => part.trim()).join("\n"),
      replyTo: replyTo ?? lost.find((message) => message.replyTo)?.replyTo ?? null,
    });
    const file = lost.find((message) => message.pendingAttachment)?.pendingAttachment;
    if (file && !files.of(channelId).pendingAttachment) {
      files.set(channelId, { pendingAttachment: file });
    }
  }

  return {
    state: {
      text: "",
      replyTo: null,
      waitingToSend: false,
      setText(text) {
        set({ text });
        const channelId = writableChannelId();
        if (channelId === null) return;
        if (text.trim()) typing.renew(channelId);
        else typing.stop();
      },
      stopTyping: typing.stop,
      startReply: (replyTo) => set({ replyTo }),
      clearReply: () => set({ replyTo: null }),
      send,
    },
    enter(channelId) {
      const endListening = listenTo(gateway, {
        // After the other listeners, which join the channel's room: the message must be heard there.
        connect: () =>
          void clock.after(0, () => {
            if (get().waitingToSend) send(waiting);
          }),
        disconnect() {
          sent.lose();
          takeBack(channelId);
        },
      });
      takeBack(channelId);
      return () => {
        endListening();
        typing.stop();
        set({ replyTo: null, waitingToSend: false });
      };
    },
  };
}
