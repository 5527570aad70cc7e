import type { StoreApi } from "zustand";
import { getMyGuilds } from "../../core/api/guilds";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { Guild } from "../../core/records";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { normalizeTag } from "../../core/session/preferredTag";
import { createAccountChoice } from "../accountChoice";

/** A tag that the user may wear in front of the name. */
export interface ServerTag {
  readonly tag: string;
  /** Of the guild that it stands for. */
  readonly name: string;
}

export const createServerTags = () =>
  createReading<readonly ServerTag[]>({
    initial: [],
    read: async () => findServerTags(listOf(await getMyGuilds())),
    failure: "Не удалось загрузить теги серверов.",
  });

/** The tag in front of the name; "" for none. */
export const createTagChoice = (session: StoreApi<AuthContextValue>) =>
  createAccountChoice<string>({
    session,
    send: (tag) => session.getState().updateProfile({ preferredTag: tag || null }),
    failure: "Не удалось обновить тег сервера.",
  });

/** The tags of PRO guilds, each once: the first guild with a tag names it. */
export function findServerTags(guilds: readonly Guild[]): ServerTag[] {
  const names = new Map<string, string>();
  for (const { isPro, tag, name } of guilds) {
    const key = normalizeTag(tag);
    if (isPro && key && !names.has(key)) names.set(key, name || "Сервер");
  }
  return [...names].map(([tag, name]) => ({ tag, name }));
}

/** A tag chosen earlier stays on offer when its guild is gone. */
export function withChosenTag(tags: readonly ServerTag[], chosen: string): readonly ServerTag[] {
  const isListed = !chosen || tags.some(({ tag }) => tag === chosen);
  return isListed ? tags : [...tags, { tag: chosen, name: "Выбранный тег" }];
}
