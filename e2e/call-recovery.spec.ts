/*
 * Tests that a video call of two people survives the loss of the gateway, of a voice server, of
 * datagrams and of a microphone. `aCall` sets the call up and returns it with `expectToStand`, the
 * check of whether everything still works. `testTalks` takes `aCall` to provide the `talk` that
 * the tests pass to the shared recovery steps. Майя is muted from the start, so the check can also
 * tell whether her silence outlives a recovery.
 */
import type { Browser, Page } from "@playwright/test";
import type { TestService } from "../service/aService.testing";
import { voiceOf } from "../service/voice/voice";
import type { Dialog } from "../src/core/records";
import { now, openCallPage, received } from "./voice/callPage";
import {
  changeMicrophone,
  changeServers,
  loseDatagrams,
  loseGateway,
  testTalks,
} from "./voice/recovery";
import { expect } from "./service";
import { voiceBrowser } from "./voice/roomPage";

/**
 * `aCall` can be named before it is written because function declarations are hoisted. `SILENCE`
 * is a constant further down, which works since `aCall` runs later, when the module has been
 * loaded.
 */
const test = testTalks(aCall);
test.use(voiceBrowser);

/** Below any voice: a receiver fills pauses with the faintest noise. */
const SILENCE = 0.0001;

async function aCall(browser: Browser, service: TestService) {
  const people = await service.people("Лев", "Майя");
  const mayaId = people[1].id;
  const { id: dialogId } = await people[0].post<Dialog>(`/dm/dialog/${mayaId}`);
  const lev = await openCallPage(browser, service, people[0]);
  const maya = await openCallPage(browser, service, people[1]);
  const { calls: rooms } = voiceOf(service.service);
  const isMayaMuted = () => rooms.rooms.get(dialogId)!.stateOf(mayaId).muted;

  /** What Lev hears of Maya while she receives something of him. */
  async function soundOfMaya(meanwhile: "sound" | "pictures"): Promise<number> {
    // The counter keeps growing, so the sound is the difference of two readings. The wait between
    // them proves that the call carried something meanwhile; silence on a dead connection would
    // say nothing.
    const { sound } = await received(lev);
    await expectMore(maya, meanwhile);
    return (await received(lev)).sound - sound;
  }

  async function expectToStand(): Promise<void> {
    const isIn = { status: "connected", dialogId, connected: true, microphones: 1 };
    await expect.poll(() => now(lev)).toMatchObject({ ...isIn, muted: false, cameras: 1 });
    await expect.poll(() => now(maya)).toMatchObject({ ...isIn, muted: true });
    // The mute is checked in the service's room as well as in her page, because the two could
    // differ after a reconnection.
    await expect.poll(isMayaMuted).toBe(true);
    // What was on its way when she fell silent may still be heard for a moment.
    await expect.poll(() => soundOfMaya("sound")).toBeLessThan(SILENCE);
    // The poll above lets the last sounds run out. This reading is taken once and must be silent
    // straight away.
    expect(await soundOfMaya("pictures")).toBeLessThan(SILENCE);
    // Shows that her microphone still works behind the mute. She is muted again afterwards, so the
    // check leaves the call as it found it and can be repeated.
    await maya.evaluate(() => window.caller.toggleAudio());
    await expectMore(lev, "sound");
    await maya.evaluate(() => window.caller.toggleAudio());
    await expect.poll(isMayaMuted).toBe(true);
  }

  // `void` keeps the promise from being returned, so `evaluate` does not wait for a call that
  // nobody has answered yet.
  await lev.evaluate((id) => void window.caller.startOutgoingCall("video", id), dialogId);
  await expect.poll(() => now(maya)).toMatchObject({ status: "incoming" });
  await maya.evaluate(() => {
    void window.caller.acceptIncomingCall();
    // While it connects.
    window.caller.toggleAudio();
  });
  return {
    lev,
    maya,
    mayaId,
    service,
    rooms,
    roomId: dialogId,
    now,
    unplugMicrophone: (page: Page) =>
      page.evaluate(() => window.caller.captures.unplugMicrophone()),
    expectToStand,
  };
}

async function expectMore(page: Page, of: "sound" | "pictures"): Promise<void> {
  // Counts from the present reading, so what arrived before a disturbance does not pass for a
  // working connection.
  const before = (await received(page))[of];
  await expect.poll(async () => (await received(page))[of]).toBeGreaterThan(before);
}

test("a lost gateway costs nobody the call", ({ talk }) => loseGateway(talk));

test("a call moves to another server, over a cut connection, and away when that one stops", ({
  talk,
}) => changeServers(talk));

test("a call outlives a server that no datagram comes from, and a microphone that is unplugged", async ({
  talk,
}) => {
  await loseDatagrams(talk);
  await changeMicrophone(talk);
});
