/*
 * Lets the guild's owner buy items and switch the avatar frame, and keeps a reading of the shop
 * beside the guild's record. Both actions run through one set of steps, so their progress and
 * outcome share a single state. Their replies go into the record through updateGuild, and the
 * offers are then loaded again. While follow is active, a changed purchase field in the record is
 * also copied into offers that have been read.
 */
import { formatCoins } from "../../core/amounts";
import {
  getGuildStore,
  purchaseGuildStoreItem,
  setGuildAvatarFrame,
} from "../../core/api/guildPurchases";
import { createReading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { sendOnce } from "../../core/api/sendOnce";
import type { Frame, Guild, GuildStoreState } from "../../core/records";
import { createFadingSteps } from "../fadingSteps";
import { capabilitiesOf } from "../guildCapabilities";
import type { GuildCapabilities } from "../guildCapabilities";
import type { SettingsDependencies } from "../settingsDependencies";

/** What the guild can buy with its Coins, and what it has bought. */
export function createServerShop(dependencies: SettingsDependencies) {
  const { guildId, guild, session, rights, clock, updateGuild } = dependencies;
  const steps = createFadingSteps(clock);
  const offers = createReading<GuildStoreState | null>({
    initial: null,
    // An empty reply becomes null, the same value as before the first read, so the code below has
    // one case of "no shop" to handle.
    read: async () => (await getGuildStore(guildId)) || null,
    failure: "Не удалось загрузить магазин сервера.",
  });
  const { run } = steps.getState();

  async function buy(item: string): Promise<void> {
    if (!rights.getState().isOwner) return;
    // Measured before sending, because isDone needs the earlier number to tell this purchase from
    // what was already held.
    const held = holdingOf(item, capabilitiesOf(guild.getState().guild, offers.getState().value));
    // Asks the service afresh and leaves the record out, since the state held here may not know of
    // the purchase yet. With 50 stickers held, a fresh limit of 55 means done and 50 means not
    // done.
    const isDone = async (): Promise<boolean> =>
      holdingOf(item, capabilitiesOf(null, await getGuildStore(guildId))) > held;
    const send = () => purchaseGuildStoreItem(guildId, item, held);
    await run(item, () => sendOnce({ send, isDone }, clock), {
      failure: "Не удалось купить улучшение.",
      // The reply can be missing when isDone has settled the purchase instead of an answer, so the
      // reload below is what brings in the new state then.
      take(reply) {
        if (reply?.guild) updateGuild(reply.guild);
        void offers.getState().load();
        void session.getState().refreshUser();
      },
      // A missing reply, or a spent that is zero or no number, gives the sentence without an
      // amount.
      done: (reply) =>
        reply && Number(reply.spent) > 0
          ? `Покупка выполнена. Списано ${formatCoins(reply.spent)}.`
          : "Покупка выполнена.",
    });
  }

  async function wearFrame(frame: Frame, isWorn: boolean): Promise<void> {
    if (!rights.getState().isOwner) return;
    // The key holds the frame but not the direction: taking a frame off waits for putting it on,
    // while another frame can run beside it.
    await run(`wear ${frame}`, () => setGuildAvatarFrame(guildId, isWorn ? frame : null), {
      failure: "Не удалось применить рамку.",
      silence: SERVICE_SILENT,
      take(changes) {
        updateGuild(changes);
        void offers.getState().load();
      },
      done: isWorn ? "Рамка активирована." : "Рамка отключена.",
    });
  }

  /**
   * The guild's record hears of every purchase and gift, and the shop, once read, only of its own: the
   * record's news go into the shop, until the result is called.
   */
  function follow(): () => void {
    return guild.subscribe((page, before) => {
      const known = purchasesIn(before.guild);
      // Fields the record doesn't have are skipped, so they can't wipe what the shop has read.
      // Values are compared by identity, so a new array of the same frames counts as news.
      const news = Object.entries(purchasesIn(page.guild)).filter(
        ([name, value]) => value !== undefined && value !== known[name as keyof typeof known],
      );
      if (news.length === 0) return;
      // A shop that is still null stays null; a few fields from the record would otherwise pass
      // for a whole reading.
      offers.setState(({ value }) => ({
        value: value && { ...value, ...Object.fromEntries(news) },
      }));
    });
  }

  return { offers, steps, buy, wearFrame, follow };
}

/** Grows when the guild buys the item. */
function holdingOf(item: string, held: GuildCapabilities): number {
  if (item.startsWith("achievements.")) return held.achievementLimit;
  if (item.startsWith("stickers.")) return held.stickerLimit;
  if (item.startsWith("voice.")) return held.voiceLimit;
  // Every other item falls into one sum. Two frames and tags without a GIF avatar make 2 + 1 + 0 =
  // 3, and one more frame makes 4.
  return held.ownedFrames.length + Number(held.hasTags) + Number(held.hasGifAvatar);
}

/**
 * The keys are the shop's names for the record's fields, such as guildCoinsBalance for
 * coinsBalance, so that follow can spread the entries over the shop's value.
 */
function purchasesIn(guild: Guild | null) {
  return {
    guildCoinsBalance: guild?.coinsBalance,
    achievementsEnabled: guild?.achievementsEnabled,
    achievementLimit: guild?.achievementLimit,
    stickerLimit: guild?.stickerLimit,
    voiceParticipantLimit: guild?.voiceParticipantLimit,
    tagsEnabled: guild?.tagsEnabled,
    gifAvatarEnabled: guild?.gifAvatarEnabled,
    ownedAvatarFrames: guild?.ownedAvatarFrames,
    activeAvatarFrame: guild?.avatarFrame,
  };
}
