/*
 * Checks that a person talks in one place at a time, be it a guild room or a direct call, and what
 * a replaced device may still do. twoPlaces gives the same two people both kinds of place, and
 * aGuest joins either. Handing aGuest an earlier voiceSessionId plays a device that comes back by
 * itself, while a join without one is the user's own wish.
 */
import { beforeAll, expect, test } from "vitest";
import type { Channel, Dialog } from "../../src/core/records";
import { aGuild, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { aGuest, type Guest } from "./aGuest.testing";
import { voiceOf } from "./voice";

const REPLACED = "Вы подключились с другого устройства.";

const running = sharedTestService();
beforeAll(() => voiceOf(running.service).nodes.open());

async function twoPlaces(anna: Client, boris: Client) {
  const guild = await aGuild(anna, boris);
  const channels = await anna.get<Channel[]>(`/channels/${guild.id}`);
  const { id: dialogId } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  return {
    room: { channelId: channels.find(({ type }) => type === "voice")!.id },
    call: { dialogId },
  };
}

test("whoever joins a call leaves his room, and the other way round", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { room, call } = await twoPlaces(anna, boris);
  const inRoom = await aGuest(anna, room);
  const listener = await aGuest(boris, room);

  const inCall = await aGuest(anna, call);
  expect(await inRoom.connection.next("voice.kicked")).toMatchObject({ ...room, reason: REPLACED });
  // The old connection is still open but has lost its seat, so requests to the room fail.
  expect(await inRoom.ask("outputMute", { outputMuted: true })).toHaveProperty("error");
  await listener.connection.next<{ userIds: number[] }>(
    "voice.users",
    ({ userIds }) => userIds.length === 1,
  );

  const back = await aGuest(anna, room);
  // A call reports its end by an event of its own and names the session that was replaced.
  expect(await inCall.connection.next("dm.voice.end")).toMatchObject({
    reason: REPLACED,
    voiceSessionId: inCall.joined.voiceSessionId,
  });
  // Anna stands behind Boris now, as she gave up her first place and came in anew.
  expect(back.joined.userIds).toEqual([boris.id, anna.id]);
  // One tab that goes from one to the other has nothing to be told.
  const { connection } = back;
  await aGuest(anna, call, { connection });
  // Everything under way has to arrive first, or a message that came late would go unnoticed by
  // the check below.
  await connection.settled();
  expect(connection.received.map(({ event }) => event)).not.toContain("voice.kicked");
});

test("a device that comes back by itself stays out once the user talks on another", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { room, call } = await twoPlaces(anna, boris);
  // Closes the line without a farewell, as a broken one would, and keeps the id to come back with.
  const lose = ({ connection, joined }: Guest): string => {
    connection.close();
    return joined.voiceSessionId;
  };

  for (const [here, there] of [
    [room, room],
    [room, call],
    [call, room],
    [call, call],
  ] as const) {
    const first = lose(await aGuest(anna, here));
    const second = lose(await aGuest(anna, here, { voiceSessionId: first }));
    // The last answer may not have arrived.
    const laptop = await aGuest(anna, here, { voiceSessionId: first });
    // The id is two sessions old by now, yet it is accepted as long as no other device has stepped
    // in.
    expect(laptop.joined.error).toBeUndefined();
    const lost = lose(laptop);

    const phone = await aGuest(anna, there);
    // Once the phone has joined, every id from the chain is refused, not only the latest.
    for (const voiceSessionId of [first, second, lost]) {
      expect((await aGuest(anna, here, { voiceSessionId })).joined.error).toBe(REPLACED);
    }
    // The three refused attempts must not have cost the phone its place.
    expect(await phone.ask("outputMute", { outputMuted: true })).toEqual({});
    // Having hung up there is no reason to go on here.
    await phone.ask("leave");
    expect((await aGuest(anna, here, { voiceSessionId: lost })).joined.error).toBe(REPLACED);
    // Without an old id the join is taken as new and let in, even on the device that was just
    // refused.
    expect((await aGuest(anna, here)).joined.error).toBeUndefined();
  }
});
