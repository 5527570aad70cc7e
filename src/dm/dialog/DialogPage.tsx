import { useEffect, useLayoutEffect } from "react";
import { getGlobalStickers } from "../../core/api/stickers";
import { ChatContext } from "../../messages/chatContext";
import { ChatOverlays } from "../../messages/ChatOverlays";
import { useDialogList } from "../dmPageContext";
import { DialogPageContext } from "./dialogPageContext";
import { GroupWindows } from "./group/GroupWindows";
import { NoDialog } from "./NoDialog";
import { OpenDialog } from "./OpenDialog";
import { MessageQuestion } from "./questions/MessageQuestion";
import { useDialogPageStores } from "./useDialogPageStores";
import { useOpenDialog } from "./useOpenDialog";
import "./dialog.css";

/** The dialog that the address names, beside the list. */
export function DialogPage() {
  const stores = useDialogPageStores();
  const { dialogId, dialog } = useOpenDialog();
  const isRefused = useDialogList(({ opening }) => dialog === null && opening.error !== null);
  const openId = isRefused ? null : dialogId;
  useLayoutEffect(() => (openId === null ? undefined : stores.open(openId)), [stores, openId]);
  useEffect(() => stores.chat.stickers.getState().loadFrom([getGlobalStickers]), [stores]);

  if (openId === null) return <NoDialog />;
  return (
    <DialogPageContext value={stores}>
      <ChatContext value={stores.chat}>
        <OpenDialog dialogId={openId} />
        <GroupWindows />
        <MessageQuestion />
        <ChatOverlays />
      </ChatContext>
    </DialogPageContext>
  );
}
