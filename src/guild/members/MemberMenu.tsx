/*
 * Turns the viewer's permissions and the member's present sanctions into the entries of a floating
 * menu. A chosen entry only opens the moderation dialog with its action and the member; nothing is
 * sent from here. The parent says where the menu stands and for which row, and removes it through
 * `onClose`.
 */
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuEntry } from "../../ui/menu/menuEntry";
import type { MenuPoint } from "../../ui/menu/menuPlace";
import { useGuildPage } from "../page/guildPageContext";
import type { ListedMember } from "./memberOrder";
import type { ModerationAction } from "./sanctions";

export interface OpenMemberMenu {
  at: MenuPoint;
  row: ListedMember;
}

/** What a moderator can do with a member of the list. */
export function MemberMenu({ at, row, onClose }: OpenMemberMenu & { onClose: () => void }) {
  const { gates, dialogs } = useGuildPage();
  const { canMuteMembers, canDeafenMembers, canKickMembers, canBanMembers } = useStore(gates);
  const { mutedUntil, deafenedUntil } = row.member;

  // Only truthiness counts, as `canMuteMembers && mutedUntil` may yield a date or null. With the
  // permission but no mute, "unmute" becomes null while "mute" is still offered.
  const entry = (isOffered: unknown, label: string, action: ModerationAction): MenuEntry | null =>
    isOffered
      ? {
          label,
          onPress: () =>
            dialogs.getState().open({ name: "moderation", action, member: row.member }),
        }
      : null;
  return (
    <FloatingMenu
      at={at}
      label={formatDisplayName(row.member.user)}
      hasTitle
      entries={[
        entry(canMuteMembers, "Заглушить", "mute"),
        entry(canMuteMembers && mutedUntil, "Снять мут", "unmute"),
        entry(canDeafenMembers, "Отключить звук", "deafen"),
        entry(canDeafenMembers && deafenedUntil, "Включить звук", "undeafen"),
        entry(canKickMembers, "Кикнуть", "kick"),
        entry(canBanMembers, "Забанить", "ban"),
        { label: "Закрыть", onPress: () => {} },
      ]}
      onClose={onClose}
    />
  );
}
