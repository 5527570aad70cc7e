/*
 * Turns a path or a guild id into the words and picture for the window title. Fixed paths are
 * answered at once from two tables, while a guild's title is pieced together from up to two
 * requests, whose rejections are caught so that a fallback title can still come out.
 */
import { getGuildById, getMyGuilds } from "../core/api/guilds";
import { guildImageOf, toId } from "../core/recordFields";
import type { Guild, Id, Path } from "../core/records";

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
 * The first entry that starts the path wins, so a longer start must stand before a shorter one it
 * begins with. "/dm/42" isn't an exact title, matches "/dm" here and gives "Сообщения".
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

export function getGuildNameFromList(
  guilds: readonly Guild[] | null | undefined,
  id: Id | string,
): string | null {
  // An empty name becomes null too, so that loadGuildTitle goes on to ask for the guild.
  return findGuild(guilds, id)?.name || null;
}

export function getGuildAvatarFromSource(guild: Guild | null | undefined): Path | null {
  return guild ? guildImageOf(guild) : null;
}

/** From the user's guilds; the guild itself is asked for only what the list doesn't tell. */
export async function loadGuildTitle(id: string): Promise<WindowTitle> {
  const guilds = await getMyGuilds().catch(() => null);
  let name = getGuildNameFromList(guilds, id);
  let guildAvatar = getGuildAvatarFromSource(findGuild(guilds, id));

  // An id that toId turns into null skips the second request.
  const guildId = toId(id);
  if (guildId !== null && (!name || !guildAvatar)) {
    const guild = await getGuildById(guildId).catch(() => null);
    name ||= guild?.name || null;
    guildAvatar ||= getGuildAvatarFromSource(guild);
  }
  return { text: name ?? "Сервер", guildAvatar, isGuild: true };
}

function findGuild(guilds: readonly Guild[] | null | undefined, id: Id | string) {
  // Both sides become numbers, so "42" finds 42; text that isn't a number gives NaN, which equals
  // nothing.
  return guilds?.find((guild) => Number(guild.id) === Number(id));
}
