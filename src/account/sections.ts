/*
 * Holds the account's settings sections as constant data in three groups, each with a key, texts
 * and an icon. The groups are joined once into a flat list, from which the union of keys is
 * derived and which the lookup by key searches, while the categories put a title over each group
 * for the navigation. A section added to a group therefore reaches all three at once, but a new
 * group has to be entered in the flat list and in the categories.
 */
import {
  ChartNoAxesCombined,
  CircleUser,
  Headphones,
  Lock,
  Palette,
  ShieldUser,
  Trophy,
  Wallet,
} from "lucide-react";
import type { SettingsEntry, SettingsGroup } from "../ui/settings/settingsEntry";

/** What each section holds, in the order of the navigation. */
const ACCOUNT = [
  {
    key: "progression",
    label: "Уровни и магазин",
    icon: ChartNoAxesCombined,
    note: "Линейка уровней, награды, COINS и магазин профиля.",
    subtitle: "Прогресс аккаунта, награды за уровни и косметические товары за COINS.",
  },
  {
    key: "profile",
    label: "Личная информация",
    icon: CircleUser,
    note: "Профиль, контакты и базовые данные аккаунта.",
    subtitle: "Профиль, контакты и удаление учетной записи.",
  },
  {
    key: "payments",
    label: "Платежи и операции",
    icon: Wallet,
    note: "Баланс, история транзакций, подписки и управление покупками.",
    subtitle: "История пополнений и операций по кошельку.",
  },
  {
    key: "achievements",
    label: "Достижения",
    icon: Trophy,
    note: "Прогресс по наградам, категориям и уникальным статусам.",
    subtitle: "Реальные достижения аккаунта и выданный за них опыт.",
  },
] as const;

/**
 * Without `as const` these keys would widen to `string`, and with them the whole union of section
 * keys.
 */
const SAFETY = [
  {
    key: "privacy",
    label: "Конфиденциальность",
    icon: ShieldUser,
    note: "Статус, приглашения, телеметрия и игровая активность.",
    subtitle: "Настройки статуса, приглашений и приватности.",
  },
  {
    key: "security",
    label: "Безопасность",
    icon: Lock,
    note: "2FA, активные устройства и защита авторизации.",
    subtitle: "Устройства, активные сессии и двухфакторная защита.",
  },
] as const;

const CLIENT = [
  {
    key: "appearance",
    label: "Персонализация",
    icon: Palette,
    note: "Тема интерфейса, чат и визуальное оформление.",
    subtitle: "Тема и внешний вид сообщений в чатах.",
  },
  {
    key: "voice",
    label: "Голос и видео",
    icon: Headphones,
    note: "Устройства, поведение звонков и локальная проверка.",
    subtitle: "Настройка устройств и поведения звонков.",
  },
] as const;

/**
 * Keys have to be unique across the groups, because the lookup stops at the first match.
 */
const SECTIONS = [...ACCOUNT, ...SAFETY, ...CLIENT];

/**
 * Derived from the data, so a mistyped key such as "voise" fails to compile wherever a
 * `SectionKey` is expected.
 */
export type SectionKey = (typeof SECTIONS)[number]["key"];

export interface Section extends SettingsEntry {
  readonly key: SectionKey;
  /** What can be set there. */
  readonly subtitle: string;
}

export const SECTION_CATEGORIES: readonly SettingsGroup[] = [
  { title: "Аккаунт", entries: ACCOUNT },
  { title: "Приватность и безопасность", entries: SAFETY },
  { title: "Клиент", entries: CLIENT },
];

/** Undefined for a key that names no section, as an address may hold. */
export function findSection(key: string | null): Section | undefined {
  // The comparison is exact, so null matches nothing and needs no check of its own. "voice" is
  // found as the eighth and last entry, "Voice" not at all.
  return SECTIONS.find((section) => section.key === key);
}
