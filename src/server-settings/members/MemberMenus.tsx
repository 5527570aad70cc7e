/*
 * Shows the menu that was opened from a member's row and, once kick or ban is chosen, the dialog
 * that asks about it. The parent owns the open menu, and every change to it goes back through
 * onMenu; passing null closes it. The question is state of this component instead, so the dialog
 * stays when the menu is gone. The action menu turns into the role picker by passing the same
 * entry and element on with another kind.
 */
import { Ban, IdCard, ShieldUser, UserMinus, X } from "lucide-react";
import { useState } from "react";
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { GuildMember } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { ModerationDialog } from "../../guild/ModerationDialog";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuEntry } from "../../ui/menu/menuEntry";
import { useUserProfile } from "../../ui/people/userProfileContext";
import { hierarchyOf, maySendAway } from "../rights";
import type { RoleList } from "../roles/roleList";
import { DEFAULT_COLOR } from "../roles/workingCopy";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { rolesToGive } from "./memberEntries";
import type { MemberEntry } from "./memberEntries";
import { useProfileOptions } from "./useProfileOptions";

/** One for the whole list: it outlives the row that it was opened from. */
export interface OpenMenu {
  readonly kind: "roles" | "actions";
  /**
   * The entry as it was at the press. It is not replaced when the list is read again while the
   * menu is open.
   */
  readonly entry: MemberEntry;
  /**
   * The pressed element, which the floating menu is given as its place.
   */
  readonly at: HTMLElement;
}

interface Props {
  menu: OpenMenu | null;
  onMenu: (menu: OpenMenu | null) => void;
}

export function MemberMenus({ menu, onMenu }: Props) {
  const { guildId } = useServerSettings();
  const refreshMembers = useOpenGuild((guild) => guild.refreshMembers);
  // Keeps the member and not the menu, because menu may be null by the time the dialog is
  // answered.
  const [question, setQuestion] = useState<{ action: "kick" | "ban"; member: GuildMember } | null>(
    null,
  );
  const close = (): void => onMenu(null);
  return (
    <>
      {menu?.kind === "roles" && <RolePicker {...menu} onClose={close} />}
      {menu?.kind === "actions" && (
        <ActionMenu
          {...menu}
          onRoles={() => onMenu({ ...menu, kind: "roles" })}
          onAsk={(action) => setQuestion({ action, member: menu.entry.member })}
          onClose={close}
        />
      )}
      {question && (
        <ModerationDialog
          {...question}
          guildId={guildId}
          onDone={() => void refreshMembers()}
          // The answer to a question that was closed early must not close the next one.
          onClose={() => setQuestion((now) => (now === question ? null : now))}
        />
      )}
    </>
  );
}

interface MenuProps extends OpenMenu {
  onClose: () => void;
}

/**
 * The offer is worked out on each render from the roles store and the rights, so roles that arrive
 * while the menu is open appear in it.
 */
function RolePicker({ entry, at, onClose }: MenuProps) {
  const settings = useServerSettings();
  const { roles, loading, error, load } = useStore(settings.roles);
  const rights = useRights((state) => state);
  const offered = rolesToGive(entry, roles, rights);
  const { giveRole } = settings.members.getState();
  return (
    <FloatingMenu
      at={at}
      label="Роли"
      entries={
        offered.length === 0
          ? noRolesEntries({ areRead: roles.length > 0, loading, error, load })
          : offered.map((role) => ({
              label: role.name,
              color: role.color || DEFAULT_COLOR,
              // Nobody waits for the promise here: giveRole reports refusals and failures through
              // the steps store and checks the rights again before it sends.
              onPress: () => void giveRole(entry.member, role),
            }))
      }
      onClose={onClose}
    />
  );
}

/**
 * The state of the roles store, with areRead true as soon as at least one role is known.
 */
type Reading = Pick<RoleList, "loading" | "error" | "load"> & { areRead: boolean };

/** Roles that could not be read are not none. */
function noRolesEntries({ areRead, loading, error, load }: Reading): MenuEntry[] {
  // The order of the checks matters. Known roles with an empty offer mean that none is left to
  // give, even if a later reading is running or has failed.
  if (!areRead && loading) return [{ note: "Загрузка..." }];
  if (areRead || !error) return [{ note: "Нет доступных ролей." }];
  // Reached only with no roles and an error. The menu stays open so that the outcome of the new
  // reading can show in the same place.
  return [{ note: error }, { label: "Повторить", staysOpen: true, onPress: () => void load() }];
}

interface ActionMenuProps extends MenuProps {
  onRoles: () => void;
  onAsk: (action: "kick" | "ban") => void;
}

/**
 * Kick and ban only raise a question through onAsk, the roles entry swaps the menu through
 * onRoles, and the profile opens at once. Forbidden actions stay visible but disabled.
 */
function ActionMenu({ entry, at, onRoles, onAsk, onClose }: ActionMenuProps) {
  const { guild } = useServerSettings();
  const { openProfile } = useUserProfile();
  const profileOptions = useProfileOptions(entry);
  const userId = useAuth((auth) => toId(auth.user?.id));
  const rights = useRights((state) => state);
  // One answer about this user against this member serves both kick and ban. Each entry then adds
  // its own permission, so someone with canKickMembers but not canBanMembers can press only the
  // first.
  const canSendAway = maySendAway(rights, entry.member, hierarchyOf(guild.getState()), userId);
  return (
    <FloatingMenu
      at={at}
      label={formatDisplayName(entry.member.user)}
      entries={[
        { label: "Управление ролями", icon: ShieldUser, onPress: onRoles },
        {
          label: "Кикнуть пользователя",
          icon: UserMinus,
          isDisabled: !rights.canKickMembers || !canSendAway,
          onPress: () => onAsk("kick"),
        },
        {
          label: "Забанить пользователя",
          icon: Ban,
          isDanger: true,
          isDisabled: !rights.canBanMembers || !canSendAway,
          onPress: () => onAsk("ban"),
        },
        {
          label: "Открыть профиль пользователя",
          icon: IdCard,
          onPress: () => openProfile(entry.member, profileOptions),
        },
        { label: "Закрыть", icon: X, onPress: () => {} },
      ]}
      onClose={onClose}
    />
  );
}
