/*
 * Builds the entries of the guild's menu and shows them at the point where the menu was opened.
 * The viewer's rights decide which entries appear; pressing one opens a dialog, the settings or
 * the way to leave, and the notification modes form a nested list. Nothing is drawn while the menu
 * is closed.
 */
import {
  Bell,
  FolderPlus,
  HeartHandshake,
  LogOut,
  MessageSquarePlus,
  Settings,
  UserPlus,
} from "lucide-react";
import { useStore } from "zustand";
import { GUILD_NOTIFICATION_MODE_OPTIONS } from "../../core/notices/guildNotificationModes";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuAction, MenuEntry } from "../../ui/menu/menuEntry";
import type { Menu } from "../../ui/menu/useMenu";
import { firstStepToChannel } from "../channels/newChannelSteps";
import { useGuildPage } from "../page/guildPageContext";

const HEADER_MENU_WIDTH = 280;
/** The menu stands still while rights come and go and change its entries. */
const HEADER_MENU_HEIGHT = 320;

/** What can be done with the whole guild. */
export function GuildMenu({ menu }: { menu: Menu }) {
  const { guild, gates, dialogs, settings, sheets } = useGuildPage();
  // Subscribes to all gates, so entries come and go at once when a right changes, even with the
  // menu open.
  const { canManageGuild, canInviteMembers, canCreateChannels } = useStore(gates);
  const notificationModes = useNotificationModes();
  // Only functions are taken from these stores, so they are read once per render without a
  // subscription.
  const { open } = dialogs.getState();
  const { open: openSettings, openToLeave } = settings.getState();
  /** On a phone the menu stands in a sheet, which would lie over the settings. */
  function fromPage(openView: () => void): void {
    // The sheet closes first, so that the view opens onto a free page.
    sheets.getState().close();
    openView();
  }
  // An entry the viewer has no right to is null, which keeps the order of the others fixed.
  const entries: (MenuEntry | null)[] = [
    canManageGuild
      ? { label: "Настройки", icon: Settings, onPress: () => fromPage(openSettings) }
      : null,
    canInviteMembers
      ? { label: "Пригласить", icon: UserPlus, onPress: () => open({ name: "invitation" }) }
      : null,
    { label: "Уведомления", icon: Bell, entries: notificationModes },
    canCreateChannels
      ? {
          label: "Создать канал",
          icon: MessageSquarePlus,
          // The categories are read at the press, so the first step fits those that exist then,
          // not those at the last render.
          onPress: () => open(firstStepToChannel(guild.getState().categories)),
        }
      : null,
    canCreateChannels
      ? {
          label: "Создать категорию",
          icon: FolderPlus,
          onPress: () => open({ name: "new-category", thenChannel: false }),
        }
      : null,
    {
      label: "Поддержать сервер",
      icon: HeartHandshake,
      onPress: () => open({ name: "donation" }),
    },
    {
      label: "Покинуть сервер",
      icon: LogOut,
      isDanger: true,
      // This opens the settings store's leaving view; the guild is not left by the press itself.
      onPress: () => fromPage(openToLeave),
    },
  ];
  return (
    menu.at && (
      <FloatingMenu
        at={menu.at}
        label="Server menu"
        entries={entries}
        width={HEADER_MENU_WIDTH}
        reserve={HEADER_MENU_HEIGHT}
        onClose={menu.close}
      />
    )
  );
}

/**
 * Turns the known modes into menu entries, with a check on the one whose value equals the guild's
 * current mode. As the mode is subscribed to, the check moves when the mode changes.
 */
function useNotificationModes(): MenuAction[] {
  const { guild } = useGuildPage();
  const guildId = useStore(guild, (state) => state.guildId);
  const mode = useNotifications((notices) => notices.getGuildNotificationMode(guildId));
  const setMode = useNotifications((notices) => notices.setGuildNotificationMode);
  return GUILD_NOTIFICATION_MODE_OPTIONS.map(({ value, label }) => ({
    label,
    isChecked: value === mode,
    // The mode is set for this guild's id only.
    onPress: () => setMode(guildId, value),
  }));
}
