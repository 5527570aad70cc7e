import { Link } from "react-router";
import { DeadEndNotice } from "../../ui/states/DeadEnd";
import { useDialogList } from "../dmPageContext";
import { useOpenDialog } from "./useOpenDialog";

/** In place of a dialog that can't be shown: it is not there, or not for this user, or the service is silent. */
export function NoDialog() {
  const { dialogId } = useOpenDialog();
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
