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

export const dialogHistory: ChatKind["history"] = {
  kept: (dialogId) => ({
    page: peekCachedDialogMessages(dialogId),
    pins: peekCachedDialogPins(dialogId),
  }),
  keepPage: (dialogId, page) => setCachedDialogMessages(dialogId, page as CursorPage<DmMessage>),
  keepPins: (dialogId, pins) => setCachedDialogPins(dialogId, pins as DmMessage[]),
  forget(dialogId) {
    invalidateDialogMessagesCache(dialogId);
    invalidateDialogPinsCache(dialogId);
  },
  page: getDialogMessages,
  pins: getDialogPins,
  onRefused() {
    // The list reads the dialog's record as well, and the page follows what comes of that.
  },
};
