/*
 * Builds the ChatKind through which the general chat works with dialogs. Reading goes through
 * dialogMessages, while sending, editing, reactions and pins are emitted to the gateway without
 * waiting for an answer. Files are uploaded first, and a message then refers to them by id. The
 * session is read when a menu is asked for, so a change of user needs no new kind.
 */
import { createStore } from "zustand";
import { dialogMessages, uploadDialogAttachment } from "../../../core/api/dialogs";
import type { DialogRooms } from "../../../core/dialogs/dialogRooms";
import type { Gateway } from "../../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../../core/notices/noticesStore";
import { shownName } from "../../../core/people/shownName";
import { authorOf, toId } from "../../../core/recordFields";
import type { AuthUser, DmAttachment, DmMessage, Message } from "../../../core/records";
import { fileKindOf } from "../../../messages/attachments";
import type { ChatKind, ShownFile, WritingRights } from "../../../messages/chatKind";
import { UserName } from "../../../ui/people/UserName";
import { dialogRoom } from "./dialogRoom";
import { DialogText } from "./DialogText";

/** Near the end a reader is still led to what comes. */
const END_PX = 40;
/**
 * Seven minutes, in milliseconds.
 */
const GROUP_BREAK_MS = 7 * 60_000;

interface Dependencies {
  gateway: Gateway;
  /**
   * Each store is narrowed to what is used from it, so a test can pass a small stub.
   */
  rooms: { getState(): Pick<DialogRooms, "hold"> };
  session: { getState(): { user: AuthUser | null } };
  notices: {
    getState(): Pick<NotificationsContextValue, "markDialogRead" | "tellDialogRead">;
  };
  /** The service doesn't hand out the messages: the dialog may have gone. */
  onRefused: () => void;
  /** Deleting has two forms, for oneself and for all: the page asks, and sends the answer. */
  askToDelete: (message: Message) => void;
  /** How far a message was read, reports, and calls between the messages. */
  Marks?: ChatKind["looks"]["Marks"];
  moreEntries?: ChatKind["looks"]["moreEntries"];
  lines?: ChatKind["lines"];
}

/** What sets dialogs apart from other chats. */
export function createDialogKind(dependencies: Dependencies): ChatKind {
  const { gateway, session, onRefused, askToDelete, Marks, moreEntries, lines } = dependencies;
  return {
    room: dialogRoom(dependencies),
    history: { ...dialogMessages, onRefused },
    send: {
      message(dialogId, { content, files, stickerId, replyToId }) {
        // The keys are ids that upload below turned into strings, so they convert back: "3"
        // becomes 3.
        const attachmentIds = files.map(({ key }) => Number(key));
        gateway.emit("dm.send", { dialogId, content, attachmentIds, stickerId, replyToId });
      },
      // The event names only the message, so the dialog's id is taken for the sake of the ChatKind
      // signature and left unused, as in react and pin below.
      edit(_dialogId, messageId, content) {
        gateway.emit("dm.edit", { messageId, content });
      },
      react(_dialogId, messageId, emoji) {
        gateway.emit("dm.react", { messageId, emoji });
      },
      pin(_dialogId, messageId, pinned) {
        gateway.emit("dm.pin", { messageId, pinned });
      },
    },
    rights: createStore<WritingRights>(() => ({
      canWrite: true,
      placeholder: "Написать сообщение...",
      hint: null,
    })),
    files: {
      max: Infinity,
      async upload(dialogId, ...file) {
        // An answer without an id gives null in place of a file, since a message could not refer
        // to it.
        const { id, originalName } = await uploadDialogAttachment(dialogId, ...file);
        return id ? { key: String(id), name: originalName } : null;
      },
      stayWithSticker: true,
      attachTitle: "Прикрепить файлы",
      removeTitle: "Удалить вложение",
      failed: "Не удалось загрузить файлы.",
    },
    looks: {
      endPx: END_PX,
      groupBreakMs: GROUP_BREAK_MS,
      // A message without attachments gives an empty list, so the caller can go through it in any
      // case.
      filesOf: (message) => (message as DmMessage).attachments?.map(shownFile) ?? [],
      Author: UserName,
      Text: DialogText,
      Marks,
      menuOf(message) {
        const userId = toId(session.getState().user?.id);
        // The null check matters: with nobody signed in and an author without an id, both sides
        // would be null and the message would pass for one's own.
        const isOwn = userId !== null && toId(authorOf(message)?.id) === userId;
        // Deleting is offered for other people's messages too, because askToDelete leaves the
        // choice of its form to the page.
        return { canReply: true, canPin: true, canEdit: isOwn, canDelete: true, canReact: true };
      },
      moreEntries,
      askToDelete,
      texts: { loading: "Загружаем сообщения...", editPlaceholder: "Измените текст..." },
      profilerId: "chat-input:dm",
    },
    lines,
  };
}

/**
 * The url is built from the id alone, and the name goes through shownName, which takes out marks
 * that could disguise its ending.
 */
function shownFile(file: DmAttachment): ShownFile {
  const { id, originalName, size } = file;
  return {
    key: String(id),
    kind: attachmentKindOf(file),
    url: `/dm/attachments/${id}`,
    name: shownName(originalName),
    size,
  };
}

/** Recorded voices may come as videos, and are told by their names. */
function attachmentKindOf(file: DmAttachment): ShownFile["kind"] {
  const { category, originalName } = file;
  // The type may stand in any of three fields. The first that isn't empty is taken, and lower case
  // lets "Audio/x" match.
  const type = (file.mimeType || file.mimetype || file.type || "").toLowerCase();
  const isSound = category === "audio" || type.startsWith("audio/");
  // Sound is tested before images, so a name that fileKindOf knows as audio outweighs the
  // category: "голос.OGG" filed under images is still played as sound.
  if (isSound || fileKindOf(originalName) === "audio") return "audio";
  // Here the name has no say: "вид.png" without an image category or type remains a plain file.
  return category === "image" || type.startsWith("image/") ? "image" : "file";
}
