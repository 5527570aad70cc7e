import type { MouseEvent, ReactNode } from "react";
import { Link, useNavigate } from "react-router";
import { prefetchDialogMessages, prefetchDialogPins } from "../../core/api/dialogs";
import type { Id } from "../../core/records";
import { useDirectDialog } from "../../ui/people/useDirectDialog";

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
  if (dialogId === null) {
    return friendId && <FirstWords {...{ friendId, label }}>{children}</FirstWords>;
  }
  return (
    <Link
      to={`/dm/${dialogId}`}
      className="row dm-row"
      title={label}
      data-compact-label={label}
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

interface FirstWordsProps extends Pick<Props, "label" | "children"> {
  friendId: Id;
}

function FirstWords({ friendId, label, children }: FirstWordsProps) {
  const { busy, error, openDialog } = useDirectDialog();
  const navigate = useNavigate();
  async function open(): Promise<void> {
    const dialogId = await openDialog(friendId);
    if (dialogId !== null) await navigate(`/dm/${dialogId}`);
  }
  return (
    <>
      <button
        type="button"
        className="row dm-row"
        title={label}
        data-compact-label={label}
        aria-busy={busy}
        onClick={() => void open()}
        // A menu about a dialog that isn't there has nothing to offer.
        onContextMenu={(event) => event.preventDefault()}
      >
        {children}
      </button>
      {error && (
        <p className="error-text dm-row-error" role="alert">
          {error}
        </p>
      )}
    </>
  );
}
