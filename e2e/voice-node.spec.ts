/*
 * Checks that sound and pictures really flow between browsers through the voice nodes, without the
 * app's own interface. A bundled script gives each page a Peer that joins the room, and the tests
 * steer it and read its counters through page.evaluate. Most checks end in expectMedia, which
 * compares two readings, so a connection that merely claims to be open is not enough. The node
 * change is started from inside the service, which the tests can reach directly.
 */
import type { Browser, Page } from "@playwright/test";
import { aGuild, type Client } from "../service/aService.testing";
import { voiceOf } from "../service/voice/voice";
import type { Channel } from "../src/core/records";
import { expect, handSession, test } from "./service";
import { pageScript } from "./voice/pageScript";
import type { Peer } from "./voice/peer";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

let script: string;
// Built once and then injected into each page that enters.
test.beforeAll(async () => {
  script = await pageScript("e2e/voice/peer.ts", "peer");
});

/**
 * Relies on a new guild having a voice channel already; without one, reading its id throws here.
 */
async function voiceRoom(owner: Client, ...others: Client[]) {
  const guild = await aGuild(owner, ...others);
  const channels = await owner.get<Channel[]>(`/channels/${guild.id}`);
  return channels.find((channel) => channel.type === "voice")!.id;
}

/** A browser of the person's own, in the room with microphone and camera. */
async function enter(
  browser: Browser,
  origin: string,
  person: Client,
  channelId: number,
  options: ConstructorParameters<typeof Peer>[1] = {},
): Promise<Page> {
  // A context for each person keeps their sessions apart within one browser.
  const context = await browser.newContext();
  await handSession(context, person, origin);
  const page = await context.newPage();
  // Nothing on this page is used. It gives the script the service's origin, which the session was
  // handed over for, so it has to be open before the script is added.
  await page.goto(`${origin}/terms/`);
  await page.addScriptTag({ content: script });
  await page.evaluate(
    async ([id, given]) => {
      window.peer = new window.Peer(id, given);
      // Awaited inside the page, so enter returns only after the join has resolved.
      await window.peer.join();
    },
    [channelId, options] as const,
  );
  return page;
}

/** Sound and pictures go on arriving from now on. */
async function expectMedia(...pages: Page[]): Promise<void> {
  for (const page of pages) {
    const before = await page.evaluate(() => window.peer.received());
    await expect
      .poll(async () => {
        // Any further sound will do, but pictures must grow by more than 5: from 40, a count of 46
        // passes and 45 does not. The starting point is read anew for each page and call, so media
        // from before a disturbance doesn't count.
        const now = await page.evaluate(() => window.peer.received());
        return now.sound > before.sound && now.pictures > before.pictures + 5;
      })
      .toBe(true);
  }
}

test("people hear and see each other, and who comes late sees them at once", async ({
  service,
  browser,
}) => {
  const [lev, maya, nina] = await service.people("Лев", "Майя", "Нина");
  const channelId = await voiceRoom(lev, maya, nina);
  const first = await enter(browser, service.origin, lev, channelId);
  const second = await enter(browser, service.origin, maya, channelId);
  await expectMedia(first, second);

  const late = await enter(browser, service.origin, nina, channelId);
  await expectMedia(first, second, late);
  // A busy machine may need another try.
  await expect(async () => {
    // Joins again on each try, so that a slow attempt can be measured afresh.
    await late.evaluate(() => window.peer.join());
    await late.waitForFunction(() => window.peer.sawAt && window.peer.stoodAt);
    const wait = await late.evaluate(() => window.peer.sawAt! - window.peer.stoodAt!);
    expect(wait).toBeLessThan(1000);
  }).toPass();
});

test("media survives a pause, a new way through the network and a change of the node", async ({
  service,
  browser,
}) => {
  const [lev, maya] = await service.people("Лев", "Майя");
  const channelId = await voiceRoom(lev, maya);
  const near = await enter(browser, service.origin, lev, channelId);
  const far = await enter(browser, service.origin, maya, channelId, {
    iceTransportPolicy: "relay",
  });
  await expectMedia(near, far);
  // Under the relay policy the browser may use relayed candidates only; this makes sure that the
  // media really goes that way.
  expect(await far.evaluate(() => window.peer.wayOut())).toBe("relay");

  await near.evaluate(() => window.peer.setMuted(true));
  // Takes two readings 300 ms apart and waits until they are equal. Sound already on its way may
  // still arrive just after muting, which is why a single comparison would be too strict.
  await expect
    .poll(async () => {
      const before = await far.evaluate(() => window.peer.received());
      await far.waitForTimeout(300);
      const now = await far.evaluate(() => window.peer.received());
      return now.sound - before.sound;
    })
    .toBe(0);
  await near.evaluate(() => window.peer.setMuted(false));
  await expectMedia(near, far);

  await near.evaluate(() => window.peer.restartIce());
  await far.evaluate(() => window.peer.restartIce());
  await expectMedia(near, far);

  const { nodes, guildRooms } = voiceOf(service.service);
  const room = guildRooms.rooms.get(channelId)!;
  // Needs a second node to move to. The move happens beneath two running connections, and both
  // pages have to count it before the flow of media is checked again.
  guildRooms.migrate(
    room,
    nodes.all.find((node) => node !== room.node)!,
    "manual_admin",
  );
  for (const page of [near, far]) {
    await expect.poll(() => page.evaluate(() => window.peer.migrations)).toBe(1);
  }
  await expectMedia(near, far);
});
