/*
 * Builds the menu for one person in a voice channel and hands it to FloatingMenu as a list of
 * entries. Profile, mention and the personal mute are put together in place; three local hooks add
 * moves, roles and moderation. Those hooks read the guild page's stores and subscribe to the
 * rights in `gates`, so their entries follow a change of rights while the menu is open. A null in
 * the list stands for an entry that isn't on offer.
 */
import { useStore } from "zustand";
import { useMentionInField } from "../channel/useMentionInField";
import type { Id } from "../../core/records";
import { toId, toIds } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuAction, MenuEntry } from "../../ui/menu/menuEntry";
import type { MenuOrigin } from "../../ui/menu/menuPlace";
import { useVoice } from "../../voice/VoiceProvider";
import type { VoiceModerationAction } from "../members/sanctions";
import { useMemberProfile } from "../members/useMemberProfile";
import { useGuildPage } from "../page/guildPageContext";
import { sortRolesByPosition } from "../page/roleOrder";

interface Props {
  userId: Id;
  /** In which he sits. */
  channelId: Id;
  /**
   * Labels the menu and nothing more: it may be a fallback text, so a mention takes the username
   * from the store.
   */
  name: string;
  at: MenuOrigin;
  onClose: () => void;
}

/** What can be done with somebody in a voice channel. */
export function VoiceMemberMenu({ userId, channelId, name, at, onClose }: Props) {
  const { maps } = useGuildPage();
  const username = useStore(
    maps,
    ({ memberByUserId }) => memberByUserId.get(userId)?.user.username,
  );
  const openProfile = useMemberProfile();
  const mention = useMentionInField();
  const isMuted = useVoice(({ userMutes }) => userMutes[userId] === true);
  const isOwn = useAuth((auth) => toId(auth.user?.id) === userId);
  const toggleUserMute = useVoice((voice) => voice.toggleUserMute);
  // The three hooks in the entries stand outside every condition, so their order is the same at
  // each render. Keep them out of branches such as the one on `isOwn`.
  return (
    <FloatingMenu
      at={at}
      label={name}
      hasTitle
      width={300}
      entries={[
        { label: "Профиль", onPress: () => openProfile(userId) },
        {
          label: "Упомянуть",
          isDisabled: !mention || !username,
          // The closure checks both again, since `isDisabled` narrows no types here.
          onPress: () => username && mention?.(username),
        },
        // Of himself he would look muted, and others would hear him.
        isOwn
          ? null
          : {
              label: isMuted ? "Снять заглушение" : "Заглушить",
              onPress: () => toggleUserMute(userId),
            },
        useMoves(userId, channelId),
        useRoles(userId),
        ...useModeration(userId),
      ]}
      onClose={onClose}
    />
  );
}

/**
 * With voice channels 2 and 3 and somebody sitting in 2, the submenu offers just 3. Without the
 * right, or with no other voice channel, there is no entry at all.
 */
function useMoves(userId: Id, fromChannelId: Id): MenuEntry | null {
  const { guild, gates } = useGuildPage();
  const canMove = useStore(gates, ({ canMoveVoiceMembers }) => canMoveVoiceMembers);
  // The list is filtered outside the selector: a selector that returned a fresh array would look
  // changed at every check.
  const channels = useStore(guild, (state) => state.channels);
  const targets = channels.filter(({ id, type }) => type === "voice" && id !== fromChannelId);
  if (!canMove || targets.length === 0) return null;
  const { moveVoiceMember } = guild.getState();
  return {
    label: "Переместить",
    entries: targets.map(({ id: toChannelId, name }) => ({
      label: name,
      onPress: () => moveVoiceMember({ userId, fromChannelId, toChannelId }),
    })),
  };
}

/**
 * A person who isn't among the loaded members gets no role entry, as the toggle needs the member's
 * own id and not the user's.
 */
function useRoles(userId: Id): MenuEntry | null {
  const { guild, gates, maps } = useGuildPage();
  const canManage = useStore(gates, ({ canManageRoles }) => canManageRoles);
  const roles = useStore(guild, (state) => state.roles);
  const member = useStore(maps, ({ memberByUserId }) => memberByUserId.get(userId));
  const targets = sortRolesByPosition(roles);
  if (!canManage || !member || targets.length === 0) return null;
  const heldIds = toIds(member.roles);
  return {
    label: "Выбрать роль",
    entries: targets.map(({ id: roleId, name }) => {
      const hasRole = heldIds.includes(roleId);
      return {
        label: name,
        isChecked: hasRole,
        // `hasRole` is what the tick showed at the last render, so the press acts on the state the
        // user saw.
        onPress: () => void guild.getState().toggleRole({ memberId: member.id, roleId, hasRole }),
      };
    }),
  };
}

/**
 * Gives an array to be spread into the menu: empty for an unknown member, otherwise with a null
 * wherever a right is lacking. Somebody who may only kick gets one entry among four nulls.
 */
function useModeration(userId: Id): (MenuAction | null)[] {
  const { gates, maps, dialogs } = useGuildPage();
  const { canBanMembers, canKickMembers, canDeafenMembers, canMuteMembers } = useStore(gates);
  const member = useStore(maps, ({ memberByUserId }) => memberByUserId.get(userId));
  if (!member) return [];
  const entry = (may: boolean, label: string, action: VoiceModerationAction): MenuAction | null =>
    may
      ? {
          label,
          isDanger: true,
          // A press changes nothing about the member yet; it opens a dialog that receives the
          // action and the member as last rendered.
          onPress: () => dialogs.getState().open({ name: "voice-moderation", action, member }),
        }
      : null;
  const { mutedUntil, deafenedUntil } = member;
  return [
    entry(canBanMembers, "Заблокировать", "ban"),
    entry(canKickMembers, "Кикнуть", "kick"),
    entry(canDeafenMembers, deafenedUntil ? "Включить звук" : "Отключить звук", "deafen"),
    entry(canMuteMembers, mutedUntil ? "Включить микрофон" : "Отключить микрофон", "voice-mic"),
    entry(canMuteMembers, mutedUntil ? "Разблокировать чат" : "Заблокировать чат", "chat-lock"),
  ];
}
