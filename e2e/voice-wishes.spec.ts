/*
 * Tests that a person's own latest wish decides whether he is heard, across moderation, a second
 * device, a slow line and a long absence. In each of them Lev's page only listens, and Maya's
 * pages do the joining and pressing. aTalk prepares the listener and returns two checks that
 * compare his received sound over time, so the verdict rests on what arrives and not only on what
 * Maya's page claims. Sound is checked before the disturbance or after it, to show that a silence
 * isn't just a broken line.
 */
import type { Browser, Page } from "@playwright/test";
import { aGuild, memberIdOf, type Client, type TestService } from "../service/aService.testing";
import { voiceOf } from "../service/voice/voice";
import type { Channel, Id } from "../src/core/records";
import { expect, test } from "./service";
import { now, openRoomPage, pick, voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

/** The made-up microphones beep every second. */
const LISTEN_MS = 2500;
/** What was said before is still on its way, or waits to be played. */
const ON_ITS_WAY_MS = 500;

/** Lev listens to Maya in a voice room of his guild. */
async function aTalk(browser: Browser, service: TestService) {
  const [lev, maya] = await service.people("Лев", "Майя");
  const guild = await aGuild(lev, maya);
  const channels = await lev.get<Channel[]>(`/channels/${guild.id}`);
  const channelId = channels.find(({ type }) => type === "voice")!.id;
  const open = (person: Client) => openRoomPage(browser, service, person);
  const near = await open(lev);
  await enter(near, channelId);
  // Lev's own microphone is switched off, as he is here to listen.
  await near.evaluate(() => window.me.toggleMic());
  const sound = async () => (await near.evaluate(() => window.me.received())).sound;

  return {
    lev,
    maya,
    guild,
    channelId,
    open,
    expectSound: async () => {
      const before = await sound();
      // The received sound is a running total: it is compared with its value at the start of the
      // check, since what was heard earlier stays in it.
      await expect.poll(sound).toBeGreaterThan(before + 0.001);
    },
    expectSilence: async () => {
      await near.waitForTimeout(ON_ITS_WAY_MS);
      // The starting value is read only after the rest of the earlier sound has had time to
      // arrive. The 2500 ms that follow are long enough for two beeps, so an open microphone could
      // not go unnoticed.
      const before = await sound();
      await near.waitForTimeout(LISTEN_MS);
      expect((await sound()) - before).toBeLessThan(0.001);
    },
  };
}

async function enter(page: Page, channelId: Id): Promise<void> {
  await pick(page, channelId);
  // Waiting for the channel id as well keeps an earlier connection to another room from passing as
  // this one.
  await expect.poll(() => now(page)).toMatchObject({ connected: true, channelId });
}

const toggleMic = (page: Page) => page.evaluate(() => window.me.toggleMic());

test("whom a moderator has muted is heard again after his own press, and after nothing else", async ({
  service,
  browser,
}) => {
  const { lev, maya, guild, channelId, open, expectSound, expectSilence } = await aTalk(
    browser,
    service,
  );
  const page = await open(maya);
  await enter(page, channelId);
  await expectSound();
  const member = `/guilds/${guild.id}/members/${await memberIdOf(lev, guild, maya)}`;
  await lev.post(`${member}/mute`, { durationMinutes: 10 });
  await expect.poll(() => now(page)).toMatchObject({ muted: true });
  await lev.post(`${member}/unmute`, {});
  // The moderator's permission to speak doesn't open the microphone by itself.
  await expectSilence();
  const { guildRooms: rooms, nodes } = voiceOf(service.service);
  const room = rooms.rooms.get(channelId)!;
  const other = nodes.all.find((node) => node !== room.node)!;
  rooms.migrate(room, other, "manual_admin");
  // The room has moved, but Maya's session follows on its own; checking for silence earlier might
  // still test the old server.
  await expect.poll(() => room.sessionOf(maya.id)?.node.id).toBe(other.id);
  await expect.poll(() => now(page)).toMatchObject({ connected: true, error: null });
  // Joining on the new server publishes the microphone anew, and that must not undo the muting
  // either.
  await expectSilence();
  await toggleMic(page);
  await expectSound();
});

test("the device chosen last keeps the talk when the line of the other one is back", async ({
  service,
  browser,
}) => {
  const { maya, channelId, open, expectSound, expectSilence } = await aTalk(browser, service);
  const [laptop, phone] = [await open(maya), await open(maya)];
  await enter(laptop, channelId);
  await expectSound();
  await laptop.context().setOffline(true);
  await expect.poll(() => now(laptop)).toMatchObject({ connected: false });
  await enter(phone, channelId);
  // With the phone muted, any sound that Lev gets must come from the laptop, so the silence below
  // shows that the laptop didn't take the talk back.
  await toggleMic(phone);
  await laptop.context().setOffline(false);
  const error = "Вы подключились с другого устройства.";
  await expect.poll(() => now(laptop)).toMatchObject({ connected: false, error });
  await expectSilence();
  expect(await now(phone)).toMatchObject({ connected: true, muted: true });
  // Choosing the laptop again by hand is a new wish, and now it wins.
  await enter(laptop, channelId);
  await expectSound();
});

test("who mutes himself on a slow line while his microphone is being published is not heard", async ({
  service,
  browser,
}) => {
  const { maya, channelId, open, expectSound, expectSilence } = await aTalk(browser, service);
  const page = await open(maya);
  let delayMs = 0;
  // Only sockets opened after this call are routed, so it has to come before the pick.
  await page.routeWebSocket(/socket\.io/, (socket) => {
    const server = socket.connectToServer();
    // The delay is read when a message comes in, so changing it affects later messages only. What
    // the page sends is passed on at once, because just the server's side has a handler.
    server.onMessage((message) => setTimeout(() => socket.send(message), delayMs));
  });
  const { guildRooms: rooms } = voiceOf(service.service);
  await pick(page, channelId);
  // The join must be through at full speed first; only the publishing is to be slow.
  await expect.poll(() => rooms.rooms.get(channelId)?.sessionOf(maya.id)).toBeTruthy();
  delayMs = 4000;
  const tracks = () => rooms.rooms.get(channelId)?.sessionOf(maya.id)?.tracks.size;
  // The server has the track now, while its answer is still up to four seconds away from the page.
  // The short interval leaves most of that time for the press.
  await expect.poll(tracks, { intervals: [20] }).toBe(1);
  await toggleMic(page);
  // This check takes three seconds, less than the delay of four, so it covers the time in which
  // the page is still waiting.
  await expectSilence();
  delayMs = 0;
  await expect.poll(() => now(page)).toMatchObject({ connected: true, muted: true });
  // The late answers have had their effect by now, and they must not open the microphone again.
  await expectSilence();
  await toggleMic(page);
  await expectSound();
});

test("who was away for long is asked, and his microphone stays shut", async ({
  service,
  browser,
}) => {
  const { maya, channelId, open, expectSound, expectSilence } = await aTalk(browser, service);
  const page = await open(maya);
  // The page's clock is replaced before the join, so that the timers the connection sets can be
  // moved forward later.
  await page.clock.install();
  await enter(page, channelId);
  await expectSound();
  await page.context().setOffline(true);
  // Four minutes pass for the page in an instant, while it is offline.
  await page.clock.fastForward("04:00");
  await page.context().setOffline(false);
  const error = "Не удалось подключиться к голосовому каналу.";
  await expect.poll(() => now(page)).toMatchObject({ connected: false, muted: true, error });
  // Another minute gives any waiting retry its chance: the page must not go back into the room
  // without being asked to.
  await page.clock.fastForward("01:00");
  await expectSilence();
  await enter(page, channelId);
  // Entering by her own choice is enough to be heard again; no press of the microphone button is
  // needed.
  await expectSound();
});
