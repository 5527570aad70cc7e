/*
 * Tests what a guild and its owner spend Coins on, together with tags and achievements. The tests
 * go through the endpoints as a client would, and reach into the guild's row where a state would
 * be slow or impossible to bring about by requests. Expected balances follow from the prices in
 * the store.
 */
import { expect, test } from "vitest";
import type { Guild, GuildAchievement, GuildStoreState } from "../../src/core/records";
import { aGuild } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { guilds } from "./rows";

const running = sharedTestService();

test("a guild buys improvements with the Coins that members gave", async () => {
  const anna = await running.person("Анна", { coinsBalance: 200 });
  const { id } = await anna.post<Guild>("/guilds", { name: "Сад" });
  const buy = (item: string) => anna.post(`/guilds/${id}/store/purchase`, { item });
  // The guild pays from its own balance, which is still 0; the 200 Coins of its owner don't count.
  await expect(buy("tags.unlock")).rejects.toMatchObject({ message: "Недостаточно Coins." });
  await expect(anna.post(`/guilds/${id}/store/donate`, { amount: 201 })).rejects.toMatchObject({
    status: 409,
  });
  await anna.post(`/guilds/${id}/store/donate`, { amount: 200 });
  // The guild could pay the 50, but more achievements are offered only once they are unlocked.
  await expect(buy("achievements.plus5")).rejects.toMatchObject({ status: 409 });
  expect(await buy("achievements.unlock")).toMatchObject({
    spent: 50,
    guild: { achievementLimit: 5, coinsBalance: 150 },
  });
  // Takes 100 of the remaining 150, which leaves the 50 expected below. Buying a frame doesn't put
  // it on; the next request does.
  await buy("frame.emberGlow");
  await anna.post(`/guilds/${id}/store/frame`, { frameKey: "emberGlow" });
  await expect(
    anna.post(`/guilds/${id}/store/frame`, { frameKey: "neonPulse" }),
  ).rejects.toMatchObject({ status: 403 });
  expect(await anna.get<GuildStoreState>(`/guilds/${id}/store`)).toMatchObject({
    guildCoinsBalance: 50,
    achievementsEnabled: true,
    ownedAvatarFrames: ["emberGlow"],
    activeAvatarFrame: "emberGlow",
  });
});

test("who wears the tag of a guild wears it as it is now, and keeps it when the guild is gone", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  const guild = await aGuild(anna, boris, vera);
  // Set on the row, which spares the test the purchase.
  guilds(running.service).get(guild.id)!.tagsEnabled = true;
  const change = (fields: object) => anna.patch(`/guilds/${guild.id}`, fields);
  const worn = () => anna.get(`/users/${boris.id}`);
  await change({ tag: "сад", tagColor: "#112233" });
  await boris.patch("/users/me", { preferredTag: "САД" });
  expect(await worn()).toMatchObject({ preferredTag: "САД", preferredTagColor: "#112233" });
  // Takes away the changes gathered so far, so that the next call shows just those of the
  // renaming.
  running.service.world.takeChanges();
  await change({ name: "Огород" });
  // The name of the guild isn't part of the tag, so the wearer's record needs no writing.
  expect(running.service.world.takeChanges()).not.toContain("Борис");
  await change({ tagColor: "#445566" });
  expect(await worn()).toMatchObject({ preferredTag: "САД", preferredTagColor: "#445566" });
  await change({ tag: "парк" });
  expect(await worn()).toMatchObject({ preferredTag: "ПАРК", preferredTagColor: "#445566" });
  // Being a member isn't enough; Vera never chose the tag.
  expect(await anna.get(`/users/${vera.id}`)).toMatchObject({ preferredTag: null });
  await anna.delete(`/guilds/${guild.id}`);
  // The last tag and colour stay with the wearer after the guild is deleted.
  expect(await worn()).toMatchObject({ preferredTag: "ПАРК", preferredTagColor: "#445566" });
});

test("nobody pays for voices that the server doesn't get", async () => {
  const anna = await running.person("Анна", { coinsBalance: 1000 });
  const { id } = await anna.post<Guild>("/guilds", { name: "Сад" });
  await anna.post(`/guilds/${id}/store/donate`, { amount: 1000 });
  const buy = (item: string) => anna.post(`/guilds/${id}/store/purchase`, { item });
  await buy("voice.plus5");
  // The limit starts at 10 and is now 15. Ten more would make 25, above the most of 20, so the
  // purchase is refused whole; five more just fit.
  await expect(buy("voice.plus10")).rejects.toMatchObject({ status: 409 });
  expect(await buy("voice.plus5")).toMatchObject({ guild: { voiceParticipantLimit: 20 } });
  // Two purchases at 50 were paid, and the refused one cost nothing.
  expect(await anna.get(`/guilds/${id}/store`)).toMatchObject({ guildCoinsBalance: 900 });
});

test("PRO costs the owner less again, and is free with the own PRO", async () => {
  // Just enough for one first month at 5000 and one renewal at 4500, so the third attempt fails.
  const anna = await running.person("Анна", { coinsBalance: 9500 });
  const { id } = await anna.post<Guild>("/guilds", { name: "Сад" });
  const extend = () => anna.post<Guild>(`/guilds/${id}/pro`);
  expect(await extend()).toMatchObject({
    isPro: true,
    proRemainingDays: 30,
    proActionMode: "coins",
    proActionCost: 5000,
  });
  expect(await extend()).toMatchObject({ proRemainingDays: 60, proActionCost: 4500 });
  await expect(extend()).rejects.toMatchObject({ message: "Недостаточно Coins." });

  // Puts the end into the past while the history stays, as when PRO has run out.
  guilds(running.service).get(id)!.pro = { until: new Date(0).toISOString() };
  const reminder = { expiredGuilds: [{ name: "Сад" }], renewalCostCoins: 4500 };
  expect(await anna.get("/guilds/pro-expiry/reminder")).toEqual({
    showReminder: true,
    ...reminder,
  });
  // Asked again within the day, the guild is still listed, but the reminder isn't to be shown.
  expect(await anna.get("/guilds/pro-expiry/reminder")).toEqual({
    showReminder: false,
    ...reminder,
  });

  // About eleven and a half days ahead, so an end copied from the account can't be mistaken for a
  // bought month of 30.
  const until = new Date(Date.now() + 1e9).toISOString();
  const boris = await running.person("Борис", {
    subscriptionPro: true,
    subscriptionProUntil: until,
  });
  const free = await boris.post<Guild>("/guilds", { name: "Лес" });
  expect(await boris.post(`/guilds/${free.id}/pro`)).toMatchObject({
    proExpiresAt: until,
    proActionMode: "account",
    proActionCost: 0,
  });
});

test("achievements are awarded to members within the guild's limit", async () => {
  const anna = await running.person("Анна");
  const boris = await running.person("Борис");
  const { id } = await anna.post<Guild>("/guilds", { name: "Сад" });
  const path = `/guilds/${id}/achievements`;
  // A new guild has a limit of 0, which means achievements are locked.
  await expect(anna.post(path, { title: "Садовник" })).rejects.toMatchObject({ status: 409 });
  guilds(running.service).get(id)!.achievementLimit = 1;
  const made = await anna.post<GuildAchievement>(path, { title: "Садовник", icon: "🌱" });
  await expect(anna.post(path, { title: "Второе" })).rejects.toMatchObject({ status: 409 });

  const give = (userId: number) => anna.post(`${path}/${made.id}/award`, { userId });
  // Boris never joined the guild, so he can't be given anything in it.
  await expect(give(boris.id)).rejects.toMatchObject({ status: 404 });
  // Connected before the award, so that the event has somebody to reach.
  const live = await anna.connect();
  await give(anna.id);
  expect(await live.next("user.achievement.awarded")).toMatchObject({
    scope: "guild",
    achievement: { title: "Садовник", icon: "🌱" },
    guild: { id, name: "Сад" },
  });
  expect(await anna.get(`${path}/user/${anna.id}`)).toMatchObject([{ achievement: made }]);
  await anna.delete(`${path}/${made.id}`);
  // Deleting the achievement takes it from those who had it.
  expect(await anna.get(`${path}/user/${anna.id}`)).toEqual([]);
});
