import { BellOff, Link2, Pin } from "lucide-react";
import { memo } from "react";
import type { ComponentProps } from "react";
import { Link, useNavigate } from "react-router";
import { useDmCall } from "../../calls/DmCallProvider";
import { prefetchDialogMessages, prefetchDialogPins } from "../../core/api/dialogs";
import { useDialogRooms } from "../../core/dialogs/DialogRoomsProvider";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { userImageOf } from "../../core/recordFields";
import type { Dialog, Id, UserSummary } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { menuPointOf } from "../../ui/menu/useMenu";
import { useDirectDialog } from "../../ui/people/useDirectDialog";
import { UserName } from "../../ui/people/UserName";
import { useDMPage } from "../dmPageContext";
import type { DialogEntry } from "./dialogEntries";

interface Props extends Omit<DialogEntry, "id"> {
  isOpen: boolean;
}

/** A friend or a group, as a way into the dialog. */
export const DialogRow = memo(function DialogRow({ dialog, friend, label, isOpen }: Props) {
  const { actions } = useDMPage();
  if (!dialog) return friend && <FirstWords friend={friend} label={label} />;
  return (
    <DialogLink
      dialogId={dialog.id}
      title={label}
      data-compact-label={label}
      aria-current={isOpen ? "page" : undefined}
      onContextMenu={(event) => {
        event.preventDefault();
        actions.getState().openMenu(menuPointOf(event), dialog.id);
      }}
    >
      {friend ? <FriendFace friend={friend} /> : <Avatar name="G" />}
      <span className="row-text">
        {friend ? (
          <UserName user={friend} interactive={false} className="row-title" />
        ) : (
          <span className="row-title">{label}</span>
        )}
        {friend && <CallNote dialogId={dialog.id} friendId={friend.id} />}
      </span>
      <Marks dialog={dialog} />
    </DialogLink>
  );
});

interface DialogLinkProps extends Omit<ComponentProps<typeof Link>, "to"> {
  dialogId: Id;
}

/** What the dialog shows first is on its way before the press has ended. */
export function DialogLink({ dialogId, className = "", ...link }: DialogLinkProps) {
  return (
    <Link
      {...link}
      to={`/dm/${dialogId}`}
      className={`row dialog-row ${className}`}
      draggable={false}
      onPointerDown={() => {
        void prefetchDialogMessages(dialogId);
        void prefetchDialogPins(dialogId);
      }}
    />
  );
}

/** A friend with whom nobody has talked yet: the press makes the dialog. */
function FirstWords({ friend, label }: { friend: UserSummary; label: string }) {
  const { busy, error, openDialog } = useDirectDialog();
  const navigate = useNavigate();
  async function open(): Promise<void> {
    const dialogId = await openDialog(friend.id);
    if (dialogId !== null) await navigate(`/dm/${dialogId}`);
  }
  return (
    <button
      type="button"
      className="row dialog-row"
      title={label}
      aria-label={label}
      aria-busy={busy}
      data-compact-label={label}
      onClick={() => void open()}
      // A menu about a dialog that isn't there has nothing to offer.
      onContextMenu={(event) => event.preventDefault()}
    >
      <FriendFace friend={friend} />
      <span className="row-text">
        <UserName user={friend} interactive={false} className="row-title" />
        {error && (
          <span className="dialog-note error-text" role="alert">
            {error}
          </span>
        )}
      </span>
    </button>
  );
}

function FriendFace({ friend }: { friend: UserSummary }) {
  const status = useEffectiveStatus(friend.id, friend.status);
  return (
    <Avatar image={userImageOf(friend)} name={friend.username} fallback="U">
      <span className={`status-dot is-${status}`} />
    </Avatar>
  );
}

/** Of the call that the user is in himself he knows. */
function CallNote({ dialogId, friendId }: { dialogId: Id; friendId: Id }) {
  const isOwnCall = useDmCall(({ callState }) => callState.dialogId === dialogId);
  const isInCall = useDialogRooms(({ voiceStates }) => {
    const call = voiceStates.get(dialogId);
    return Boolean(call?.callId && call.userIds.includes(friendId));
  });
  return isInCall && !isOwnCall && <span className="dialog-note">Участвует в звонке</span>;
}

function Marks({ dialog: { id, preference } }: { dialog: Dialog }) {
  const unread = useNotifications(({ getUnreadCount }) => getUnreadCount(id));
  return (
    <>
      {preference?.pinnedAt && <Pin className="dialog-mark" aria-label="Закреплён" />}
      {preference?.muted && <BellOff className="dialog-mark" aria-label="Без уведомлений" />}
      {unread > 0 && (
        <span className="badge dialog-unread" aria-label={`Непрочитанных: ${unread}`}>
          {unread}
        </span>
      )}
    </>
  );
}

export function ReferralsRow({ isOpen }: { isOpen: boolean }) {
  return (
    <Link
      to="/dm?view=referrals"
      className="row dialog-row"
      title="Рефералы"
      data-compact-label="Рефералы"
      aria-current={isOpen ? "page" : undefined}
    >
      <span className="avatar">
        <Link2 aria-hidden size={18} strokeWidth={1.75} />
      </span>
      <span className="row-text">
        <span className="row-title">Рефералы</span>
      </span>
    </Link>
  );
}
