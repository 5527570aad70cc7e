/*
 * Shows the open dialog, or a dead end when there is none to show. useOpenDialog gives the id and
 * the record, and openId settles what follows: null draws NoDialog, while an id is opened in the
 * page's stores and drawn with its overlays. Both contexts are filled from the same stores object,
 * so the chat, the group windows and the question work on one shared state.
 */
import { useEffect, useLayoutEffect } from "react";
import { Link } from "react-router";
import { getGlobalStickers } from "../../core/api/stickers";
import { ChatContext } from "../../messages/chatContext";
import { ChatOverlays } from "../../messages/ChatOverlays";
import { DeadEndNotice } from "../../ui/states/DeadEnd";
import { useDialogList } from "../dmPageContext";
import { DialogPageContext } from "./dialogPageContext";
import { GroupWindows } from "./group/GroupWindows";
import { OpenDialog } from "./OpenDialog";
import { MessageQuestion } from "./questions/MessageQuestion";
import { useDialogPageStores } from "./useDialogPageStores";
import { useOpenDialog } from "./useOpenDialog";
import "./dialog.css";

/** The dialog that the address names, beside the list. */
export function DialogPage() {
  const stores = useDialogPageStores();
  const { dialogId, dialog } = useOpenDialog();
  // An error alone doesn't close the page: a dialog whose record is already held stays open, and
  // only one without a record gives way to the notice.
  const isRefused = useDialogList(({ opening }) => dialog === null && opening.error !== null);
  const openId = isRefused ? null : dialogId;
  // What stores.open returns becomes the cleanup, so the previous dialog is closed before the next
  // one opens. As a layout effect this happens before the browser paints.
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

/** In place of a dialog that can't be shown: it is not there, or not for this user, or the service is silent. */
function NoDialog() {
  const { dialogId } = useOpenDialog();
  // The fields of opening are spread beside reload, so error and busy describe the opening of this
  // dialog and not the list as a whole.
  const { error, busy, reload } = useDialogList(({ opening, ...list }) => ({
    ...opening,
    reload: list.reload,
  }));
  return (
    <section className="panel dm-center dialog-missing">
      <DeadEndNotice
        title={dialogId === null ? "Диалог не найден" : "Диалог недоступен"}
        text={error}
      >
        <Link className="btn" to="/dm?view=friends">
          К списку друзей
        </Link>
        {dialogId !== null && (
          <button type="button" className="btn-ghost" aria-busy={busy} onClick={reload}>
            Повторить
          </button>
        )}
      </DeadEndNotice>
    </section>
  );
}
