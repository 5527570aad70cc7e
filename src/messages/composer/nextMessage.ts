/*
 * Holds the message being written: its text, the answered message and the sending of both with the
 * waiting files. Text and files go through write to the outbox, while replyTo is kept in this
 * state alone and is cleared on sending and on leaving. While a place is open, gateway events keep
 * the quoted message in step with edits, deletions and clearing of the room.
 */
import { listenTo } from "../../core/gateway/listenTo";
import type { CatchAllListener } from "../../core/gateway/listenTo";
import type { Id, Message } from "../../core/records";
import { quoteAfter, toLiveChange } from "../feed/liveChanges";
import { clearedRoom } from "../outbox/clearedRoom";
import type { Letter } from "../outbox/letters";
import { hasRoomFor } from "../outbox/draft";
import type { Draft } from "../outbox/draft";
import type { ComposerPart, PartDependencies } from "./composerPart";
import { typingAnnouncement } from "./typingAnnouncement";

interface Extra {
  stickerId?: Id;
  /** In place of the text in the field, which goes as well. */
  content?: string;
}

export interface NextMessage {
  readonly replyTo: Message | null;
  readonly setText: (text: string) => void;
  /** As the text, but nobody is told that the user types. */
  readonly addToText: (end: string) => void;
  readonly stopTyping: () => void;
  readonly startReply: (message: Message) => void;
  readonly clearReply: () => void;
  readonly send: (extra?: Extra) => void;
  /** Puts what was refused before the text in the field, once there is room for its files. */
  readonly takeBack: (letter: Letter) => void;
}

export function nextMessage(
  shared: PartDependencies<NextMessage & Draft>,
): ComposerPart<NextMessage> {
  const { kind, gateway, feed, outbox, get, set, openId, writableId, write, post } = shared;
  const typing = typingAnnouncement(shared);

  // Needs an open place but not the right to write, so the text is kept even where nothing may be
  // sent.
  function writeText(text: string): void {
    const placeId = openId();
    if (placeId !== null) write(placeId, { text });
  }

  return {
    state: {
      replyTo: null,
      setText(text) {
        writeText(text);
        const placeId = writableId();
        if (placeId === null) return;
        // Spaces alone count as no text and end the announcement.
        if (text.trim()) typing.renew(placeId);
        else typing.stop();
      },
      addToText: (end) => writeText(get().text + end),
      stopTyping: typing.stop,
      startReply: (replyTo) => set({ replyTo }),
      clearReply: () => set({ replyTo: null }),
      send({ stickerId, content: given } = {}) {
        const placeId = writableId();
        if (placeId === null) return;
        const { text, replyTo, pendingFiles } = get();
        // With two files waiting and a sticker chosen, a kind that has stayWithSticker keeps both
        // in the field and sends none; otherwise both go along with the sticker.
        const left = stickerId && kind.files.stayWithSticker ? pendingFiles : [];
        const files = left.length > 0 ? [] : pendingFiles;
        // An empty given content still replaces the text, as only null or undefined falls back to
        // the field.
        const content = (given ?? text).trim();
        if (!content && files.length === 0 && !stickerId) return;
        feed.getState().scrollToBottom();
        // Else the others would still read of it beside the message.
        typing.stop();
        post(placeId, { content, files, stickerId, replyTo });
        // The field is emptied even when given content was sent in its place; files held back for
        // a sticker are written again so they stay.
        write(placeId, { text: "", pendingFiles: left, uploadError: null });
        set({ replyTo: null });
      },
      takeBack(letter) {
        const placeId = openId();
        if (placeId === null) return;
        const { text, pendingFiles, replyTo: chosen } = get();
        // Checked before the drop, so a letter that does not fit stays in the outbox and the field
        // is untouched.
        if (!hasRoomFor(letter, get(), kind.files.max)) return;
        outbox.getState().drop(letter);
        const { content, files, replyTo } = letter.message;
        // "Hello" taken back before "and bye" gives two lines in that order; a blank part is left
        // out, so no empty line appears. The letter's files likewise come first.
        write(placeId, {
          text: [content, text].filter((part) => part.trim()).join("\n"),
          pendingFiles: [...files, ...pendingFiles],
        });
        // An answer the user has chosen since wins over the one in the letter.
        set({ replyTo: chosen ?? replyTo ?? null });
      },
    },
    enter(placeId) {
      const room = `${kind.room.prefix}:${placeId}`;
      // A payload that yields no change is ignored, leaving the quote as it was.
      const followAnswered =
        (event: "message.edit" | "message.delete") =>
        (payload: unknown): void => {
          const change = toLiveChange(event, payload);
          if (change) set({ replyTo: quoteAfter(get().replyTo, change) });
        };
      // Listens to every event, because clearedRoom works out the room from the event and its
      // payload together.
      const noteCleared: CatchAllListener = (event, payload) => {
        if (clearedRoom(event, payload) === room) set({ replyTo: null });
      };
      const endListening = listenTo(gateway, {
        [`${room}:message.edit`]: followAnswered("message.edit"),
        [`${room}:message.delete`]: followAnswered("message.delete"),
      });
      gateway.onAny(noteCleared);
      // The same noteCleared must be passed to offAny as to onAny, or it would go on clearing
      // replies after the place is left.
      return () => {
        endListening();
        gateway.offAny(noteCleared);
        typing.stop();
        set({ replyTo: null });
      };
    },
  };
}
