/*
 * Draws one row of the member list: an avatar with a presence dot, the name, the role chips and
 * the buttons that open the menus. The row keeps no state of its own. Opening a menu goes up
 * through onMenu with the entry and the pressed element, while a role's cross calls takeRole of
 * the shared members store directly. Busyness is read from the shared steps store, so a change
 * started from the menu shows here as well.
 */
import { EllipsisVertical, Plus, X } from "lucide-react";
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { STATUS_OPTIONS } from "../../core/presence/statusOptions";
import { userImageOf } from "../../core/recordFields";
import type { Role } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { UserName } from "../../ui/people/UserName";
import { pressOnce } from "../../ui/pressOnce";
import { mayManageRole } from "../rights";
import { RoleDot } from "../RoleDot";
import { useRights, useServerSettings } from "../serverSettings";
import type { MemberEntry } from "./memberEntries";
import type { OpenMenu } from "./MemberMenus";
import { useProfileOptions } from "./useProfileOptions";

interface Props {
  entry: MemberEntry;
  onMenu: (menu: OpenMenu) => void;
}

export function MemberCard({ entry, onMenu }: Props) {
  const { member, roles, canEdit } = entry;
  const { user } = member;
  const status = useEffectiveStatus(user.id, user.status);
  // A status that has no option in the list is shown as offline.
  const statusLabel = STATUS_OPTIONS.find(({ key }) => key === status)?.label ?? "Оффлайн";
  const isBusy = useIsBusy(entry);
  const name = formatDisplayName(user);
  // Spread into two buttons, the plus icon and the chip that fills an empty role list, so that
  // both follow the same rules. A missing right disables them fully, a running change only marks
  // them.
  const giveRole = {
    type: "button",
    "aria-haspopup": "menu",
    disabled: !canEdit,
    // The menu gives the keyboard back to the button, which has to be of use for it.
    "aria-disabled": isBusy || undefined,
    // A button that is only aria-disabled still gets clicks, so the handler itself has to drop
    // them while the member is busy.
    onClick: ({ currentTarget: at }: { currentTarget: HTMLElement }) =>
      isBusy || onMenu({ kind: "roles", entry, at }),
  } as const;
  return (
    <article className="server-member" aria-busy={isBusy}>
      <Avatar image={userImageOf(user)} name={name} alt={name} fallback="U">
        <span className={`status-dot is-${status}`} />
      </Avatar>
      <div className="server-member-name">
        <UserName user={user} profileOptions={useProfileOptions(entry)} />
        <p className="caption tabular">
          {statusLabel} - {roles.length} ролей
        </p>
      </div>
      <ul className="server-member-roles" tabIndex={-1}>
        {roles.map((role) => (
          <li key={role.id} ref={leaveFocusAround}>
            <RoleChip entry={entry} role={role} />
          </li>
        ))}
        {roles.length === 0 && (
          <li>
            <button {...giveRole} className="server-chip is-empty">
              + Добавить
            </button>
          </li>
        )}
      </ul>
      <div className="server-member-actions">
        <IconButton
          {...giveRole}
          icon={Plus}
          label="Добавить роль"
          aria-label={`Добавить роль: ${name}`}
        />
        <IconButton
          icon={EllipsisVertical}
          label="Открыть меню"
          aria-label={`Открыть меню: ${name}`}
          aria-haspopup="menu"
          onClick={({ currentTarget: at }) => onMenu({ kind: "actions", entry, at })}
        />
      </div>
    </article>
  );
}

/** A press on its cross takes the role away at once. */
function RoleChip({ entry, role }: { entry: MemberEntry; role: Role }) {
  const { members: list } = useServerSettings();
  const isBusy = useIsBusy(entry);
  // Two rights are needed, over the role and over the member who holds it. If one is missing, the
  // cross is not drawn and the title says why.
  const canTake = useRights((rights) => mayManageRole(rights, role)) && entry.canEdit;
  return (
    <span className="server-chip" title={canTake ? undefined : "Недостаточно прав"}>
      <RoleDot color={role.color} />
      <span className="truncate">{role.name}</span>
      {canTake && (
        <IconButton
          icon={X}
          label="Удалить роль"
          aria-label={`Удалить роль: ${role.name}`}
          className="is-danger"
          {...pressOnce(() => void list.getState().takeRole(entry.member, role), isBusy)}
        />
      )}
    </span>
  );
}

/**
 * The key has to be spelled as in changeRoles of the members store, with the id of the member
 * record and not of the user. The selector gives a boolean, so a step for member 109 does not by
 * itself redraw the row of member 110.
 */
function useIsBusy({ id }: MemberEntry): boolean {
  return useStore(useServerSettings().steps, ({ running }) => running.has(`member ${id}`));
}
