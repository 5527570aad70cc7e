import { Socket } from "node:dgram";
import type { Browser, Page } from "@playwright/test";
import { aGuild, type TestService } from "../service/aService.testing";
import { moveMember } from "../service/voice/guildEvents";
import { stopNode, voiceOf } from "../service/voice/voice";
import type { Channel } from "../src/core/records";
import { test as base } from "./service";
import { expect, now, openRoomPage, pick, TALK_MS, voiceBrowser } from "./voice/roomPage";

/** Lev and Maya talk in a voice room. He shows himself; she has shut her microphone. */
const test = base.extend<{ talk: Awaited<ReturnType<typeof aTalk>> }>({
  async talk({ service, browser }, provide) {
    const talk = await aTalk(service, browser);
    await provide(talk);
    for (const page of [talk.lev, talk.maya]) await page.context().close();
  },
});
test.use(voiceBrowser);
test.describe.configure({ timeout: TALK_MS });

async function aTalk(service: TestService, browser: Browser) {
  const people = await service.people("Лев", "Майя");
  const mayaId = people[1].id;
  const guild = await aGuild(...people);
  const quiet = { name: "Тихая", type: "voice" };
  const { id: quietId } = await people[0].post<Channel>(`/channels/${guild.id}/create`, quiet);
  const channels = await people[0].get<Channel[]>(`/channels/${guild.id}`);
  const channelId = channels.find(({ id, type }) => type === "voice" && id !== quietId)!.id;
  const [lev, maya] = [
    await openRoomPage(browser, service, people[0]),
    await openRoomPage(browser, service, people[1]),
  ];
  const voice = voiceOf(service.service);
  const { guildRooms } = voice;
  const room = () => guildRooms.rooms.get(channelId)!;
  const sessionOfMaya = () => guildRooms.rooms.get(channelId)?.sessionOf(mayaId)?.id;

  /** Lev is heard and seen by the camera that he switched on once, and Maya is heard when she wants it. */
  async function expectToStand(): Promise<void> {
    const isIn = { connected: true, channelId, microphones: 1 };
    await expect.poll(() => now(lev)).toMatchObject({ ...isIn, muted: false, cameras: 1 });
    await expect.poll(() => now(maya)).toMatchObject({ ...isIn, muted: true });
    await expectToReceive(maya, "audio");
    await expectToReceive(maya, "video");
    expect(room().stateOf(mayaId).muted).toBe(true);
    await maya.evaluate(() => window.me.toggleMic());
    await expectToReceive(lev, "audio");
    await maya.evaluate(() => window.me.toggleMic());
    await expect.poll(() => room().stateOf(mayaId).muted).toBe(true);
  }

  await pick(lev, channelId);
  await pick(maya, channelId);
  for (const page of [lev, maya]) {
    await expect.poll(() => now(page)).toMatchObject({ connected: true });
  }
  await maya.evaluate(() => window.me.toggleMic());
  await lev.evaluate(() => window.me.toggleCamera());
  await expectToStand();
  return {
    lev,
    maya,
    mayaId,
    voice,
    room,
    channelId,
    quietId,
    expectToStand,
    /** What happens costs Maya her session, and gives her another one. */
    survives: async (happen: () => unknown): Promise<void> => {
      const before = sessionOfMaya();
      await happen();
      const isBack = () => ![before, undefined].includes(sessionOfMaya());
      await expect.poll(isBack).toBe(true);
      await expectToStand();
    },
  };
}

async function expectToReceive(page: Page, media: "audio" | "video"): Promise<void> {
  const packets = () => page.evaluate((of) => window.me.packets(of), media);
  const before = await packets();
  await expect.poll(packets).toBeGreaterThan(before + 5);
}

test("a lost gateway costs nobody the conversation", async ({ talk }) => {
  const { maya, survives } = talk;
  await survives(async () => {
    await maya.context().setOffline(true);
    const error = "Соединение потеряно. Переподключаемся...";
    await expect.poll(() => now(maya)).toMatchObject({ error });
    await maya.context().setOffline(false);
  });
});

test("a conversation moves to another server, over a cut connection, and away when that one stops", async ({
  talk,
}) => {
  const { voice, room, survives } = talk;
  const { nodes, guildRooms } = voice;
  const other = nodes.all.find((node) => node !== room().node)!;
  await survives(() => guildRooms.migrate(room(), other, "optimal_region"));
  expect(room().node).toBe(other);
  await survives(() => {
    for (const { connection } of room().sessions) connection.socket.conn.close();
  });
  await survives(() => stopNode(voice, other));
  expect(room().node).not.toBe(other);
});

test("a server that no datagram comes from any more is joined anew", async ({ talk }) => {
  const { lev, maya, survives } = talk;
  const send: unknown = Reflect.get(Socket.prototype, "send");
  await survives(async () => {
    Reflect.set(Socket.prototype, "send", () => {});
    for (const page of [lev, maya]) {
      await expect.poll(() => now(page)).toMatchObject({ connected: false });
    }
    Reflect.set(Socket.prototype, "send", send);
  });
});

test("who is moved there and back is as he was, and so is who changes his microphone", async ({
  talk,
}) => {
  const { lev, maya, mayaId, voice, channelId, quietId, expectToStand } = talk;
  const move = (from: number, to: number): void => moveMember(voice.guildRooms, mayaId, from, to);
  move(channelId, quietId);
  const error = "Вас переместили в другой голосовой канал.";
  const arrived = { connected: true, channelId: quietId, muted: true, error };
  await expect.poll(() => now(maya)).toMatchObject(arrived);
  move(quietId, channelId);
  await expectToStand();

  await lev.evaluate(() => window.me.unplugMicrophone());
  await expect.poll(() => now(maya)).toMatchObject({ heard: [] });
  await lev.evaluate(() => navigator.mediaDevices.dispatchEvent(new Event("devicechange")));
  await expectToStand();
});
