import type { GuildChanges } from "../../core/api/guilds";
import { clampTextLength, GUILD_NAME_MAX_LENGTH, initialsOf } from "../../core/api/textLimits";
import { guildImageOf, toId } from "../../core/recordFields";
import type { Guild, PublicCategory } from "../../core/records";
import type { GuildCapabilities } from "../guildCapabilities";

/** The general settings as their fields hold them: pictures as stored paths or data URLs, channels as texts. */
export interface GeneralFields {
  name: string;
  description: string;
  image: string;
  banner: string;
  background: string;
  tag: string;
  tagColor: string;
  isPublic: boolean;
  publicCategory: string;
  mainChannelId: string;
  systemChannelId: string;
}

/** What somebody writes: unlike what he chooses, it waits for him when the settings are closed. */
export const TEXT_FIELDS = ["name", "description", "tag"] as const;
export type TextField = (typeof TEXT_FIELDS)[number];

/** A stored name may be longer than a new one may be. */
function storedFields(guild: Guild | null): GeneralFields {
  return {
    name: guild?.name ?? "",
    description: guild?.description ?? "",
    image: (guild && guildImageOf(guild)) ?? "",
    banner: guild?.banner ?? guild?.bannerUrl ?? "",
    background: guild?.background ?? "",
    tag: guild?.tag ?? "",
    tagColor: guild?.tagColor ?? "",
    isPublic: Boolean(guild?.isPublic),
    publicCategory: guild?.publicCategory ?? "",
    mainChannelId: String(toId(guild?.mainChannelId) ?? ""),
    systemChannelId: String(toId(guild?.systemChannelId) ?? ""),
  };
}

/** What the fields show: what was typed, and the guild's own record for all others. */
export function shownFields(guild: Guild | null, edits: Partial<GeneralFields>): GeneralFields {
  const stored = storedFields(guild);
  const name = clampTextLength(stored.name, GUILD_NAME_MAX_LENGTH);
  return { ...stored, name, ...edits };
}

/**
 * What is saved one after another. Each new picture goes by itself: one that the service won't take holds up
 * nothing else.
 */
export function partsOf(edits: Partial<GeneralFields>): Partial<GeneralFields>[] {
  const { image, banner, ...others } = edits;
  const parts = [
    { ...others, ...(image === "" && { image }), ...(banner === "" && { banner }) },
    image ? { image } : {},
    banner ? { banner } : {},
  ];
  const changed = parts.filter((part) => Object.keys(part).length > 0);
  // A stored name that is too long is shortened, though nobody has typed anything.
  return changed.length > 0 ? changed : [{}];
}

/** What the guild has no right to is neither compared nor sent. */
function isOpenTo(field: string, guild: Guild | null, { hasTags }: GuildCapabilities): boolean {
  if (field === "background") return Boolean(guild?.isPro);
  return hasTags || (field !== "tag" && field !== "tagColor");
}

export function hasGeneralChanges(
  guild: Guild | null,
  edits: Partial<GeneralFields>,
  capabilities: GuildCapabilities,
): boolean {
  const stored = storedFields(guild);
  return Object.entries(shownFields(guild, edits)).some(
    ([field, value]) =>
      value !== stored[field as keyof GeneralFields] && isOpenTo(field, guild, capabilities),
  );
}

/** Why the fields can't be saved as they are, or null. */
export function findGeneralFault(fields: GeneralFields): string | null {
  if (!fields.mainChannelId) return "Выберите главный текстовый канал.";
  if (!fields.systemChannelId) return "Выберите системный канал.";
  if (fields.isPublic && !fields.publicCategory.trim()) return "Выберите категорию сервера.";
  return null;
}

export function generalChangesOf(
  guild: Guild,
  edits: Partial<GeneralFields>,
  capabilities: GuildCapabilities,
): GuildChanges {
  const fields = shownFields(guild, edits);
  const fitting = (name: string): string => clampTextLength(name, GUILD_NAME_MAX_LENGTH).trim();
  const openTo = <T>(field: string, value: T): T | undefined =>
    isOpenTo(field, guild, capabilities) ? value : undefined;
  return {
    name: fitting(fields.name) || fitting(guild.name),
    description: fields.description.trim(),
    image: fields.image,
    banner: fields.banner,
    background: openTo("background", fields.background),
    tag: openTo("tag", fields.tag.trim()),
    tagColor: openTo("tagColor", fields.tagColor.trim()),
    isPublic: fields.isPublic,
    publicCategory: fields.isPublic ? (fields.publicCategory.trim() as PublicCategory) : undefined,
    mainChannelId: Number(fields.mainChannelId),
    systemChannelId: Number(fields.systemChannelId),
  };
}

const TAG_MAX_LENGTH = 5;

/** As the tag stands in front of a name, without its brackets. */
export function normalizeTag(typed: string): string {
  return clampTextLength(typed.toUpperCase().replaceAll(/[\s[\]]/g, ""), TAG_MAX_LENGTH);
}

/** Whether it is a colour is for the service to say. */
export function normalizeTagColor(typed: string): string {
  const text = typed.trim().toUpperCase();
  return text === "" || text.startsWith("#") ? text : `#${text}`;
}

/** Stand in for a missing picture. */
export function guildInitials(typedName: string, guild: Guild | null): string {
  return initialsOf(typedName, 2) || initialsOf(guild?.name, 2) || "VL";
}
