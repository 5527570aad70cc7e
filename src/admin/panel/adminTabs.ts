/*
 * Holds the tree of navigation entries, the key of the tab that opens first, and the function that
 * puts the unread count on the tree. The keys of entries without children are the ones that `TABS`
 * in the frame is asked for, so both must change together.
 */
import {
  BarChart3,
  Gamepad2,
  LifeBuoy,
  MessagesSquare,
  Server,
  Shield,
  Sticker,
  TriangleAlert,
  Users,
} from "lucide-react";
import type { SettingsEntry } from "../../ui/settings/settingsEntry";

/** The panel's navigation. An entry with others inside names no tab itself. */
export const NAV_ITEMS: readonly SettingsEntry[] = [
  { key: "stickers", label: "Стикеры", icon: Sticker },
  { key: "users", label: "Пользователи", icon: Users },
  { key: "guilds", label: "Серверы", icon: Server },
  { key: "chats", label: "Чаты", icon: MessagesSquare },
  {
    key: "games",
    label: "Игры",
    icon: Gamepad2,
    children: [
      { key: "games-moderation", label: "Модерация игр", icon: Shield },
      { key: "games-list", label: "Список игр", icon: Gamepad2 },
    ],
  },
  {
    key: "feedback",
    label: "Обратная связь",
    icon: LifeBuoy,
    children: [
      { key: "support", label: "Поддержка", icon: LifeBuoy },
      { key: "reports", label: "Репорты", icon: Shield },
    ],
  },
  {
    key: "system",
    label: "Системные",
    icon: TriangleAlert,
    children: [
      { key: "logs", label: "Логи", icon: TriangleAlert },
      { key: "metrics", label: "Метрики", icon: BarChart3 },
    ],
  },
];

/**
 * Has to be the key of an entry without children, or the panel would open empty.
 */
export const FIRST_TAB = "users";

/** The same entries, with the unread notices about tickets on those that lead to them. */
export function withSupportBadge(
  entries: readonly SettingsEntry[],
  unread: number,
): SettingsEntry[] {
  // Copies the entries, so `NAV_ITEMS` stays as it is. With 3 unread, "feedback" and the "support"
  // inside it both get 3.
  return entries.map((entry) => ({
    ...entry,
    badge: ["support", "feedback"].includes(entry.key) ? unread : undefined,
    children: entry.children && withSupportBadge(entry.children, unread),
  }));
}
