/*
 * Tests that a running voice talk survives a lost gateway, a change of server, lost datagrams and
 * a move between channels. aTalk builds the same starting point for them: Lev with microphone and
 * camera open, Maya muted, and a second, empty voice channel. testTalks turns it into a test
 * function that hands over the finished talk, and the scenarios then disturb it. Their common
 * measure is expectToStand, which checks both the state that the pages report and the media that
 * really flows.
 */
import type { Browser, Page } from "@playwright/test";
import { aGuild, type TestService } from "../service/aService.testing";
import { moveMember } from "../service/voice/guildEvents";
import { voiceOf } from "../service/voice/voice";
import type { Channel } from "../src/core/records";
import {
  changeMicrophone,
  changeServers,
  loseDatagrams,
  loseGateway,
  testTalks,
} from "./voice/recovery";
import { expect } from "./service";
import { now, openRoomPage, pick, voiceBrowser } from "./voice/roomPage";

/**
 * aTalk can be used above its own text because function declarations are hoisted.
 */
const test = testTalks(aTalk);
test.use(voiceBrowser);

async function aTalk(browser: Browser, service: TestService) {
  const people = await service.people("Лев", "Майя");
  const mayaId = people[1].id;
  const guild = await aGuild(...people);
  const quiet = { name: "Тихая", type: "voice" };
  const { id: quietId } = await people[0].post<Channel>(`/channels/${guild.id}/create`, quiet);
  const channels = await people[0].get<Channel[]>(`/channels/${guild.id}`);
  // The guild has a voice channel besides the one just created; the talk takes place in that one.
  const channelId = channels.find(({ id, type }) => type === "voice" && id !== quietId)!.id;
  const [lev, maya] = [
    await openRoomPage(browser, service, people[0]),
    await openRoomPage(browser, service, people[1]),
  ];
  const { guildRooms: rooms } = voiceOf(service.service);
  // The room is looked up anew at each call, so the answer comes from whatever room object the
  // server holds at that moment.
  const isMayaMuted = () => rooms.rooms.get(channelId)!.stateOf(mayaId).muted;

  async function expectToStand(): Promise<void> {
    const isIn = { connected: true, channelId, microphones: 1 };
    await expect.poll(() => now(lev)).toMatchObject({ ...isIn, muted: false, cameras: 1 });
    await expect.poll(() => now(maya)).toMatchObject({ ...isIn, muted: true });
    await expectToReceive(maya, "audio");
    await expectToReceive(maya, "video");
    expect(isMayaMuted()).toBe(true);
    // Maya opens her microphone just long enough to prove that her sound still reaches Lev. She
    // ends muted as she began, so the check can be repeated within one test.
    await maya.evaluate(() => window.me.toggleMic());
    await expectToReceive(lev, "audio");
    await maya.evaluate(() => window.me.toggleMic());
    // The server must know of the second press before the next step, or a disturbance could meet
    // the state in between.
    await expect.poll(isMayaMuted).toBe(true);
  }

  await pick(lev, channelId);
  await pick(maya, channelId);
  // Both must be connected before the presses below, which set the state that expectToStand looks
  // for.
  for (const page of [lev, maya]) {
    await expect.poll(() => now(page)).toMatchObject({ connected: true });
  }
  await maya.evaluate(() => window.me.toggleMic());
  await lev.evaluate(() => window.me.toggleCamera());
  return {
    lev,
    maya,
    mayaId,
    service,
    rooms,
    roomId: channelId,
    quietId,
    now,
    unplugMicrophone: (page: Page) => page.evaluate(() => window.me.unplugMicrophone()),
    expectToStand,
  };
}

async function expectToReceive(page: Page, media: "audio" | "video"): Promise<void> {
  const packets = () => page.evaluate((of) => window.me.packets(of), media);
  const before = await packets();
  // Growth is measured from the count at this moment, so packets from before a disturbance prove
  // nothing: with 200 at the start, 206 are needed.
  await expect.poll(packets).toBeGreaterThan(before + 5);
}

test("a lost gateway costs nobody the conversation", ({ talk }) => loseGateway(talk));

test("a conversation moves to another server, over a cut connection, and away when that one stops", ({
  talk,
}) => changeServers(talk));

test("a server that no datagram comes from any more is joined anew", ({ talk }) =>
  loseDatagrams(talk));

test("who is moved there and back is as he was, and so is who changes his microphone", async ({
  talk,
}) => {
  const { maya, mayaId, rooms, roomId, quietId, expectToStand } = talk;
  moveMember(rooms, mayaId, roomId, quietId);
  const error = "Вас переместили в другой голосовой канал.";
  // Here the error is a notice: it stands beside a connection that works.
  const arrived = { connected: true, channelId: quietId, muted: true, error };
  await expect.poll(() => now(maya)).toMatchObject(arrived);
  moveMember(rooms, mayaId, quietId, roomId);
  await expectToStand();
  await changeMicrophone(talk);
});
