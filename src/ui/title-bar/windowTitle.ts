/*
 * Turns a path or a guild id into the title of the desktop window. Section titles come from two
 * tables without waiting. A guild's title takes one or two requests, and since their rejections
 * are caught, it ends at worst in a general word without a picture.
 */
import { getGuildById, getMyGuilds } from "../../core/api/guilds";
import { guildImageOf, toId } from "../../core/recordFields";
import type { Id, Path } from "../../core/records";

/** What the desktop window is called: the section, or the guild with its picture. */
export interface WindowTitle {
  text: string;
  guildAvatar: Path | null;
  isGuild: boolean;
}

const EXACT_TITLES: Readonly<Record<string, string>> = {
  "/login": "Авторизация",
  "/register": "Регистрация",
  "/homepage": "Главная",
};

/**
 * Compared with the start of the path, and the first match wins: "/dm/7" is found by "/dm". A new
 * entry that begins like a shorter one has to stand before it.
 */
const SECTION_TITLES: readonly (readonly [start: string, title: string])[] = [
  ["/verify-email", "Подтверждение email"],
  ["/reset-password", "Восстановление доступа"],
  ["/dm", "Сообщения"],
  ["/guilds", "Серверы"],
  ["/settings", "Настройки"],
  ["/store", "Магазин"],
  ["/support", "Поддержка"],
  ["/apanel", "APanel"],
];

export function sectionTitle(text: string): WindowTitle {
  return { text, guildAvatar: null, isGuild: false };
}

export function resolveStaticTitle(path: string): string {
  return (
    EXACT_TITLES[path] ?? SECTION_TITLES.find(([start]) => path.startsWith(start))?.[1] ?? "Velmora"
  );
}

/** From the user's guilds; the guild itself is asked for only what the list doesn't tell. */
export async function loadGuildTitle(id: Id): Promise<WindowTitle> {
  const guilds = await getMyGuilds().catch(() => null);
  const listed = guilds?.find((guild) => toId(guild.id) === id);
  let text = listed?.name;
  let guildAvatar = listed && guildImageOf(listed);
  // What the list gave is kept: a listed name without a picture leads to the second request, but
  // `||=` then fills in the picture alone.
  if (!text || !guildAvatar) {
    const guild = await getGuildById(id).catch(() => null);
    text ||= guild?.name;
    guildAvatar ||= guild && guildImageOf(guild);
  }
  return { text: text || "Сервер", guildAvatar: guildAvatar ?? null, isGuild: true };
}
