/*
 * Exercises the directory's stores without drawing anything: lists and their events, banners,
 * invitations, entering and founding, and also the sorting of the top and the shortening of
 * descriptions. A fake service answers by request line and records what it was asked, while a fake
 * gateway and clock let a test send events and pass time. Tests replace answers midway to change
 * what the next request meets.
 */
import { beforeEach, expect, test } from "vitest";
import { aClock, settled } from "../core/aClock.testing";
import { fakeService, refused } from "../core/api/fakeService.testing";
import type { FakeService } from "../core/api/fakeService.testing";
import { emptyRequestCaches } from "../core/api/requestCaches";
import { aGateway } from "../core/gateway/aGateway.testing";
import type { Guild } from "../core/records";
import { createDirectory } from "./directoryStore";
import { createFounding } from "./founding/guildFounding";
import { shortDescription } from "./shortDescription";
import { shownTopGuilds } from "./topGuilds";

const MY = "GET /guilds";
const INVITES = "GET /invites/pending";
/**
 * What a fresh directory asks for its top list: the category games, by members, largest first.
 */
const GAMES = "GET /guilds/top?limit=100&sort=desc&metric=members&category=games";
const aGuild = (id: number, name: string, memberCount?: number): Guild => ({
  id,
  name,
  memberCount,
  coinsBalance: id,
});

let service: FakeService;

beforeEach(() => {
  // Session storage and cached answers outlive a single test, and what one leaves behind could
  // change what the next one reads.
  sessionStorage.clear();
  emptyRequestCaches();
  service = fakeService({ [MY]: [], [GAMES]: [aGuild(1, "Сад")], [INVITES]: [] });
});

/**
 * Opens a directory as the page does, `start` and then `openTab`. The record of requests is
 * emptied once the first loads have settled, so a test sees only what it causes itself.
 */
async function openDirectory(tab: "my" | "top" | "invites" = "my") {
  const world = aGateway();
  const time = aClock();
  const directory = createDirectory({ gateway: world.gateway, clock: time.clock });
  const { start, openTab, lists } = directory.getState();
  const end = start();
  openTab(tab);
  await settled();
  service.asked.length = 0;
  return { ...time, ...world, directory, value: directory.getState, lists, openTab, end };
}

test("a burst of events reads what is shown, once in two seconds and once after it", async () => {
  const { receive, passSettling, openTab, end } = await openDirectory();
  // Takes the requests out as it reads them, so each call gives those since the last one. Sorting
  // makes the order of simultaneous requests irrelevant.
  const read = (): string[] => service.asked.splice(0).toSorted();
  for (let event = 0; event < 30; event += 1) {
    receive("guilds.sync", { reason: "voice" });
    await passSettling(100);
  }
  await passSettling(5000);
  // The events come from 0 to 2900 ms: one reading at once, one at 2000 ms and one for those after
  // it make three of each list. The top list is missing because its tab is not open.
  expect(read()).toEqual([MY, MY, MY, INVITES, INVITES, INVITES]);
  openTab("top");
  await settled();
  receive("guilds.sync");
  await settled();
  // The top list is read twice: once for opening its tab, once for the event.
  expect(read()).toEqual([MY, GAMES, GAMES, INVITES]);
  end();
  receive("guilds.sync");
  await passSettling(5000);
  expect(read()).toEqual([]);
});

test("who comes into an own server or leaves it is counted, and nothing else is read for it", async () => {
  const { receive, passSettling } = await openDirectory();
  receive("guild.sync", { guildId: 1, reason: "channel-created" });
  await settled();
  expect(service.asked).toEqual([]);
  receive("guild.sync", { guildId: 1, reason: "member-added", userId: 9 });
  await settled();
  expect(service.asked).toContain(MY);
  service.asked.length = 0;
  receive("guild.sync", { guildId: 1 });
  // The reading just before holds the next one back, so time has to pass until the period is over.
  await passSettling(5000);
  expect(service.asked, "perhaps it was that").toContain(MY);
});

test("a banner that the lists leave out is asked for once, again only without an answer", async () => {
  const { value } = await openDirectory();
  const { lookFor } = value().banners.getState();
  service.answers["GET /guilds/1"] = () => Promise.reject(new Error("cut"));
  await lookFor(1);
  service.answers["GET /guilds/1"] = { ...aGuild(1, "Сад"), banner: "/uploads/sad.webp" };
  service.answers["GET /guilds/2"] = refused(404);
  for (const id of [1, 2, 1, 2]) await lookFor(id);
  // The first request for 1 was cut off, so 1 is asked for again and is then known. The 404 for 2
  // counts as an answer, so its second turn sends nothing.
  expect(service.asked).toEqual(["GET /guilds/1", "GET /guilds/1", "GET /guilds/2"]);
  expect([...value().banners.getState().known]).toEqual([[1, "/uploads/sad.webp"]]);
});

test("another category never shows the guilds of the last one, also when that answers late", async () => {
  const { lists } = await openDirectory("top");
  const { choice, list } = lists.top;
  let answer = (_guilds: unknown): void => {};
  // This request stays open until the test calls `answer`.
  service.answers[GAMES.replace("games", "music")] = () =>
    new Promise((resolve) => (answer = resolve));
  choice.getState().choose({ category: "music" });
  // Checked before anything settles: the old guilds have to go together with the choice, not when
  // the new answer comes.
  expect(list.getState()).toMatchObject({ value: [], loading: true });
  await settled();
  service.answers["GET /guilds/top?limit=100&sort=desc&metric=members"] = [aGuild(2, "Клуб")];
  choice.getState().choose({ mode: "top100" });
  await settled();
  // The music guilds arrive when the top 100 is already shown, and must not replace it.
  answer([aGuild(3, "Оркестр")]);
  await settled();
  expect(list.getState().value.map(({ name }) => name)).toEqual(["Клуб"]);
});

test("an answered invitation goes, a refused answer is told until the next one", async () => {
  // One record carries `id`, the other `inviteId`; both are answered by that number below.
  service.answers[INVITES] = [
    { id: 5, guild: { name: "Сад" } },
    { inviteId: 6, guild: { name: "Клуб" } },
  ];
  const { lists } = await openDirectory("invites");
  const { list, answers } = lists.invitations;
  service.answers["POST /invites/5/accept"] = refused(403, "Вы заблокированы на этом сервере.");
  const first = answers.getState().accept(5);
  // Invitation 5 is already being answered, so this call sends nothing: two requests in all, with
  // the one for 6.
  void answers.getState().accept(5);
  const second = answers.getState().decline(6);
  expect([...answers.getState().answering]).toEqual([5, 6]);
  expect(await Promise.all([first, second])).toEqual([false, true]);
  expect(service.asked).toHaveLength(2);
  expect(list.getState().value.map(({ id }) => id)).toEqual([5]);

  // A refusal without a text of its own falls back to the general sentence.
  service.answers["POST /invites/5/accept"] = refused(400, "");
  await answers.getState().accept(5);
  expect(answers.getState().error).toBe("Не удалось принять приглашение.");
  service.answers["POST /invites/5/accept"] = undefined;
  await answers.getState().accept(5);
  expect(answers.getState().error).toBeNull();
});

test("a guild is entered once, and opened only while nothing else is", async () => {
  const { value, directory, end } = await openDirectory("top");
  service.answers["POST /guilds/1/join"] = refused(404);
  expect(await value().join(1)).toBe(false);
  expect(value()).toMatchObject({ joinError: "Недостаточно прав.", joiningId: null });
  service.answers["POST /guilds/1/join"] = undefined;
  // The second call finds `joiningId` set by the first and gives false without a request.
  expect(await Promise.all([value().join(1), value().join(1)])).toEqual([true, false]);
  expect(value().joinError).toBeNull();
  const whileFounding = value().join(1);
  directory.setState({ isFounding: true });
  // The window was opened while the request ran, so the guild must not be opened over it.
  expect(await whileFounding).toBe(false);
  directory.setState({ isFounding: false });
  const late = value().join(1);
  end();
  expect(await late).toBe(false);
});

test.each([
  ["members", "desc", "", [3, 1, 4, 2]],
  ["members", "asc", "", [2, 1, 4, 3]],
  ["coins", "desc", "  САД ", [4, 1]],
] as const)("the top by %s, %s, with the search «%s»", (metric, sort, search, ids) => {
  // Guild 2 has no member count and ranks below all others; 1 and 4 tie at 5 and keep their given
  // order in both directions. Coins equal the id, so 4 precedes 1, and the search ignores case and
  // outer blanks.
  const guilds = [
    aGuild(1, "Сад", 5),
    aGuild(2, "Клуб"),
    aGuild(3, "Бар", 9),
    aGuild(4, "сады", 5),
  ];
  expect(shownTopGuilds(guilds, { metric, sort, search }).map(({ id }) => id)).toEqual(ids);
});

// The limit is 120 characters with the dots: 121 letters become 117 and three dots.
test.each([
  ["а".repeat(120), "а".repeat(120)],
  ["а".repeat(121), `${"а".repeat(117)}...`],
  ["  ", "Описание пока не добавлено."],
])("a description", (text, shown) => expect(shortDescription(text)).toBe(shown));

test("a refused guild stays as it was typed; pictures go with a community alone", async () => {
  // A new store for the same user plays the part of a page reload.
  const open = () => createFounding(7).getState;
  const value = open();
  value().goTo("pro");
  value().setName(`  ${"Сад".repeat(20)}`);
  value().setDescription("  ");
  await value().setPicture("avatar", new File(["a"], "a.png", { type: "image/png" }));
  service.answers["POST /guilds"] = refused(409, "Такой сервер уже есть.");
  await value().found();
  expect(value()).toMatchObject({ step: "pro", error: "Такой сервер уже есть.", busy: false });
  // Of the 62 characters typed, 32 are kept: two blanks and 30 letters. The blanks stay in the
  // field and are taken off only for sending.
  const name = "Сад".repeat(10);
  expect(open()().name, "after a reload of the page").toBe(`  ${name}`);

  service.answers["POST /guilds"] = aGuild(3, name);
  await value().found();
  const image = "data:image/png;base64,YQ==";
  // The avatar goes as a data URL under `image`, and a description of blanks is left out.
  expect(service.bodies.at(-1)).toEqual({ name, isPro: true, image });
  expect(value()).toMatchObject({ step: "pro-success", founded: { id: 3 }, name: "", avatar: "" });

  value().open();
  value().goTo("standard");
  value().setName("Тихий сад");
  value().setDescription(" Тихо ");
  service.asked.length = 0;
  await Promise.all([value().found(), value().found()]);
  expect(service.asked.filter((line) => line === "POST /guilds")).toHaveLength(1);
  // A standard server is sent with neither `isPro` nor a picture.
  expect(service.bodies.at(-1)).toEqual({ name: "Тихий сад", description: "Тихо" });
  expect(open()()).toMatchObject({ name: "", description: "" });
});
