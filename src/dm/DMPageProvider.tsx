import { useContext, useEffectEvent, useLayoutEffect, useState } from "react";
import type { ReactNode } from "react";
import { useNavigate, useParams } from "react-router";
import { DmCallContext } from "../calls/dmCallContext";
import { dialogMessages } from "../core/api/dialogs";
import { DialogRoomsContext } from "../core/dialogs/DialogRoomsProvider";
import { listenTo } from "../core/gateway/listenTo";
import { socket } from "../core/gateway/socket";
import { NotificationsContext } from "../core/notices/NotificationsProvider";
import { FriendsContext } from "../core/people/FriendsProvider";
import { toId } from "../core/recordFields";
import type { Id } from "../core/records";
import { AuthContext } from "../core/session/AuthProvider";
import { useOwnStep } from "../ui/useOwnStep";
import { dropStaleDialogs } from "./dialog/chat/dialogRoom";
import { DMPageContext } from "./dmPageContext";
import type { DMPageStores } from "./dmPageContext";
import { createFriendRequests } from "./sections/friendRequests";
import { createNewGroup } from "./groups/newGroup";
import { createDialogActions } from "./list/dialogActions";
import { createDialogList } from "./list/createDialogList";
import { createDialogSearch } from "./search/dialogSearch";

/** Keeps the list of dialogs, with the one that the address names, for the views inside. */
export function DMPageProvider({ children }: { children: ReactNode }) {
  const session = useContext(AuthContext);
  const rooms = useContext(DialogRoomsContext);
  const notices = useContext(NotificationsContext);
  const friends = useContext(FriendsContext);
  const call = useContext(DmCallContext);
  if (!session || !rooms || !friends || !call)
    throw new Error("The direct messages need the signed-in frame.");
  const [stores] = useState<DMPageStores>(() => {
    const dialogs = createDialogList({ gateway: socket, rooms });
    const requests = createFriendRequests({ gateway: socket, friends });
    const actions = createDialogActions({ gateway: socket, dialogs, friends, notices, call });
    const search = createDialogSearch({ gateway: socket, session, dialogs, friends });
    return { dialogs, search, actions, requests, newGroup: createNewGroup(dialogs) };
  });
  const { dialogs, search, requests, actions, newGroup } = stores;
  const dialogId = toId(useParams().id);

  useLayoutEffect(() => {
    dropStaleDialogs(socket);
    const ends = [dialogs, search, requests].map((store) => store.getState().start());
    return () => {
      for (const end of ends) end();
      // Late answers lead nobody back here.
      dialogs.getState().open(null);
      actions.getState().ask(null);
      // With the pages go the rooms: from now on nobody tells what changes in a dialog.
      dialogMessages.forget(null);
    };
  }, [dialogs, search, requests, actions]);
  useLayoutEffect(() => dialogs.getState().open(dialogId), [dialogs, dialogId]);
  const ownStep = useOwnStep();
  // Whoever goes on from them, by somebody's card or a step back, would have them over what he has opened.
  useLayoutEffect(
    () => () => {
      newGroup.getState().close();
      actions.getState().closeMenu();
      if (!actions.getState().asked.busy) actions.getState().ask(null);
    },
    [newGroup, actions, ownStep],
  );
  useLeaveWhenRemoved(dialogId);

  return <DMPageContext value={stores}>{children}</DMPageContext>;
}

/** Nobody stays in a dialog that has gone: one step leads out, and none when another page is open. */
function useLeaveWhenRemoved(dialogId: Id | null): void {
  const navigate = useNavigate();
  const leave = useEffectEvent((event?: { dialogId?: Id }) => {
    if (dialogId === null || toId(event?.dialogId) !== dialogId) return;
    void navigate("/dm", { replace: true });
  });
  useLayoutEffect(
    () => listenTo(socket, { "dm.dialog.removed": (event?: { dialogId?: Id }) => leave(event) }),
    [],
  );
}
