/*
 * Shows the floating menu of one listed dialog. The store of actions holds the point and the id of
 * the dialog, the list gives the record for that id, and Menu builds entries that fit a friend or
 * a group. Pinning, muting and removing a friend start at once; clearing, blocking, leaving and
 * deleting only put a question into the store.
 */
import { BellOff, Pin } from "lucide-react";
import { useStore } from "zustand";
import { buildDialogTitle, getDirectDialogPeer } from "../../core/dialogs/dialogPeople";
import { isGroupDialogOwner } from "../../core/dialogs/dialogRights";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { ownerIdOf } from "../../core/recordFields";
import type { Dialog } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuEntry } from "../../ui/menu/menuEntry";
import type { MenuPoint } from "../../ui/menu/menuPlace";
import { useDialogList, useDMPage } from "../dmPageContext";

const WIDTH = 220;

/** What can be done with a dialog of the list. */
export function DialogMenu() {
  const { menu, closeMenu } = useStore(useDMPage().actions);
  // The record is looked up by id at every change of the list, so the menu shows its present
  // state, and disappears when the dialog leaves the list.
  const dialog = useDialogList((list) => list.dialogOf(menu?.dialogId ?? null));
  return menu && dialog && <Menu at={menu.at} dialog={dialog} onClose={closeMenu} />;
}

interface Props {
  at: MenuPoint;
  dialog: Dialog;
  onClose: () => void;
}

function Menu({ at, dialog, onClose }: Props) {
  const actions = useStore(useDMPage().actions);
  const userId = useAuth((auth) => auth.user?.id);
  // This one value decides the kind of menu: with a friend there are the entries about him,
  // without one there is the entry for parting with the group.
  const friend = getDirectDialogPeer(dialog, userId);
  const isPinned = Boolean(dialog.preference?.pinnedAt);
  // The notices know the latest dialogs alone, but hear sooner of what was chosen elsewhere.
  const isMuted = useNotifications(
    ({ isDialogMuted }) => isDialogMuted(dialog.id) ?? dialog.preference?.muted,
  );
  // A group that names no owner belongs to everybody: nobody takes it away from the others.
  const isOwner = ownerIdOf(dialog) !== null && isGroupDialogOwner(dialog, userId);

  // Spread into the entries below, so for a group the empty array adds nothing.
  const aboutFriend: readonly MenuEntry[] = friend
    ? [
        { label: "Удалить из друзей", onPress: () => actions.removeFriend(friend.id) },
        {
          label: "Заблокировать",
          isDanger: true,
          onPress: () => actions.ask({ about: "block", friend }),
        },
      ]
    : [];
  // Worked out for a direct dialog too, where the entries put null in its place. An owner gets
  // only the deletion, and everybody else only the way out.
  const aboutGroup: MenuEntry = isOwner
    ? {
        label: "Удалить групповой чат",
        isDanger: true,
        onPress: () => actions.ask({ about: "delete", dialog }),
      }
    : {
        label: "Выйти из группового чата",
        isDanger: true,
        onPress: () => actions.ask({ about: "leave", dialog }),
      };
  return (
    <FloatingMenu
      at={at}
      label={buildDialogTitle(dialog, userId)}
      width={WIDTH}
      className="dm-menu"
      entries={[
        {
          label: isPinned ? "Открепить" : "Закрепить",
          icon: Pin,
          onPress: () => actions.setPinned(dialog.id, !isPinned),
        },
        {
          label: isMuted ? "Включить уведомления" : "Выключить уведомления",
          icon: BellOff,
          // A dialog with no known setting has undefined here, which counts as not muted: the
          // press then asks for true.
          onPress: () => actions.setMuted(dialog.id, !isMuted),
        },
        ...aboutFriend,
        {
          label: "Очистить чат",
          // The friend goes along, null for a group, because the question names whom else the
          // clearing would touch.
          onPress: () => actions.ask({ about: "clear", dialog, friend }),
        },
        friend ? null : aboutGroup,
      ]}
      onClose={onClose}
    />
  );
}
