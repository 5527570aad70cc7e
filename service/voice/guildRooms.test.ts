/*
 * Plays guild voice rooms through from the client's side: people join with aGuest, send and
 * consume tracks, and wait for what the gateway tells them. aHouse gives each test a guild with
 * two voice channels of its own. What the service puts off runs only when a test calls pass,
 * because beforeAll puts a held clock in place of the service's timer. A few tests also look into
 * the rooms themselves through voiceOf.
 */
import { isDeepStrictEqual } from "node:util";
import { beforeAll, expect, test } from "vitest";
import type { Channel } from "../../src/core/records";
import { guilds } from "../guilds/rows";
import { aGuild, memberIdOf, PASSWORD, signIn, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { aGuest, CAPABILITIES } from "./aGuest.testing";
import { holdTime } from "./heldTime.testing";
import type { MemberState, Standing } from "./standing";
import { voiceOf } from "./voice";

const running = sharedTestService();
/**
 * Set in beforeAll, so it may be called inside tests but not while the module loads.
 */
let pass: (milliseconds: number) => void;
beforeAll(async () => {
  // The clock is held before the first test, since only jobs handed to service.after from then on
  // wait for pass.
  pass = holdTime(running.service);
  await voiceOf(running.service).nodes.open();
});

/** A guild with two voice channels; the first of the people owns it. */
async function aHouse<People extends Client[]>(...people: People) {
  const guild = await aGuild(people[0]!, ...people.slice(1));
  const owner = people[0]!;
  const kitchen = await owner.post<Channel>(`/channels/${guild.id}/create`, {
    name: "Кухня",
    type: "voice",
  });
  const channels = await owner.get<Channel[]>(`/channels/${guild.id}`);
  // The guild comes with a voice channel already, so the hall is whichever voice channel isn't the
  // kitchen just made.
  const hall = channels.find(({ id, type }) => type === "voice" && id !== kitchen.id)!;
  // Both are wrapped as { channelId } so that tests can spread them into payloads and into
  // expected messages.
  return { guild, hall: { channelId: hall.id }, kitchen: { channelId: kitchen.id } };
}

test("people in a room learn of each other and of what each sends, all others who is there", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  const { guild, hall } = await aHouse(anna, boris, vera);
  const watcher = await vera.connect();
  // Anna sends before Boris comes in, so her microphone must stand in the answer to his join
  // rather than reach him as a new producer.
  const first = await aGuest(anna, hall);
  const microphone = await first.send("audio");

  const second = await aGuest(boris, hall);
  expect(second.joined).toMatchObject({
    userIds: [anna.id, boris.id],
    producers: [
      { producerId: microphone, userId: anna.id, kind: "audio", appData: { mediaTag: "audio" } },
    ],
    voicePermissions: { connect: true, speak: true, video: true, stream: true },
    muted: false,
    deafened: false,
  });
  // Muted means something else here than in the answer above: no moderator has muted Boris, yet he
  // shows as muted while he sends no microphone.
  const { states } = await second.connection.next<{ states: object[] }>("voice.states");
  expect(states).toMatchObject([
    { userId: anna.id, muted: false },
    { userId: boris.id, muted: true },
  ]);
  await first.connection.next<MemberState>("voice.state", (state) => state.userId === boris.id);

  const users = [
    { userId: anna.id, muted: false, deafened: false, outputMuted: false },
    { userId: boris.id, muted: true, deafened: false, outputMuted: false },
  ];
  // The whole message has to match, so an earlier list, such as the one with Anna alone, doesn't
  // end the wait.
  await watcher.next("voice.channel.users", (told) =>
    isDeepStrictEqual(told, { guildId: guild.id, ...hall, users }),
  );
  // Vera sits in no room, but as a member of the guild she is told to sync, and both requests
  // below must show her the same two people.
  expect(await watcher.next("guilds.sync")).toEqual({ guildId: guild.id, reason: "voice" });
  expect(await vera.get(`/voice/guild/${guild.id}/users`)).toEqual([{ ...hall, users }]);
  expect(await vera.get("/guilds")).toMatchObject([
    { voiceUsers: [{ id: anna.id }, { id: boris.id }] },
  ]);

  // Somebody already in the room hears of a new track by an event, and the state of its sender
  // turns to streaming as well.
  const screen = await second.send("screen");
  expect(await first.connection.next("voice.newProducer")).toMatchObject({
    ...hall,
    producerId: screen,
    userId: boris.id,
  });
  await first.connection.next<MemberState>("voice.state", (state) => state.stream);

  const { id: transportId } = await second.ask<{ id: string }>("createTransport", {
    direction: "recv",
  });
  const wanted = { transportId, producerId: microphone, rtpCapabilities: CAPABILITIES };
  const consumer = await second.ask<{ id: string }>("consume", wanted);
  expect(consumer).toMatchObject({ producerId: microphone, kind: "audio" });
  // Pausing her one microphone is enough to show Anna as muted to the others; no moderator is
  // involved.
  await first.ask("pauseProducer", { producerId: microphone });
  await second.connection.next<MemberState>(
    "voice.state",
    (state) => state.userId === anna.id && state.muted,
  );
  // Closing a track also ends the consumers fed by it. After that the same consume request, which
  // worked above, has to fail because its producer is gone.
  await first.ask("closeProducer", { producerId: microphone });
  expect(await second.connection.next("voice.consumerClosed")).toMatchObject({
    consumerId: consumer.id,
  });
  await second.connection.next("voice.producerClosed");
  expect(await second.ask("consume", wanted)).toMatchObject({
    error: expect.stringContaining("Cannot consume"),
  });
});

test("one person sends a few tracks, and gets each of the others' once", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { hall } = await aHouse(anna, boris);
  const [first, second] = [await aGuest(anna, hall), await aGuest(boris, hall)];
  const producerId = await first.send("audio");
  // One track from the line above and nine from this loop make ten; the eleventh is refused.
  for (let count = 1; count < 10; count += 1) await first.send("audio");
  await expect(first.send("audio")).rejects.toThrow("Слишком много трансляций сразу.");
  // No exact limit is fixed here: of a hundred transports asked for at once, it is enough that the
  // last is refused.
  const lines = Array.from({ length: 100 }, () =>
    first.ask("createTransport", { direction: "send" }),
  );
  expect((await Promise.all(lines)).at(-1)).toHaveProperty("error");

  const { id: transportId } = await second.ask<{ id: string }>("createTransport", {
    direction: "recv",
  });
  const wanted = { transportId, producerId, rtpCapabilities: CAPABILITIES };
  // Each call asks anew to consume the same producer and resumes the consumer it was given.
  const resume = async () =>
    second.ask("resumeConsumer", {
      consumerId: (await second.ask<{ id: string }>("consume", wanted)).id,
    });
  await resume();
  await resume();
  const { guildRooms } = voiceOf(running.service);
  // Two rounds of consume must leave one consumer, or Boris would be sent the same microphone
  // twice.
  expect(guildRooms.rooms.get(hall.channelId)!.sessionOf(boris.id)!.peer.consumers).toHaveLength(1);
});

test("nobody acts in a room that his connection isn't in, nor on what is another's", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  const { hall, kitchen } = await aHouse(anna, boris, vera);
  const host = await aGuest(anna, hall);
  const microphone = await host.send("audio");
  const listener = await aGuest(boris, hall);
  const { id: transportId } = await listener.ask<{ id: string }>("createTransport", {
    direction: "recv",
  });

  // The two strangers differ: Vera sits in another room, while otherTab belongs to Anna, who is in
  // the hall, but over another connection. Both must be refused, so the connection counts and not
  // the person.
  const outsider = await aGuest(vera, kitchen);
  const otherTab = await anna.connect();
  // The ids are real ones from the hall, so a refusal comes from the sender's absence and not from
  // a wrong id.
  const requests = {
    createTransport: { direction: "send" },
    closeProducer: { producerId: microphone },
    pauseProducer: { producerId: microphone },
    consume: { transportId, producerId: microphone, rtpCapabilities: CAPABILITIES },
    restartIce: { transportId },
    outputMute: { outputMuted: true },
    refreshPermissions: {},
    invite: { userId: boris.id },
  };
  for (const [event, payload] of Object.entries(requests)) {
    for (const connection of [outsider.connection, otherTab]) {
      const reply = await connection.ask(`voice.${event}`, { ...hall, ...payload });
      expect(reply).toEqual({ error: "Not in channel" });
    }
  }
  // A leave over a connection that holds no seat must not take Anna out of the hall.
  await otherTab.ask("voice.leave", hall);
  // Somebody in the room holds the ids of others, and can do nothing with them.
  await listener.ask("closeProducer", { producerId: microphone });
  expect(await listener.ask("pauseProducer", { producerId: microphone })).toHaveProperty("error");
  const room = voiceOf(running.service).guildRooms.rooms.get(hall.channelId)!;
  // Two entries prove that Anna is still there, and her flags that neither the foreign close and
  // pause nor the outputMute from her other tab had any effect.
  expect(room.states).toMatchObject([{ muted: false, outputMuted: false }, {}]);

  // An id that is missing, of another type or that names no channel gets an error as its answer.
  for (const nonsense of [{}, { channelId: "1" }, { channelId: 1e9 }, { channelId: null }]) {
    expect(await otherTab.ask("voice.join", nonsense)).toHaveProperty("error");
  }
});

test("rights decide who comes in and what he sends, also while he is there", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  const { guild, hall, kitchen } = await aHouse(anna, boris, vera);
  const roles = await anna.get<{ id: number }[]>(`/roles/${guild.id}`);
  // Each call sends the whole list of overrides, so denying voice.video later also lifts the
  // denial of voice.connect, and Boris gets in.
  const deny = (keys: string[]) =>
    anna.patch(`/channels/${hall.channelId}/permissions`, {
      overrides: [{ roleId: roles[0]!.id, allow: [], deny: keys }],
    });

  await deny(["voice.connect"]);
  expect((await aGuest(boris, hall)).joined).toEqual({
    error: "Нет прав для подключения к голосовому каналу.",
  });
  await deny(["voice.video"]);
  const guest = await aGuest(boris, hall);
  expect(guest.joined.voicePermissions).toMatchObject({ speak: true, video: false });
  // The right is asked for per track: without voice.video the camera is refused, while microphone
  // and screen still go through.
  await expect(guest.send("camera")).rejects.toThrow("Недостаточно прав.");
  const microphone = await guest.send("audio");
  await guest.send("screen");

  const memberId = await memberIdOf(anna, guild, boris);
  // A moderator's mute reaches the room while Boris sits in it. It takes speak away and leaves
  // stream, so his screen has to go on.
  await anna.post(`/guilds/${guild.id}/members/${memberId}/mute`, { durationMinutes: 5 });
  expect(await guest.connection.next("voice.permissions")).toMatchObject({
    ...hall,
    muted: true,
    voicePermissions: { speak: false, stream: true },
  });
  // Both flags in one state show that the microphone fell silent without the screen being
  // withdrawn.
  await guest.connection.next<MemberState>("voice.state", (state) => state.muted && state.stream);
  // The microphone was paused and not closed, but its owner can't resume it as long as he is
  // muted.
  expect(await guest.ask("resumeProducer", { producerId: microphone })).toHaveProperty("error");

  // Losing voice.connect while inside means being told the new rights first and then taken out, so
  // the next request finds no seat.
  await deny(["voice.connect"]);
  await guest.connection.next<Standing>(
    "voice.permissions",
    ({ voicePermissions }) => !voicePermissions.connect,
  );
  expect(await guest.ask("outputMute", { outputMuted: true })).toHaveProperty("error");

  const other = await aGuest(vera, kitchen);
  // Being kicked from the guild also ends the stay in its voice room, and the reason goes along to
  // the client.
  await anna.post(`/guilds/${guild.id}/members/${await memberIdOf(anna, guild, vera)}/kick`);
  expect(await other.connection.next("voice.kicked")).toMatchObject({
    ...kitchen,
    reason: "Вас исключили.",
  });
});

test("a full channel takes nobody else, but lets its people come back", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { guild, hall } = await aHouse(anna, boris);
  // Written straight into the guild's row, which requirePlace reads again at each join.
  guilds(running.service).get(guild.id)!.voiceParticipantLimit = 1;
  await aGuest(anna, hall);
  expect((await aGuest(boris, hall)).joined.error).toBe("Канал заполнен.");
  // Anna isn't counted against herself: with her left out, 0 others are below the limit of 1. For
  // Boris above it was 1 against 1.
  expect((await aGuest(anna, hall)).joined.userIds).toEqual([anna.id]);
});

test("fifty quick changes of channel end in exactly one room", async () => {
  const anna = await running.person("Анна");
  const { guild, hall, kitchen } = await aHouse(anna);
  const connection = await anna.connect();
  for (let change = 0; change < 50; change++) {
    // Even changes lead to the kitchen and odd ones to the hall, so the last, number 49, has to
    // leave Anna in the hall.
    const [to, from] = change % 2 ? [hall, kitchen] : [kitchen, hall];
    // Clients in a hurry don't wait, and the farewell to the last room may come late.
    connection.emit("voice.join", { ...to, preferredNodeIds: [] });
    connection.emit("voice.leave", from);
  }
  await connection.settled();
  // One more late farewell to the kitchen, which must not cost her the place in the hall.
  await connection.ask("voice.leave", kitchen);
  expect(await anna.get(`/voice/guild/${guild.id}/users`)).toMatchObject([
    { ...hall, users: [{ userId: anna.id }] },
  ]);
});

test("the newest device wins, and a lost connection keeps the place for a while", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { guild, hall, kitchen } = await aHouse(anna, boris);
  const older = await aGuest(anna, hall);
  const watcher = await aGuest(boris, hall);
  // A second connection takes over even when it joins a different channel: a person has one place,
  // not one for each room.
  const newer = await aGuest(anna, kitchen);
  expect(await older.connection.next("voice.kicked")).toMatchObject({
    ...hall,
    reason: "Вы подключились с другого устройства.",
  });
  // The replaced device says goodbye late, and that must not touch the place the newer one holds.
  await older.ask("leave");

  const microphone = await watcher.send("audio");
  // The newer connection is used again, so this is a change of rooms on one device and not a third
  // device.
  const friend = await aGuest(anna, hall, { connection: newer.connection });
  // A line that breaks ends the tracks at once, but the list below still shows Boris, ahead of
  // Anna because he came first.
  watcher.connection.close();
  expect(await friend.connection.next("voice.producerClosed")).toMatchObject({
    producerId: microphone,
  });
  expect(await anna.get(`/voice/guild/${guild.id}/users`)).toMatchObject([
    { users: [{ userId: boris.id }, { userId: anna.id }] },
  ]);
  // His place has run out after these 15 seconds on the held clock; nothing really waits.
  pass(15_000);
  expect(await anna.get(`/voice/guild/${guild.id}/users`)).toMatchObject([
    { users: [{ userId: anna.id }] },
  ]);
});

test("who hangs up while his line is away is gone as soon as he says so over another one", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { guild, hall } = await aHouse(anna, boris);
  const guest = await aGuest(anna, hall);
  const places = () => anna.get<{ users: object[] }[]>(`/voice/guild/${guild.id}/users`);
  // Closed without a farewell, so the place is still kept and somebody has to give it up.
  guest.connection.close();
  const next = await anna.connect();
  const { email } = await anna.get<{ email: string }>("/auth/me");
  // The tablet signs in anew to the same account, while next comes from the sign-in that the lost
  // connection had. Only next may give up the place for it.
  const tablet = await (await signIn(running.origin, email, PASSWORD)).connect();
  await tablet.ask("voice.leave", hall);
  expect(await places(), "and not over that of another device").toMatchObject([
    { users: [{ userId: anna.id }] },
  ]);
  await next.ask("voice.leave", hall);
  // Flattened, so that it holds whether an empty room is listed without users or not listed at
  // all.
  expect((await places()).flatMap(({ users }) => users)).toEqual([]);
});

test("the sound of a screen is heard beside the screen alone", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { hall } = await aHouse(anna, boris);
  const watcher = await aGuest(boris, hall);
  const guest = await aGuest(anna, hall);
  // Refused only because no screen is being sent yet; the same request goes through in the loop
  // below.
  await expect(guest.send("screen-audio")).rejects.toThrow("Недостаточно прав.");

  // Pausing the screen must end its sound just as closing it does. The wait looks for the sound's
  // own id, since the closing of the screen may be announced by the same event.
  for (const end of ["pauseProducer", "closeProducer"]) {
    const screen = await guest.send("screen");
    const sound = await guest.send("screen-audio");
    await guest.ask(end, { producerId: screen });
    await watcher.connection.next<{ producerId: string }>(
      "voice.producerClosed",
      ({ producerId }) => producerId === sound,
    );
  }
});

test("members ring for others, and moderators take them along", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  const { guild, hall, kitchen } = await aHouse(anna, boris);
  const host = await aGuest(anna, hall);
  const invited = await boris.connect();
  // Vera isn't a member of the guild, so she has no right to connect and can't be rung either.
  expect(await host.ask("invite", { userId: vera.id })).toHaveProperty("error");

  // The last case has no answer: nobody reacts, and the call has to run out by itself.
  for (const [answer, heard] of [
    ["accept", "voice.invite.accept"],
    ["reject", "voice.invite.reject"],
    [null, "voice.invite.timeout"],
  ]) {
    const { callId } = await host.ask<{ callId: string }>("invite", { userId: boris.id });
    expect(await invited.next("voice.invite")).toEqual({
      callId,
      ...hall,
      guildId: guild.id,
      guildName: guild.name,
      channelName: "Голосовой",
    });
    // The 45 seconds are the full ringing time, and the held clock also runs a job that is due
    // exactly at the end of the span.
    if (answer) invited.emit(`voice.invite.${answer}`, { callId, ...hall, reason: "busy" });
    else pass(45_000);
    expect(await host.connection.next(heard!)).toEqual({ callId });
    expect(await invited.next(heard!)).toEqual({ callId });
  }

  const { callId } = await host.ask<{ callId: string }>("invite", { userId: boris.id });
  // The inviter leaves while it still rings, which ends the call for both sides as a timeout.
  await host.ask("leave");
  for (const side of [invited, host.connection]) {
    // Looks for this very call, as a timeout from the loop above may still be among the messages:
    // the inviter is told over his seated connection and again as a user.
    await side.next<object>("voice.invite.timeout", (end) => isDeepStrictEqual(end, { callId }));
  }
  await host.ask("join", { preferredNodeIds: [] });
  await host.ask("invite", { userId: boris.id });
  // Boris comes in without answering, and that counts as accepting.
  const visitor = await aGuest(boris, hall);
  await invited.next("voice.invite.accept");
  await visitor.ask("leave");

  await host.ask("invite", { userId: boris.id });
  // Blocking the caller ends the ringing as a rejection, and from then on a new invitation is
  // refused at once.
  await boris.post(`/friends/block/${anna.id}`);
  await invited.next("voice.invite.reject");
  expect(await host.ask("invite", { userId: boris.id })).toHaveProperty("error");

  const guest = await aGuest(boris, hall);
  const move = { fromChannelId: hall.channelId, toChannelId: kitchen.channelId };
  // Boris is a plain member without the right to move others, so his request fails before Anna's
  // client hears of it.
  expect(await invited.ask("voice.moveMember", { ...move, userId: anna.id })).toHaveProperty(
    "error",
  );
  // The answer is empty because the server only passes the wish on; voiceSessionId tells Boris's
  // client which of its sessions is meant.
  expect(await host.connection.ask("voice.moveMember", { ...move, userId: boris.id })).toEqual({});
  expect(await guest.connection.next("voice.moved")).toEqual({
    ...hall,
    targetChannelId: kitchen.channelId,
    targetChannelName: "Кухня",
    guildId: guild.id,
    voiceSessionId: guest.joined.voiceSessionId,
  });
});

test("a minute in voice brings experience", async () => {
  const anna = await running.person("Анна");
  const { hall } = await aHouse(anna);
  const { connection } = await aGuest(anna, hall);
  // Two minutes passed at once still bring two separate gains, 10 and then 20: the held clock
  // stops at each due time, so a job set again by the first run falls into the same span.
  pass(120_000);
  expect(await connection.next("user.xp.updated")).toMatchObject({ experiencePoints: 10 });
  expect(await connection.next("user.xp.updated")).toMatchObject({ experiencePoints: 20 });
});
