import { dialogMessages } from "../../../core/api/dialogs";
import type { DialogRooms } from "../../../core/dialogs/dialogRooms";
import type { Gateway } from "../../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../../core/notices/noticesStore";
import { toId } from "../../../core/recordFields";
import type { Id, Time } from "../../../core/records";
import type { ChatKind } from "../../../messages/chatKind";
import { timeOf } from "../../../messages/feed/messageOrder";
import { dropStaleHistories } from "../../../messages/feed/staleHistories";

interface DialogNotice {
  dialogId?: Id | null;
  createdAt?: Time | null;
}

/** How the service tells of a dialog, wherever the user is. */
const TOLD_EVERYWHERE = {
  prefix: "dm",
  notice: {
    event: "dm.notify",
    id: (notice) => toId((notice as DialogNotice | undefined)?.dialogId),
    // It names no message, but a time that the list has to reach.
    isShown: (notice, messages) =>
      timeOf(messages.at(-1)?.createdAt) >= timeOf((notice as DialogNotice).createdAt),
  },
  // Whoever is added again has missed something.
  goneEvent: "dm.dialog.removed",
} satisfies Partial<ChatKind["room"]>;

/** For pages from which dialogs are opened: what they read ahead is as fresh as in an open dialog. */
export function dropStaleDialogs(gateway: Gateway): void {
  dropStaleHistories(gateway, { room: TOLD_EVERYWHERE, history: dialogMessages });
}

interface Dependencies {
  gateway: Gateway;
  rooms: { getState(): Pick<DialogRooms, "hold"> };
  notices: {
    getState(): Pick<NotificationsContextValue, "markDialogRead" | "tellDialogRead">;
  };
}

export function dialogRoom({ gateway, rooms, notices }: Dependencies): ChatKind["room"] {
  return {
    ...TOLD_EVERYWHERE,
    // The register joins again after each connection.
    hold: (dialogId) => rooms.getState().hold(dialogId),
    type(dialogId, isTyping) {
      gateway.emit("dm.typing", { dialogId, isTyping });
    },
    tellRead: (...mark) => notices.getState().tellDialogRead(...mark),
    noteRead: (dialogId) => notices.getState().markDialogRead(dialogId),
    isSoundedFor: true,
  };
}
