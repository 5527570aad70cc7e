/*
 * Sells improvements to guilds for Coins that members have donated. Each product knows its price,
 * when it is offered and what it changes in the guild's row, while the purchase endpoint does the
 * checking and the paying for all of them. The same table of products supplies the prices of the
 * catalogue, so what is shown and what is charged agree.
 */
import { z } from "zod";
import type { Frame, GuildStoreState, StoreOffer } from "../../src/core/records";
import { changeCoins } from "../accounts/balances";
import type { Api } from "../kernel/api";
import { anAmountOfCoins } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { enterAsOwner, enterGuild } from "./access";
import { syncGuild } from "./announce";
import { guildRecord, stickerLimit, tellGuildUpdated } from "./guildRecord";
import type { GuildRow } from "./rows";

/**
 * Apply changes the guild without checking or charging, so isOffered and the balance must be
 * looked at first.
 */
interface Product {
  price: number;
  isOffered(guild: GuildRow): boolean;
  apply(guild: GuildRow): void;
}

const MOST_IN_VOICE = 20;
const FRAMES: Record<Frame, string> = {
  neonPulse: "Неоновый пульс",
  emberGlow: "Тлеющие угли",
  auroraRing: "Северное сияние",
};
/**
 * Must stand before PRODUCTS, which makes one product of each key while the module loads.
 */
const frameKeys = Object.keys(FRAMES) as Frame[];

/**
 * Keyed by the item name that clients send. The catalogue in storeState looks up the same names,
 * so a renamed key must be changed there too.
 */
const PRODUCTS = new Map<string, Product>([
  ["achievements.unlock", achievements()],
  ["achievements.plus5", moreAchievements(5, 50)],
  ["achievements.plus10", moreAchievements(10, 100)],
  ["stickers.plus5", moreStickers(5, 50)],
  ["stickers.plus10", moreStickers(10, 100)],
  ["voice.plus5", moreVoices(5, 50)],
  ["voice.plus10", moreVoices(10, 100)],
  ["tags.unlock", switchOn("tagsEnabled")],
  ["avatarGif.unlock", switchOn("gifAvatarEnabled")],
  ...frameKeys.map((key): [string, Product] => [`frame.${key}`, frame(key)]),
]);

export function storeEndpoints({ signedIn }: Api): void {
  signedIn.get("/guilds/:id/store", (call) =>
    storeState(call.service, enterGuild(call, call.id("id")).guild),
  );
  signedIn.post("/guilds/:id/store/purchase", { item: z.string() }, (call) => {
    const guild = enterAsOwner(call, call.id("id"));
    const product = found(PRODUCTS.get(call.body.item));
    // Both checks come before the first write, so a refused purchase costs nothing and changes
    // nothing.
    if (!product.isOffered(guild)) throw refuse.conflict("Это улучшение сейчас недоступно.");
    if (guild.coinsBalance < product.price) throw refuse.conflict("Недостаточно Coins.");
    guild.coinsBalance -= product.price;
    product.apply(guild);
    tellGuildUpdated(call.service, guild);
    return { guild: guildRecord(call.service, guild), spent: product.price };
  });
  signedIn.post("/guilds/:id/store/frame", { frameKey: z.enum(frameKeys).nullish() }, (call) => {
    const guild = enterAsOwner(call, call.id("id"));
    // No key, or null, takes the frame off, which needs no ownership.
    const { frameKey = null } = call.body;
    if (frameKey && !guild.ownedAvatarFrames.includes(frameKey)) throw refuse.right();
    guild.avatarFrame = frameKey;
    tellGuildUpdated(call.service, guild);
    return { avatarFrame: frameKey };
  });
  signedIn.post("/guilds/:id/store/donate", { amount: anAmountOfCoins }, (call) => {
    const { guild } = enterGuild(call, call.id("id"));
    const { amount } = call.body;
    // The member pays first: if he has too little, this refuses and the guild gets nothing. With
    // 200 Coins, a gift of 201 fails whole.
    changeCoins(call.service, call.user, -amount, "guild-donation");
    guild.coinsBalance += amount;
    syncGuild(call.service, guild.id, "guild-updated");
    return { guild: { coinsBalance: guild.coinsBalance }, donated: amount };
  });
}

/**
 * Unlocking is the same as raising the limit from 0 to 5, so it can be bought once.
 */
function achievements(): Product {
  return {
    price: 50,
    isOffered: (guild) => guild.achievementLimit === 0,
    apply: (guild) => void (guild.achievementLimit = 5),
  };
}

function moreAchievements(more: number, price: number): Product {
  return {
    price,
    // A limit of 0 means locked. Without this condition, a larger pack would open achievements
    // past the unlocking.
    isOffered: (guild) => guild.achievementLimit > 0,
    apply: (guild) => void (guild.achievementLimit += more),
  };
}

function moreStickers(more: number, price: number): Product {
  return {
    price,
    // Stickers have no upper limit here and can be bought again and again.
    isOffered: () => true,
    apply: (guild) => void (guild.boughtStickers += more),
  };
}

function moreVoices(more: number, price: number): Product {
  return {
    price,
    // Nobody pays for places that he doesn't get.
    isOffered: (guild) => guild.voiceParticipantLimit + more <= MOST_IN_VOICE,
    apply: (guild) => void (guild.voiceParticipantLimit += more),
  };
}

/**
 * For features that are either on or off; once on, they are no longer offered.
 */
function switchOn(flag: "tagsEnabled" | "gifAvatarEnabled"): Product {
  return {
    price: 100,
    isOffered: (guild) => !guild[flag],
    apply: (guild) => void (guild[flag] = true),
  };
}

function frame(key: Frame): Product {
  return {
    price: 100,
    // Keeps a frame from being paid for twice and from standing twice in the list.
    isOffered: (guild) => !guild.ownedAvatarFrames.includes(key),
    apply: (guild) => void guild.ownedAvatarFrames.push(key),
  };
}

/**
 * The catalogue lists products even when the guild can't buy them now; the limits and flags beside
 * it let a client tell which.
 */
function storeState(service: Service, guild: GuildRow): GuildStoreState {
  // Throws if no product has this name, so each name below must be a key of PRODUCTS.
  const offer = (item: string): StoreOffer => ({ item, price: PRODUCTS.get(item)!.price });
  const { achievementLimit, voiceParticipantLimit, tagsEnabled, gifAvatarEnabled } = guild;
  return {
    guildCoinsBalance: guild.coinsBalance,
    achievementLimit,
    stickerLimit: stickerLimit(service, guild),
    voiceParticipantLimit,
    achievementsEnabled: achievementLimit > 0,
    tagsEnabled,
    gifAvatarEnabled,
    ownedAvatarFrames: guild.ownedAvatarFrames,
    activeAvatarFrame: guild.avatarFrame,
    catalog: {
      achievements: {
        unlock: offer("achievements.unlock"),
        plus5: offer("achievements.plus5"),
        plus10: offer("achievements.plus10"),
      },
      stickers: { plus5: offer("stickers.plus5"), plus10: offer("stickers.plus10") },
      voice: { plus5: offer("voice.plus5"), plus10: offer("voice.plus10") },
      tags: { unlock: offer("tags.unlock") },
      avatarGif: { unlock: offer("avatarGif.unlock") },
      avatarFrames: frameKeys.map((key) => ({
        key,
        name: FRAMES[key],
        ...offer(`frame.${key}`),
      })),
    },
  };
}
