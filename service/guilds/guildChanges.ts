/*
 * Founds guilds, changes their settings, pictures and PRO time, and deletes them. Founding and the
 * settings share storedPictures, which turns sent pictures into paths and refuses those the guild
 * may not have. The settings handler does its waiting first, then all its checks, and only then
 * assigns, so a refusal leaves the guild's row as it was. Except for founding and deletion,
 * changes end with tellGuildUpdated. PRO time and deletion are for the owner, the rest of the
 * changes take guild.manage.
 */
import { z } from "zod";
import type { Id, Path, PublicCategory } from "../../src/core/records";
import { hasPro } from "../accounts/tiers";
import { users } from "../accounts/users";
import type { Api } from "../kernel/api";
import { aColor, aName, anId, aPicture, aShortText, aText } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { PICTURE_LIMIT, readPicture, storePicture, storeSentPicture } from "../kernel/uploads";
import { enterAsOwner, enterGuild } from "./access";
import { memberIds } from "./announce";
import { createGuild, deleteGuild } from "./founding";
import { guildRecord, tellGuildUpdated } from "./guildRecord";
import { extendPro, isProGuild } from "./pro";
import { channels, type GuildRow } from "./rows";

const PUBLIC_CATEGORIES = [
  "games",
  "community",
  "education",
  "entertainment",
  "music",
  "creative",
  "tech",
  "other",
] as const satisfies PublicCategory[];

/**
 * Spread into both schemas below, and its keys also shape the Pictures type, so a new kind of
 * picture starts here.
 */
const pictures = { image: aPicture, banner: aPicture, background: aPicture };
const founding = {
  ...pictures,
  name: aName(32),
  description: aText().nullish(),
  isPro: z.boolean().nullish(),
};
const settings = {
  ...pictures,
  name: aName(32).optional(),
  description: aText().optional(),
  tag: aShortText(5, "Тег не может быть длиннее 5 символов.").toUpperCase().optional(),
  tagColor: aColor.optional(),
  isPublic: z.boolean().optional(),
  publicCategory: z.enum(PUBLIC_CATEGORIES).optional(),
  mainChannelId: anId.optional(),
  systemChannelId: anId.optional(),
};

export function guildChangeEndpoints({ signedIn }: Api): void {
  signedIn.post("/guilds", founding, async ({ service, user, body }) => {
    const proAccount = hasPro(service, user);
    // Staff may found a PRO guild without having a PRO account themselves.
    if (body.isPro && !proAccount && !user.staff) {
      throw refuse.conflict("PRO сервер доступен с PRO аккаунтом.");
    }
    // A founder with PRO passes on the end of his own subscription. For staff without it, until is
    // null.
    const pro = body.isPro ? { until: proAccount ? user.subscriptionProUntil : null } : null;
    // A GIF avatar has to be bought in the guild's shop, and a guild that doesn't exist yet has
    // bought nothing.
    const shown = await storedPictures(service, body, { isPro: pro !== null, gifAvatar: false });
    const { name, description } = body;
    const guild = createGuild(service, user, {
      name,
      description: description ?? "",
      pro,
      ...shown,
    });
    return guildRecord(service, guild);
  });

  signedIn.patch("/guilds/:id", settings, async (call) => {
    const { service, body } = call;
    const { guild } = enterGuild(call, call.id("id"), "guild.manage");
    // The tag, its colour and the pictures need handling of their own; what is left in plain can
    // be assigned as it stands.
    const { tag, tagColor, image, banner, background, ...plain } = body;
    const may = { isPro: isProGuild(service, guild), gifAvatar: guild.gifAvatarEnabled };
    // Comes first, because the channels may go while it waits.
    const shown = await storedPictures(service, { image, banner, background }, may);
    // Empty strings pass, so a tag can be taken off even while tags aren't enabled.
    if ((tag || tagColor) && !guild.tagsEnabled) {
      throw refuse.conflict("Сначала откройте теги в магазине сервера.");
    }
    // A category sent in this request or one the guild already has will do.
    if (body.isPublic && !(body.publicCategory ?? guild.publicCategory)) {
      throw refuse.input("Выберите категорию сервера.");
    }
    for (const id of [body.mainChannelId, body.systemChannelId]) {
      if (id) requireTextChannel(service, guild, id);
    }
    // Kept before the assignment, because renewTag finds the wearers by the old text.
    const wornTag = guild.tag;
    Object.assign(guild, plain, shown);
    // Undefined leaves the tag alone, while an empty string clears it to null.
    if (tag !== undefined) guild.tag = tag || null;
    if (tagColor !== undefined) guild.tagColor = tagColor || null;
    const isTagSent = tag !== undefined || tagColor !== undefined;
    // Without an old tag there is nobody to renew. A change of colour alone counts too, as wearers
    // carry a copy of both.
    if (wornTag && isTagSent) renewTag(service, guild, wornTag);
    tellGuildUpdated(service, guild);
    return guildRecord(service, guild);
  });

  signedIn.post("/guilds/:id/background", async (call) => {
    // What the callback returns comes back as place, so the checks for rights and PRO also deliver
    // the guild.
    const { file, place: guild } = await readPicture(call, PICTURE_LIMIT, () => {
      const { guild } = enterGuild(call, call.id("id"), "guild.manage");
      if (!isProGuild(call.service, guild)) throw refuse.conflict(BACKGROUND_NEEDS_PRO);
      return guild;
    });
    guild.background = await storePicture(call.service, file);
    tellGuildUpdated(call.service, guild);
    return guildRecord(call.service, guild);
  });
  signedIn.post("/guilds/:id/pro", (call) => {
    const guild = enterAsOwner(call, call.id("id"));
    const done = extendPro(call.service, guild, call.user);
    tellGuildUpdated(call.service, guild);
    return { ...guildRecord(call.service, guild), ...done };
  });
  signedIn.delete("/guilds/:id", (call) =>
    deleteGuild(call.service, enterAsOwner(call, call.id("id"))),
  );
}

/** Members wear the tag in front of their names as it is now. */
function renewTag(service: Service, { id, tag, tagColor }: GuildRow, worn: string): void {
  for (const userId of memberIds(service, id)) {
    const user = users(service).get(userId);
    // Passes over members who wear another tag or none, and ids without a user, for whom the chain
    // gives undefined.
    if (user?.preferredTag !== worn) continue;
    // If the guild's tag was cleared, tag is null here, and the wearers lose it.
    Object.assign(user, { preferredTag: tag, preferredTagColor: tagColor });
  }
}

/**
 * Stands below the handler that uses it, which works because handlers run only after the module
 * has loaded.
 */
const BACKGROUND_NEEDS_PRO = "Фон доступен только PRO серверам.";

function requireTextChannel(service: Service, guild: GuildRow, channelId: Id): void {
  const channel = channels(service).get(channelId);
  // An unknown channel and one of another guild get the same answer, so the caller learns nothing
  // about other guilds.
  if (channel?.guildId !== guild.id) throw refuse.unknown();
  if (channel.type !== "text") throw refuse.input("Канал должен быть текстовым.");
}

type Pictures<Picture> = Partial<Record<keyof typeof pictures, Picture | null>>;

/** Those that were sent, as paths. */
async function storedPictures(
  service: Service,
  sent: Pictures<Blob | Path>,
  may: { isPro: boolean; gifAvatar: boolean },
): Promise<Pictures<Path>> {
  const stored: Pictures<Path> = {};
  // A picture becomes a path and an empty string becomes null, which clears the field. Undefined
  // and null add no key at all, so assigning the result leaves that picture as it is.
  for (const kind of ["image", "banner", "background"] as const) {
    const picture = sent[kind];
    if (picture) stored[kind] = await storeSentPicture(service, picture);
    else if (picture === "") stored[kind] = null;
  }
  // The checks look at the stored paths, because a Blob has no path with an ending until it is
  // stored.
  const { image, banner, background } = stored;
  // Clearing a background gives null and passes, so a guild whose PRO has run out can still remove
  // one.
  if (background && !may.isPro) throw refuse.conflict(BACKGROUND_NEEDS_PRO);
  // No purchase helps here, unlike with the avatar below: a GIF banner is refused for PRO guilds
  // too.
  if (banner?.endsWith(".gif")) throw refuse.input("GIF-шапка сервера не поддерживается.");
  if (image?.endsWith(".gif") && !may.gifAvatar) {
    throw refuse.conflict("GIF-аватар доступен после покупки в магазине сервера.");
  }
  return stored;
}
