/*
 * Lists the people of the open group and lets its owner begin to remove one. The rows come from
 * the dialog's record, and each decides for itself whether it gets a menu. The menu entry only
 * sets a task in the page's group store; GroupWindows then asks for confirmation and sends the
 * request.
 */
import { UserMinus } from "lucide-react";
import { useStore } from "zustand";
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import { isGroupDialogOwner } from "../../../core/dialogs/dialogRights";
import { resolveMediaUrl } from "../../../core/people/mediaUrl";
import { formatDisplayName } from "../../../core/people/userTag";
import { useEffectiveStatus } from "../../../core/presence/OnlineProvider";
import { ownerIdOf, toId, userImageOf } from "../../../core/recordFields";
import type { Dialog, UserSummary } from "../../../core/records";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu";
import { useMenu } from "../../../ui/menu/useMenu";
import { MemberListItem } from "../../../ui/people/MemberListItem";
import { getProfileEffectMemberVariant } from "../../../ui/people/profileEffects";
import { UserName } from "../../../ui/people/UserName";
import { useDialogPage } from "../dialogPageContext";
import { useOpenDialog } from "../useOpenDialog";

/** Everybody in the open group. */
export function DialogMembers() {
  const { dialog, isGroup } = useOpenDialog();
  // Gives nothing while the dialog is not loaded and for a dialog of two, so it can be placed
  // without a check, as the phone sheet does.
  if (!dialog || !isGroup) return null;
  const people = getDialogParticipants(dialog);
  return (
    <section className="dialog-members" aria-label="Участники" tabIndex={-1}>
      <h2 className="group-title tabular">Участники: {people.length}</h2>
      <ul>
        {people.map((user) => (
          <Member key={user.id} user={user} dialog={dialog} />
        ))}
      </ul>
    </section>
  );
}

function Member({ user, dialog }: { user: UserSummary; dialog: Dialog }) {
  const { userId } = useOpenDialog();
  // Selecting begin alone keeps the rows from rendering again whenever the store's busy flag,
  // error or edits change.
  const begin = useStore(useDialogPage().group, (group) => group.begin);
  const status = useEffectiveStatus(user.id, user.status);
  const menu = useMenu();
  const id = toId(user.id);
  const name = formatDisplayName(user);
  const isOwner = ownerIdOf(dialog) === id;
  // The viewer must own the group, and the row must be neither the owner's nor the viewer's. If
  // user 1 owns the group and looks at it, row 2 gets a menu and row 1 does not; if user 2 looks,
  // no row does.
  const canRemove = isGroupDialogOwner(dialog, userId) && !isOwner && id !== userId;
  return (
    <li>
      <MemberListItem
        avatarUrl={resolveMediaUrl(userImageOf(user))}
        avatarAlt={name}
        avatarFallback={name}
        status={status}
        variant={getProfileEffectMemberVariant(user.activeProfileEffect)}
        glowRing
        {...(canRemove ? menu.target : {})}
      >
        <UserName user={user} />
        {isOwner && <span className="caption">Владелец</span>}
      </MemberListItem>
      {menu.at && (
        <FloatingMenu
          at={menu.at}
          label={name}
          width={220}
          entries={[
            {
              label: "Исключить из группы",
              icon: UserMinus,
              isDanger: true,
              // Nothing is sent yet. The task carries the whole user because the confirmation
              // shows the name and the request needs the id.
              onPress: () => begin({ about: "removal", user }),
            },
          ]}
          onClose={menu.close}
        />
      )}
    </li>
  );
}
