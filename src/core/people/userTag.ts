import type { Guild, UserSummary } from "../records";
import { storedRecord } from "../storedPreference";
import { shownName } from "./shownName";

type TaggedGuild = Pick<Guild, "tag" | "tagColor">;
type TaggedUser = Pick<
  UserSummary,
  | "showProTag"
  | "preferredTag"
  | "tag"
  | "guildTag"
  | "preferredTagColor"
  | "tagColor"
  | "guildTagColor"
>;
type TagColors = Record<string, unknown>;

/** The tag colours of the user's guilds. They are used for people whose record has a tag but no colour. */
const tagColors = storedRecord<TagColors | null>({
  key: "guildTagColors",
  parse: (map) => (typeof map === "object" ? (map as TagColors | null) : null),
});

export function readTagColorMap(): TagColors | null {
  return tagColors.read();
}

/** Replaces the stored colours by those of the user's whole list of guilds. */
export function persistTagColors(guilds: readonly TaggedGuild[]): void {
  const colors = colorsOf(guilds);
  if (Object.keys(colors).length > 0) tagColors.write(colors);
}

/** Adds the colour of one guild to the stored ones. */
export function mergeTagColor(guild: TaggedGuild): void {
  const colors = colorsOf([guild]);
  if (Object.keys(colors).length > 0) tagColors.write({ ...tagColors.read(), ...colors });
}

function colorsOf(guilds: readonly TaggedGuild[]): TagColors {
  const pairs = guilds.map(({ tag, tagColor }) => [
    (tag ?? "").trim().toUpperCase(),
    (tagColor ?? "").trim(),
  ]);
  return Object.fromEntries(pairs.filter(([tag, color]) => tag && color));
}

/** The guild tag that the user wears, without brackets; null when there is none or the user hides it. */
export function getUserTag(user: TaggedUser | null | undefined): string | null {
  if (!user || user.showProTag === false) return null;
  const tag = user.preferredTag || user.tag || user.guildTag || "";
  return tag.replace(/[\s[\]]+/g, "").toUpperCase() || null;
}

export function getUserTagColor(user: TaggedUser | null | undefined): string | null {
  if (!user || user.showProTag === false) return null;
  const own = user.preferredTagColor || user.tagColor || user.guildTagColor;
  if (own) return own.trim() || null;
  const tag = getUserTag(user);
  const stored = tag && readTagColorMap()?.[tag];
  return (typeof stored === "string" && stored.trim()) || null;
}

/** The name as plain text. A tag is a badge beside it, and no word of it. */
export function formatDisplayName(
  user: { readonly username?: string | null } | null | undefined,
): string {
  return shownName(user?.username) || "User";
}
