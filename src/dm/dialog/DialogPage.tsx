import { useContext, useLayoutEffect, useState } from "react";
import { useParams } from "react-router";
import { DM_CALL_HOST_ID } from "../../core/dialogs/callPlace";
import { DialogRoomsContext } from "../../core/dialogs/DialogRoomsProvider";
import { socket } from "../../core/gateway/socket";
import { NotificationsContext } from "../../core/notices/NotificationsProvider";
import { toId } from "../../core/recordFields";
import { AuthContext } from "../../core/session/AuthProvider";
import { ChatContext } from "../../messages/chatContext";
import { ChatOverlays } from "../../messages/ChatOverlays";
import { ChatView } from "../../messages/ChatView";
import { createChat } from "../../messages/createChat";
import { useOutbox } from "../../messages/outbox/OutboxProvider";
import { createDialogKind } from "../dialogKind";
import { CallButtons } from "./call/CallButtons";
import "./dialog.css";

/** The dialog that the address names, beside the list. */
export function DialogPage() {
  const session = useContext(AuthContext);
  const notices = useContext(NotificationsContext);
  const rooms = useContext(DialogRoomsContext);
  const outbox = useOutbox();
  if (!session || !rooms) throw new Error("The dialog needs the signed-in frame.");
  const [chat] = useState(() => {
    const askToDelete = ({ id }: { id: number }): void => {
      socket.emit("dm.delete", { messageId: id, scope: "self" });
    };
    const kind = createDialogKind({ gateway: socket, rooms, session, notices, askToDelete });
    return createChat({ kind, gateway: socket, session, outbox });
  });
  const dialogId = toId(useParams().id);
  useLayoutEffect(() => {
    chat.open(dialogId);
    return () => chat.open(null);
  }, [chat, dialogId]);
  return (
    <ChatContext value={chat}>
      <section className="panel dm-center">
        {dialogId !== null && (
          <header className="dialog-header">
            <CallButtons dialogId={dialogId} />
          </header>
        )}
        <div id={DM_CALL_HOST_ID} className="dm-call-inline-host" />
        <ChatView />
      </section>
      <ChatOverlays />
    </ChatContext>
  );
}
