/*
 * Lists the sections of the main navigation and picks those to offer, with the administration last
 * and for administrators alone. Each entry judges by itself whether a pathname belongs to it.
 */
import { House, MessagesSquare, Server, Settings, ShieldUser, Store } from "lucide-react";
import type { LucideIcon } from "lucide-react";

export interface NavigationItem {
  path: string;
  title: string;
  Icon: LucideIcon;
  /**
   * Expects the pathname without a query: "/dm?view=add" is where the link leads, but "/dm" is
   * what is matched.
   */
  isActive: (pathname: string) => boolean;
}

const NAVIGATION: readonly NavigationItem[] = [
  {
    path: "/homepage",
    title: "Главная",
    Icon: House,
    // Compared whole, since every pathname starts with "/".
    isActive: (pathname) => ["/homepage", "/channels/@me", "/"].includes(pathname),
  },
  {
    path: "/dm?view=add",
    title: "Сообщения",
    Icon: MessagesSquare,
    isActive: (pathname) => pathname.startsWith("/dm"),
  },
  {
    path: "/guilds",
    title: "Серверы",
    Icon: Server,
    // The slash lets "/guilds/5" match but not "/guildsmith".
    isActive: (pathname) => pathname === "/guilds" || pathname.startsWith("/guilds/"),
  },
  {
    path: "/settings",
    title: "Настройки",
    Icon: Settings,
    isActive: (pathname) => pathname.startsWith("/settings"),
  },
  {
    path: "/store",
    title: "Магазин",
    Icon: Store,
    isActive: (pathname) => pathname.startsWith("/store"),
  },
];

const ADMINISTRATION: NavigationItem = {
  path: "/apanel",
  title: "Админ-панель",
  Icon: ShieldUser,
  isActive: (pathname) => pathname.startsWith("/apanel"),
};

export function navigationFor(isAdmin: boolean): readonly NavigationItem[] {
  return isAdmin ? [...NAVIGATION, ADMINISTRATION] : NAVIGATION;
}
