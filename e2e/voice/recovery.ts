import { Socket } from "node:dgram";
import type { Browser, Page } from "@playwright/test";
import type { TestService } from "../../service/aService.testing";
import type { RoomSet } from "../../service/voice/roomSet";
import { stopNode, voiceOf } from "../../service/voice/voice";
import type { Id } from "../../src/core/records";
import { expect, test } from "../service";

/** Lev and Maya talk, in a server's voice room or in a call. He shows himself; she has shut her microphone. */
export interface Talk {
  lev: Page;
  maya: Page;
  mayaId: Id;
  service: TestService;
  rooms: RoomSet;
  /** Of the channel or the dialog. */
  roomId: Id;
  now: (page: Page) => Promise<{ connected: boolean | undefined; heard: unknown }>;
  unplugMicrophone: (page: Page) => Promise<unknown>;
  /** Lev is heard and seen by the camera that was asked for once, and Maya is heard when she wants it. */
  expectToStand: () => Promise<void>;
}

/** Each test has a talk of its own, which stands already. */
export const testTalks = <T extends Talk>(
  begin: (browser: Browser, service: TestService) => Promise<T>,
) =>
  test.extend<{ talk: T }>({
    async talk({ service, browser }, provide) {
      const talk = await begin(browser, service);
      await talk.expectToStand();
      await provide(talk);
      for (const page of [talk.lev, talk.maya]) await page.context().close();
    },
  });

export async function loseGateway(talk: Talk): Promise<void> {
  const { maya, now } = talk;
  await survive(talk, async () => {
    await maya.context().setOffline(true);
    await expect.poll(() => now(maya)).toMatchObject({ connected: false });
    await maya.context().setOffline(false);
  });
}

/** To another voice server, over a cut connection, and away when that one stops. */
export async function changeServers(talk: Talk): Promise<void> {
  const { rooms, roomId, service } = talk;
  const voice = voiceOf(service.service);
  const room = () => rooms.rooms.get(roomId)!;
  const other = voice.nodes.all.find((node) => node !== room().node)!;
  await survive(talk, () => rooms.migrate(room(), other, "optimal_region"));
  expect(room().node).toBe(other);
  await survive(talk, () => {
    for (const { connection } of room().sessions) connection.socket.conn.close();
  });
  await survive(talk, () => stopNode(voice, other));
  expect(room().node).not.toBe(other);
}

/** Sound and pictures come no more, while the service answers as ever. */
export async function loseDatagrams(talk: Talk): Promise<void> {
  const { rooms, roomId } = talk;
  const sessions = () => rooms.rooms.get(roomId)?.sessions.map(({ id }) => id) ?? [];
  const before = sessions();
  const send: unknown = Reflect.get(Socket.prototype, "send");
  await survive(talk, async () => {
    Reflect.set(Socket.prototype, "send", () => {});
    try {
      // Both pages may have joined anew before anybody looks at them.
      await expect.poll(() => sessions().filter((id) => before.includes(id))).toEqual([]);
    } finally {
      Reflect.set(Socket.prototype, "send", send);
    }
  });
}

export async function changeMicrophone(talk: Talk): Promise<void> {
  const { lev, maya, now } = talk;
  await talk.unplugMicrophone(lev);
  await expect.poll(() => now(maya)).toMatchObject({ heard: [] });
  await lev.evaluate(() => navigator.mediaDevices.dispatchEvent(new Event("devicechange")));
  await talk.expectToStand();
}

/** What happens costs Maya her session, and gives her another one. */
async function survive(
  { rooms, roomId, mayaId, expectToStand }: Talk,
  happen: () => unknown,
): Promise<void> {
  const session = () => rooms.rooms.get(roomId)?.sessionOf(mayaId)?.id;
  const before = session();
  await happen();
  await expect.poll(() => ![before, undefined].includes(session())).toBe(true);
  await expectToStand();
}
