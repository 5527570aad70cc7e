import { Socket } from "node:dgram";
import type { Browser, Page } from "@playwright/test";
import type { TestService } from "../service/aService.testing";
import { stopNode, voiceOf } from "../service/voice/voice";
import type { Dialog } from "../src/core/records";
import { test as base } from "./service";
import { now, openCallPage, received } from "./voice/callPage";
import { expect, TALK_MS, voiceBrowser } from "./voice/roomPage";

/** Lev has called Maya. He shows himself; she has shut her microphone. */
const test = base.extend<{ talk: Awaited<ReturnType<typeof aTalk>> }>({
  async talk({ service, browser }, provide) {
    const talk = await aTalk(service, browser);
    await provide(talk);
    for (const page of [talk.lev, talk.maya]) await page.context().close();
  },
});
test.use(voiceBrowser);
test.describe.configure({ timeout: TALK_MS });

/** Below any voice: a receiver fills pauses with the faintest noise. */
const SILENCE = 0.0001;

async function aTalk(service: TestService, browser: Browser) {
  const people = await service.people("Лев", "Майя");
  const mayaId = people[1].id;
  const { id: dialogId } = await people[0].post<Dialog>(`/dm/dialog/${mayaId}`);
  const lev = await openCallPage(browser, service, people[0]);
  const maya = await openCallPage(browser, service, people[1]);
  const voice = voiceOf(service.service);
  const { calls } = voice;
  const room = () => calls.rooms.get(dialogId)!;
  const sessionOfMaya = () => calls.rooms.get(dialogId)?.sessionOf(mayaId)?.id;

  /** What Lev hears of Maya while she receives something of him. */
  async function soundOfMaya(meanwhile: "sound" | "pictures"): Promise<number> {
    const { sound } = await received(lev);
    await expectMore(maya, meanwhile);
    return (await received(lev)).sound - sound;
  }

  /** Lev is heard and seen by the camera that was asked for once, and Maya is heard when she wants it. */
  async function expectToStand(): Promise<void> {
    const isIn = { status: "connected", dialogId, connected: true, microphones: 1 };
    await expect.poll(() => now(lev)).toMatchObject({ ...isIn, muted: false, cameras: 1 });
    await expect.poll(() => now(maya)).toMatchObject({ ...isIn, muted: true });
    await expect.poll(() => room().stateOf(mayaId).muted).toBe(true);
    // What was on its way when she fell silent may still be heard for a moment.
    await expect.poll(() => soundOfMaya("sound")).toBeLessThan(SILENCE);
    expect(await soundOfMaya("pictures")).toBeLessThan(SILENCE);
    await maya.evaluate(() => window.caller.toggleAudio());
    await expectMore(lev, "sound");
    await maya.evaluate(() => window.caller.toggleAudio());
    await expect.poll(() => room().stateOf(mayaId).muted).toBe(true);
  }

  await lev.evaluate((id) => void window.caller.startOutgoingCall("video", id), dialogId);
  await expect.poll(() => now(maya)).toMatchObject({ status: "incoming" });
  await maya.evaluate(() => {
    void window.caller.acceptIncomingCall();
    // While it connects.
    window.caller.toggleAudio();
  });
  await expectToStand();
  return {
    lev,
    maya,
    voice,
    room,
    expectToStand,
    /** What happens costs Maya her session, and gives her another one. */
    survives: async (happen: () => unknown): Promise<void> => {
      const before = sessionOfMaya();
      await happen();
      await expect.poll(() => ![before, undefined].includes(sessionOfMaya())).toBe(true);
      await expectToStand();
    },
  };
}

async function expectMore(page: Page, of: "sound" | "pictures"): Promise<void> {
  const before = (await received(page))[of];
  await expect.poll(async () => (await received(page))[of]).toBeGreaterThan(before);
}

test("a lost gateway costs nobody the call", async ({ talk }) => {
  const { maya, survives } = talk;
  await survives(async () => {
    await maya.context().setOffline(true);
    await expect.poll(() => now(maya)).toMatchObject({ connected: false });
    await maya.context().setOffline(false);
  });
});

test("a call moves to another server, over a cut connection, and away when that one stops", async ({
  talk,
}) => {
  const { voice, room, survives } = talk;
  const { nodes, calls } = voice;
  const other = nodes.all.find((node) => node !== room().node)!;
  await survives(() => calls.migrate(room(), other, "optimal_region"));
  expect(room().node).toBe(other);
  await survives(() => {
    for (const { connection } of room().sessions) connection.socket.conn.close();
  });
  await survives(() => stopNode(voice, other));
  expect(room().node).not.toBe(other);
});

test("a call outlives a server that no datagram comes from, and a microphone that is unplugged", async ({
  talk,
}) => {
  const { lev, maya, survives, expectToStand } = talk;
  const send: unknown = Reflect.get(Socket.prototype, "send");
  await survives(async () => {
    Reflect.set(Socket.prototype, "send", () => {});
    for (const page of [lev, maya]) {
      await expect.poll(() => now(page)).toMatchObject({ connected: false });
    }
    Reflect.set(Socket.prototype, "send", send);
  });

  await lev.evaluate(() => window.caller.captures.unplugMicrophone());
  await expect.poll(() => now(maya)).toMatchObject({ heard: [] });
  await lev.evaluate(() => navigator.mediaDevices.dispatchEvent(new Event("devicechange")));
  await expectToStand();
});
