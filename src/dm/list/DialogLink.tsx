import type { MouseEvent, ReactNode } from "react";
import { Link, useNavigate } from "react-router";
import { prefetchDialogMessages, prefetchDialogPins } from "../../core/api/dialogs";
import type { Id } from "../../core/records";
import { useDirectDialog } from "../../ui/people/useDirectDialog";
import { ErrorText } from "../../ui/states/ErrorText";

interface Props {
  /** Null: there is no dialog with this friend yet, and the press makes it. */
  dialogId: Id | null;
  friendId?: Id | null;
  label: string;
  isOpen?: boolean;
  onMenu?: (event: MouseEvent, dialogId: Id) => void;
  children: ReactNode;
}

/** A line that leads into a dialog. */
export function DialogLink({ dialogId, friendId = null, label, isOpen, onMenu, children }: Props) {
  // Held by the line and not by its button: the new dialog may turn the button into a link before the
  // press has been answered.
  const { busy, error, openDialog } = useDirectDialog();
  const navigate = useNavigate();
  const looks = { className: "row dm-row", title: label, "data-compact-label": label };

  if (dialogId !== null) {
    return (
      <Link
        {...looks}
        to={`/dm/${dialogId}`}
        aria-current={isOpen ? "page" : undefined}
        draggable={false}
        // What the dialog shows first is on its way before the press has ended.
        onPointerDown={() => {
          void prefetchDialogMessages(dialogId);
          void prefetchDialogPins(dialogId);
        }}
        onContextMenu={(event) => onMenu?.(event, dialogId)}
      >
        {children}
      </Link>
    );
  }

  async function writeFirst(friend: Id): Promise<void> {
    const newId = await openDialog(friend);
    if (newId !== null) await navigate(`/dm/${newId}`);
  }
  return (
    friendId !== null && (
      <>
        <button
          {...looks}
          type="button"
          aria-busy={busy}
          data-takes-keyboard
          onClick={() => void writeFirst(friendId)}
          // A menu about a dialog that isn't there has nothing to offer.
          onContextMenu={(event) => event.preventDefault()}
        >
          {children}
        </button>
        <ErrorText className="dm-row-error">{error}</ErrorText>
      </>
    )
  );
}
