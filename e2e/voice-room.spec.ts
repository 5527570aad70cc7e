/*
 * Tests of joining, leaving and changing voice rooms with real media, watched from two sides: what
 * a page reports of itself, and where the service has the person. Rooms are made through the
 * service's interface, then pages join them and are polled until both sides agree. Two tests
 * repeat the risky step many times, since a race between overlapping joins or openings shows
 * itself only now and then.
 */
import { aGuild, type Client } from "../service/aService.testing";
import { voiceOf } from "../service/voice/voice";
import { aChance } from "../src/core/chance.testing";
import type { Channel, Id } from "../src/core/records";
import { expect, test } from "./service";
import { heard, now, openRoomPage, pick, voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

async function voiceChannels(owner: Client, guildId: Id, count: number): Promise<Id[]> {
  const channels: Channel[] = [];
  for (let number = 1; number <= count; number += 1) {
    const created = { name: `Комната ${number}`, type: "voice" };
    // Waiting for each creation keeps the returned ids in the order of the room numbers.
    channels.push(await owner.post<Channel>(`/channels/${guildId}/create`, created));
  }
  return channels.map(({ id }) => id);
}

/** Where the service has the person. */
async function placesOf(person: Client, guildId: Id): Promise<Id[]> {
  const rooms = await person.get<{ channelId: Id; users: { userId: Id }[] }[]>(
    `/voice/guild/${guildId}/users`,
  );
  // The result is a list on purpose: a person left behind in a second room makes it longer than
  // the one place a test expects.
  return rooms
    .filter(({ users }) => users.some(({ userId }) => userId === person.id))
    .map(({ channelId }) => channelId);
}

test("two people hear each other, and who closes the page is gone at once", async ({
  service,
  browser,
}) => {
  const [lev, maya] = await service.people("Лев", "Майя");
  const guild = await aGuild(lev, maya);
  const [channelId] = await voiceChannels(lev, guild.id, 1);
  const [near, far] = [
    await openRoomPage(browser, service, lev),
    await openRoomPage(browser, service, maya),
  ];
  await pick(near, channelId!);
  await pick(far, channelId!);
  for (const [page, other] of [
    [near, maya],
    [far, lev],
  ] as const) {
    await expect.poll(() => now(page)).toMatchObject({ connected: true, heard: [other.id] });
    // Being listed as heard isn't enough; over ten audio packets must have arrived as well.
    await expect.poll(() => page.evaluate(() => window.me.packets("audio"))).toBeGreaterThan(10);
  }
  await far.close();
  // The short limit is the point of the check: the service has two seconds to notice the closed
  // page.
  await expect.poll(() => placesOf(maya, guild.id), { timeout: 2000 }).toEqual([]);
  await expect.poll(() => now(near)).toMatchObject({ connected: true, heard: [] });
});

test("all voices arrive as loud as they were spoken, after joining and whenever a microphone is opened", async ({
  service,
  browser,
}) => {
  const people = await service.people("Лев", "Майя", "Нина");
  const guild = await aGuild(...people);
  const [channelId] = await voiceChannels(people[0], guild.id, 1);
  // Promise.all keeps the order, so a page and its person share one index, on which expectVoices
  // relies.
  const pages = await Promise.all(people.map((one) => openRoomPage(browser, service, one)));
  const { guildRooms } = voiceOf(service.service);

  async function expectVoices(): Promise<void> {
    for (const [index, page] of pages.entries()) {
      const others = people.filter((_, place) => place !== index);
      const voices = Object.fromEntries(others.map(({ id }) => [id, "as spoken"]));
      // The comparison is exact: a missing voice, an extra one or one that arrives changed keeps
      // the poll going until it fails.
      await expect.poll(() => heard(page), { intervals: [50] }).toEqual(voices);
    }
  }
  // This asks the server, not the pages, so it turns true only when the muting of each person in
  // the room has arrived there.
  const areShut = () => guildRooms.rooms.get(channelId!)!.states.every(({ muted }) => muted);

  for (const page of pages) await pick(page, channelId!);
  await expectVoices();
  for (const page of pages) await page.evaluate(() => window.me.pushToTalk());
  // What goes wrong at an opening does so at one in six.
  for (const newcomer of [...pages, ...pages]) {
    // Six rounds, in which each page leaves and joins twice, with two openings in each: twelve
    // times three microphones are opened, 36 in all.
    await newcomer.evaluate(() => window.me.leave());
    await pick(newcomer, channelId!);
    await expect.poll(async () => (await now(newcomer)).heard?.length).toBe(2);
    for (let opening = 0; opening < 2; opening += 1) {
      // If a microphone were still open from the round before, pressing the key would not be a new
      // opening.
      await expect.poll(areShut, { intervals: [50] }).toBe(true);
      for (const page of pages) await page.keyboard.down("v");
      await expectVoices();
      for (const page of pages) await page.keyboard.up("v");
    }
  }
});

test("fifty quick changes end in one room, with one microphone open", async ({
  service,
  browser,
}) => {
  // A hundred joins with real media take a busy machine a while.
  test.slow();
  const [lev, ...others] = await service.people("Лев", "Майя", "Нина", "Яна");
  const guild = await aGuild(lev, ...others);
  const channels = await voiceChannels(lev, guild.id, others.length);
  const { nodes } = voiceOf(service.service);
  // The servers are opened first, because their ids are read from the list right below.
  await nodes.open();
  // Each room runs where its first member wants it: the changes go from server to server.
  for (const [index, other] of others.entries()) {
    // The index wraps around: with two servers, the three rooms would prefer the first, the second
    // and the first again.
    const preferredNodeIds = [nodes.all[index % nodes.all.length]!.id];
    const request = { channelId: channels[index], preferredNodeIds };
    const { redirect } = await (
      await other.connect()
    ).ask<{ redirect?: { wsUrl: string } }>("voice.join", request);
    // The answer may point to another server. The join is then repeated there with the same
    // request, over a second connection.
    if (redirect) await (await other.connect(undefined, redirect.wsUrl)).ask("voice.join", request);
  }

  const page = await openRoomPage(browser, service, lev);
  const chance = aChance(1);
  // The first round has no pauses at all, since chance(1) leaves nothing but 0; the second waits
  // up to 60 ms after each change.
  for (const [round, pauseMs] of [0, 60].entries()) {
    await page.evaluate(
      async (changes) => {
        for (const [id, pause] of changes) {
          // The pick isn't awaited, so a new change can overtake a join that is still under way.
          window.me.pick(id);
          await new Promise((resolve) => setTimeout(resolve, pause));
        }
      },
      Array.from({ length: 50 }, (): [Id, number] => [
        channels[chance(channels.length)]!,
        chance(pauseMs + 1),
      ]),
    );
    // The last change goes to a known room, a different one in each round, so the outcome doesn't
    // depend on the random ones before it.
    const channelId = channels[round]!;
    await pick(page, channelId);
    await expect.poll(() => now(page)).toMatchObject({ connected: true, channelId, error: null });
    await expect.poll(() => placesOf(lev, guild.id)).toEqual([channelId]);
    // A join that was overtaken must have given its microphone back; otherwise more than one would
    // be open here.
    await expect.poll(async () => (await now(page)).microphones).toBe(1);
  }
  await page.evaluate(() => window.me.leave());
  await expect.poll(() => placesOf(lev, guild.id)).toEqual([]);
  expect(await now(page)).toMatchObject({ connected: false, microphones: 0 });
});
