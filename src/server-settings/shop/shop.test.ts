/*
 * Tests the shop from the product list up to purchases against a fake service. The first two tests
 * call the pure functions directly with a hand-made record or shop. The others build the server
 * settings with prepared answers, act through the shop, and look at its steps, the guild's record
 * and the requests sent. Where time matters, pass moves it on, so a purchase under way is not
 * awaited before that.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import type { GuildStoreState } from "../../core/records";
import { aLateAnswer, someServerSettings } from "../aServerSettings.testing";
import { capabilitiesOf } from "../guildCapabilities";
import { productPictureOf } from "./productPictures";
import { storeProducts } from "./products";

/**
 * These strings are both the keys of the fake's answers and what sent and asked are searched by,
 * so they must match the requests exactly.
 */
const SHOP = "GET /guilds/5/store";
const BUY = "POST /guilds/5/store/purchase";

/**
 * The cast lets a test give just the fields it is about; the rest of the state is absent, not
 * filled in.
 */
const aShop = (changes: object = {}): GuildStoreState =>
  ({ guildCoinsBalance: 300, stickerLimit: 50, voiceParticipantLimit: 10, ...changes }) as never;

test("before the shop answers, the guild's record and the known prices stand in for it", () => {
  // Tags are switched on here by storeTagsEnabled, and the coins come from the record's
  // coinsBalance.
  const held = capabilitiesOf({ id: 5, name: "", storeTagsEnabled: true, coinsBalance: 7 }, null);
  const products = storeProducts(null, held);
  expect(products.map(({ price }) => price)).toEqual([50, 50, 100, 50, 100, 50, 100, 100, 100]);
  expect(products.filter(({ isHeld }) => isHeld).map(({ item }) => item)).toEqual(["tags.unlock"]);
  expect(held).toMatchObject({ coins: 7, stickerLimit: 50, voiceLimit: 10 });
});

test("the service's catalogue may name and price the products otherwise", () => {
  const catalog = {
    tags: { unlock: { item: "voice.plus5.night", price: 0 } },
    voice: { plus5: { item: "", price: null } },
  };
  // A voice limit of 20 is what makes voice.plus5 count as held further down.
  const held = capabilitiesOf(null, aShop({ voiceParticipantLimit: 20 }));
  const products = storeProducts(aShop({ catalog }), held);
  // Picked by position, so a change in the order of the products breaks this test even if their
  // contents are right.
  const [tags, voice] = [products[7]!, products[5]!];
  // The category follows the item's name, not its place in the catalogue: an entry under tags
  // named voice.* lands in voice. A price of 0 is kept as a real price.
  expect(tags).toMatchObject({ item: "voice.plus5.night", price: 0, category: "voice" });
  // An empty item and a null price, unlike 0, fall back to the known name and price.
  expect(voice).toMatchObject({ item: "voice.plus5", price: 50, isHeld: true });
  // From 15, five more places make 20 and are still offered, while ten more would make 25 and are
  // too much.
  const nearlyFull = capabilitiesOf(null, aShop({ voiceParticipantLimit: 15 }));
  const offered = storeProducts(null, nearlyFull).filter(({ isTooMuch }) => isTooMuch);
  expect(offered.map(({ item }) => item)).toEqual(["voice.plus10"]);
  expect(productPictureOf(tags.item)).toBe(productPictureOf("voice.plus5"));
  // An item with no picture of its own shares the one of tags.unlock.
  expect(productPictureOf("banner")).toBe(productPictureOf("tags.unlock"));
});

test("each product is bought once at a time, and told as bought though the shop can't be read", async () => {
  const late = aLateAnswer<unknown>();
  const { shop, guild, pass, sent } = await someServerSettings({
    answers: { [SHOP]: aShop(), [BUY]: late.answer },
  });
  await shop.offers.getState().load();
  // Not awaited, because the answer is held back; the second press has to come while the first is
  // still running.
  void shop.buy("stickers.plus5");
  void shop.buy("stickers.plus5");
  void shop.buy("voice.plus5");
  await pass(0);
  // The repeated press has sent nothing, while the other item has a key of its own and goes out
  // alongside.
  expect(sent(BUY)).toEqual([{ item: "stickers.plus5" }, { item: "voice.plus5" }]);

  // This settles the first purchase alone: 300 coins less 50 leave 250, and voice.plus5 is still
  // waiting.
  await late.give({ guild: { coinsBalance: 250, stickerLimit: 55 }, spent: 50 });
  expect([...shop.steps.getState().running]).toEqual(["voice.plus5"]);
  expect(shop.steps.getState().notice).toMatch(/^Покупка выполнена\. Списано 50 Coins\.$/);
  await pass(2600);
  expect(shop.steps.getState().notice).toBeNull();
  // The reply carried no name, so the record must merge it in and not be replaced by it.
  expect(guild.getState().guild).toMatchObject({ name: "Полуночники", coinsBalance: 250 });
});

test("what the guild's record hears of later reaches the shop that was read", async () => {
  const { shop, guild } = await someServerSettings({ answers: { [SHOP]: aShop() } });
  await shop.offers.getState().load();
  guild.getState().updateGuild({ coinsBalance: 900 });
  // A name is none of the shop's fields, so this update must leave the shop's value as it was.
  guild.getState().updateGuild({ name: "Ночь" });
  expect(shop.offers.getState().value).toMatchObject({ guildCoinsBalance: 900, stickerLimit: 50 });
});

// The limit was 50 before the purchase. Reading 55 afterwards proves it went through despite the
// lost answer; reading 50 again ends in the failure text.
test.each([
  [55, "Покупка выполнена.", null],
  [50, null, "Не удалось купить улучшение."],
])("a purchase without an answer: %d stickers afterwards", async (stickerLimit, notice, error) => {
  const answers = { [SHOP]: aShop(), [BUY]: () => Promise.reject(new Error("Network Error")) };
  const { shop, service, pass } = await someServerSettings({ answers });
  await shop.offers.getState().load();
  // Changed after the first load, so the shop holds the old limit and the check after the lost
  // answer reads the new one.
  service.answers[SHOP] = aShop({ stickerLimit });
  const answered = shop.buy("stickers.plus5");
  await pass(0);
  // The unproven purchase needs more time before it is given up, and awaiting it without moving
  // the clock would hang.
  await pass(notice ? 0 : 3000);
  await answered;
  expect(shop.steps.getState()).toMatchObject({ notice, error });
});

test("a refused frame stays off; a member can't buy at all", async () => {
  // The refusal comes without words, so the step's own failure text is expected.
  const answers = { "POST /guilds/5/store/frame": refused(403, "") };
  const { shop, guild, service } = await someServerSettings({ answers });
  await shop.wearFrame("neonPulse", true);
  expect(shop.steps.getState().error).toBe("Не удалось применить рамку.");
  // With another owner in the record, buy returns before any request is made.
  guild.getState().updateGuild({ owner: { id: 8 } });
  await shop.buy("stickers.plus5");
  expect(service.asked).not.toContain(BUY);
});
