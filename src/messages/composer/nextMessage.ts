import { listenTo } from "../../core/gateway/listenTo";
import type { Id, Message } from "../../core/records";
import type { FilesPart } from "./waitingFiles";
import type { PartDependencies, ComposerPart } from "./composerStore";
import { typingAnnouncement } from "./typingAnnouncement";

interface Extra {
  stickerId?: Id;
  /** In place of the text in the field, which goes as well. */
  content?: string;
}

export interface NextMessage {
  readonly text: string;
  readonly replyTo: Message | null;
  /**
   * Sent while the gateway is down: everything stays in the field until the connection is back, and
   * goes out then, unless the user changes it meanwhile.
   */
  readonly waitingToSend: boolean;
  readonly setText: (text: string) => void;
  readonly stopTyping: () => void;
  readonly startReply: (message: Message) => void;
  readonly clearReply: () => void;
  readonly send: (extra?: Extra) => void;
}

export function nextMessage(shared: PartDependencies, files: FilesPart): ComposerPart<NextMessage> {
  const { kind, gateway, clock, feed, outbox, get, set, writableId } = shared;
  const typing = typingAnnouncement(shared);
  let waiting: Extra | undefined;

  shared.subscribe((now, before) => {
    const isSame =
      now.text === before.text &&
      now.replyTo === before.replyTo &&
      now.pendingFiles === before.pendingFiles;
    if (before.waitingToSend && now.waitingToSend && !isSame) set({ waitingToSend: false });
  });

  function send(extra?: Extra): void {
    const placeId = writableId();
    if (placeId === null) return;
    const { replyTo, pendingFiles } = get();
    const stickerId = extra?.stickerId;
    const left = stickerId && kind.files.stayWithSticker ? pendingFiles : [];
    const taken = left.length > 0 ? [] : pendingFiles;
    const content = (extra?.content ?? get().text).trim();
    if (!content && taken.length === 0 && !stickerId) return;
    if (!gateway.connected) {
      waiting = extra;
      set({ waitingToSend: true });
      return;
    }
    feed.getState().followOwnMessage();
    kind.send.message(placeId, { content, files: taken, stickerId, replyToId: replyTo?.id });
    if (content || taken.length > 0) {
      outbox.getState().add({ placeId, content, replyTo, files: taken });
    }
    set({ text: "", replyTo: null, waitingToSend: false });
    files.set(placeId, { pendingFiles: left, uploadError: null });
    typing.stop();
  }

  function takeBack(placeId: Id): void {
    const lost = outbox.getState().takeBack(placeId);
    if (lost.length === 0) return;
    const { text, replyTo } = get();
    const texts = [...lost.map(({ content }) => content), text];
    set({
      text: texts.filter((part) => part.trim()).join("\n"),
      replyTo: replyTo ?? lost.find((message) => message.replyTo)?.replyTo ?? null,
    });
    const lostFiles = lost.flatMap((message) => message.files).slice(0, kind.files.max);
    if (lostFiles.length > 0 && files.of(placeId).pendingFiles.length === 0) {
      files.set(placeId, { pendingFiles: lostFiles });
    }
  }

  return {
    state: {
      text: "",
      replyTo: null,
      waitingToSend: false,
      setText(text) {
        set({ text });
        const placeId = writableId();
        if (placeId === null) return;
        if (text.trim()) typing.renew(placeId);
        else typing.stop();
      },
      stopTyping: typing.stop,
      startReply: (replyTo) => set({ replyTo }),
      clearReply: () => set({ replyTo: null }),
      send,
    },
    enter(placeId) {
      const endListening = listenTo(gateway, {
        // After the other listeners, which join the room: the message must be heard there.
        connect: () =>
          void clock.after(0, () => {
            if (get().waitingToSend) send(waiting);
          }),
        disconnect() {
          outbox.getState().lose();
          takeBack(placeId);
        },
        [`${kind.room.prefix}:${placeId}:clear`]: () => set({ replyTo: null }),
      });
      takeBack(placeId);
      return () => {
        endListening();
        typing.stop();
        set({ replyTo: null, waitingToSend: false });
      };
    },
  };
}
