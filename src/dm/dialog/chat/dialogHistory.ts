/*
 * Gathers the requests and caches for dialog messages and pins into the history that a chat
 * expects, leaving out onRefused.
 */
import {
  getDialogMessages,
  getDialogPins,
  invalidateDialogMessagesCache,
  invalidateDialogPinsCache,
  peekCachedDialogMessages,
  peekCachedDialogPins,
  setCachedDialogMessages,
  setCachedDialogPins,
} from "../../../core/api/dialogs";
import type { CursorPage, DmMessage } from "../../../core/records";
import type { ChatKind } from "../../../messages/chatKind";

/** Where the messages of all dialogs come from. */
export const dialogHistory: Omit<ChatKind["history"], "onRefused"> = {
  // Reads only what is cached, without a request.
  kept: (dialogId) => ({
    page: peekCachedDialogMessages(dialogId),
    pins: peekCachedDialogPins(dialogId),
  }),
  // The chat's types are wider than the cache's, hence the casts here and below.
  keepPage: (dialogId, page) => setCachedDialogMessages(dialogId, page as CursorPage<DmMessage>),
  keepPins: (dialogId, pins) => setCachedDialogPins(dialogId, pins as DmMessage[]),
  // Messages and pins are cached apart, so both have to go together.
  forget(dialogId) {
    invalidateDialogMessagesCache(dialogId);
    invalidateDialogPinsCache(dialogId);
  },
  page: getDialogMessages,
  pins: getDialogPins,
};
