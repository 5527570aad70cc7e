/*
 * Draws a row of the dialog list, for a friend or a group, and the fixed row of the referrals.
 * DialogRow gives DialogLink the ids and the label, and fills it with the face, the name, a note
 * about a call and the marks. The record supplies what the list knows, while calls, unread counts
 * and muting come from their own stores, so CallNote and Marks follow those by themselves. A right
 * click goes to the store of actions, which opens the menu.
 */
import { BellOff, Link2, Pin } from "lucide-react";
import { memo } from "react";
import { Link } from "react-router";
import { useDmCall } from "../../calls/dmCallContext";
import { useDialogRooms } from "../../core/dialogs/DialogRoomsProvider";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import type { Dialog, Id } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { menuPointOf } from "../../ui/menu/useMenu";
import { UserName } from "../../ui/people/UserName";
import { useDMPage } from "../dmPageContext";
import type { DialogEntry } from "./friendsAndGroups";
import { DialogLink } from "./DialogLink";
import { FriendFace } from "./FriendFace";

/**
 * The parts of an entry arrive as separate props, so that memo can compare them one by one and
 * skip a row whose dialog, friend, label and isOpen are the same.
 */
interface Props extends Omit<DialogEntry, "id"> {
  isOpen: boolean;
}

/** A friend or a group, as a way into the dialog. */
export const DialogRow = memo(function DialogRow({ dialog, friend, label, isOpen }: Props) {
  const { actions } = useDMPage();
  return (
    <DialogLink
      dialogId={dialog?.id ?? null}
      friendId={friend?.id}
      label={label}
      isOpen={isOpen}
      onMenu={(event, dialogId) => {
        // Without this the browser's own menu would open over ours.
        event.preventDefault();
        // The store is read at the press and not subscribed to, so opening a menu doesn't draw the
        // rows again.
        actions.getState().openMenu(menuPointOf(event), dialogId);
      }}
    >
      {friend ? <FriendFace friend={friend} /> : <Avatar name="G" />}
      <span className="row-text">
        {friend ? (
          <UserName user={friend} interactive={false} className="row-title" />
        ) : (
          <span className="row-title">{label}</span>
        )}
        {friend && dialog && <CallNote dialogId={dialog.id} friendId={friend.id} />}
      </span>
      {dialog && <Marks dialog={dialog} />}
    </DialogLink>
  );
});

/** Of the call that the user is in himself he knows. */
function CallNote({ dialogId, friendId }: { dialogId: Id; friendId: Id }) {
  const isOwnCall = useDmCall(({ callState }) => callState.dialogId === dialogId);
  // Voice states are kept by dialog. A state without a callId is no call, and in a running one the
  // friend himself must be among the users: a call where only others sit gives no note.
  const isInCall = useDialogRooms(({ voiceStates }) => {
    const call = voiceStates.get(dialogId);
    return Boolean(call?.callId && call.userIds.includes(friendId));
  });
  return isInCall && !isOwnCall && <span className="dm-note">Участвует в звонке</span>;
}

/**
 * Draws up to three marks beside the name; a count of 0 leaves out the badge.
 */
function Marks({ dialog: { id, preference } }: { dialog: Dialog }) {
  const unread = useNotifications(({ getUnreadCount }) => getUnreadCount(id));
  // The record is asked only when the notices know nothing. Their false is an answer: with false
  // there and muted true in the record, no bell is drawn.
  const isMuted = useNotifications(({ isDialogMuted }) => isDialogMuted(id) ?? preference?.muted);
  return (
    <>
      {preference?.pinnedAt && <Pin className="dm-mark" aria-label="Закреплён" />}
      {isMuted && <BellOff className="dm-mark" aria-label="Без уведомлений" />}
      {unread > 0 && (
        <span className="badge dm-unread" aria-label={`Непрочитанных: ${unread}`}>
          {unread}
        </span>
      )}
    </>
  );
}

/**
 * A plain link, since there is no dialog behind it: no menu, no marks and nothing to fetch
 * beforehand.
 */
export function ReferralsRow({ isOpen }: { isOpen: boolean }) {
  return (
    <Link
      to="/dm?view=referrals"
      className="row dm-row"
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
