import { Link, useParams } from "react-router";
import { buildDialogTitle } from "../../core/dialogs/dialogPeople";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { useDialogList } from "../dmPageContext";

export function DMSidebar() {
  const openId = toId(useParams().id);
  const userId = useAuth((auth) => auth.user?.id);
  const dialogs = useDialogList((list) => list.dialogs);
  return (
    <nav aria-label="Диалоги">
      {dialogs.map((dialog) => (
        <Link
          key={dialog.id}
          className="row"
          aria-current={dialog.id === openId ? "page" : undefined}
          to={`/dm/${dialog.id}`}
        >
          <span className="row-text">
            <b className="row-title">{buildDialogTitle(dialog, userId)}</b>
          </span>
        </Link>
      ))}
    </nav>
  );
}
