/*
 * Gathers what a dialog page needs from the surrounding providers and builds its stores from it.
 */
import { useContext, useState } from "react";
import { DialogRoomsContext } from "../../core/dialogs/DialogRoomsProvider";
import { socket } from "../../core/gateway/socket";
import { NotificationsContext } from "../../core/notices/NotificationsProvider";
import { AuthContext } from "../../core/session/AuthProvider";
import { useOutbox } from "../../messages/outbox/OutboxProvider";
import { useDMPage } from "../dmPageContext";
import { createDialogPage } from "./createDialogPage";
import type { DialogPageStores } from "./dialogPageContext";

export function useDialogPageStores(): DialogPageStores {
  const session = useContext(AuthContext);
  const notices = useContext(NotificationsContext);
  const rooms = useContext(DialogRoomsContext);
  const outbox = useOutbox();
  const { dialogs } = useDMPage();
  // Notices are not required here: a null is passed on, while a missing session or rooms throws.
  if (!session || !rooms) throw new Error("The dialog needs the signed-in frame.");
  // The initializer runs once per mount, so the stores survive renders and do not take up context
  // values that change later.
  const [stores] = useState(() =>
    createDialogPage({ gateway: socket, session, notices, rooms, outbox, dialogs }),
  );
  return stores;
}
