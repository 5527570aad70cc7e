/*
 * Declares the tabs of the settings as one constant list, each with a key, a Russian label and an
 * icon, and derives the type of the keys from that list.
 */
import {
  Award,
  FolderTree,
  KeyRound,
  Link,
  Settings,
  ShieldBan,
  ShieldUser,
  Sticker,
  Store,
  Users,
} from "lucide-react";
import type { SettingsEntry } from "../ui/settings/settingsEntry";

/** Everybody sees all of them; what his rights don't allow is disabled inside. */
export const SETTINGS_TABS = [
  { key: "general", label: "Основные", icon: Settings },
  { key: "roles", label: "Роли", icon: ShieldUser },
  { key: "categories", label: "Категории", icon: FolderTree },
  { key: "access", label: "Доступ", icon: KeyRound },
  { key: "invites", label: "Приглашения", icon: Link },
  { key: "users", label: "Пользователи", icon: Users },
  { key: "stickers", label: "Стикеры", icon: Sticker },
  { key: "store", label: "Магазин", icon: Store },
  { key: "achievements", label: "Достижения", icon: Award },
  { key: "moderation", label: "Модерация", icon: ShieldBan },
] as const satisfies readonly SettingsEntry[];

/**
 * A union of the literal keys, such as "roles" or "users", which `as const` keeps from widening to
 * string. Adding or removing an entry above changes this type by itself.
 */
export type SettingsTabKey = (typeof SETTINGS_TABS)[number]["key"];
