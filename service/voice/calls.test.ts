/*
 * Plays whole calls against a running service: clients place, answer, leave and block over their
 * connections, and the tests read what each connection hears. Time is held, so deadlines pass only
 * when a test calls pass, which beforeAll sets once for all of them. Each test makes its own
 * people and dialogs, so calls of one don't meet those of another. The usual order is to wait with
 * next or settled until the service has handled a request, and only then to move the time.
 */
import { beforeAll, expect, test } from "vitest";
import type { Dialog } from "../../src/core/records";
import type { Client, Connection } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { aGuest, type Joined } from "./aGuest.testing";
import { holdTime } from "./heldTime.testing";
import { voiceOf } from "./voice";

/**
 * Fields of several events put together for reading payloads; an accept, for one, carries neither
 * reason nor fromUserId.
 */
interface Passed {
  dialogId: number;
  callId: string;
  reason: string;
  fromUserId: number;
  voiceSessionId?: string;
  userIds: number[];
}

const running = sharedTestService();
let pass: (milliseconds: number) => void;
beforeAll(async () => {
  // Time has to be held before a call sets its timers, and the nodes have to be open before
  // anybody joins.
  pass = holdTime(running.service);
  await voiceOf(running.service).nodes.open();
});

/**
 * Gives an object and not the bare id, so that it can serve as the scope of a guest and be spread
 * into payloads.
 */
const pairOf = async (one: Client, other: Client) => {
  const { id: dialogId } = await one.post<Dialog>(`/dm/dialog/${other.id}`);
  return { dialogId };
};
const groupOf = async (one: Client, ...others: Client[]) => {
  const participantIds = others.map(({ id }) => id);
  const { id: dialogId } = await one.post<Dialog>("/dm/group-dialog", { participantIds });
  return { dialogId };
};
/** Places a call as clients do: the invitation first, then the join. */
async function call(client: Client, dialog: { dialogId: number }, callId = "42") {
  // Both requests use one connection. The invitation opens the call with its id and caller, and
  // the join then finds it open.
  const connection = await client.connect();
  connection.emit("dm.voice.invite", { ...dialog, callType: "audio", callId });
  return aGuest(client, dialog, { connection, callId });
}
const heard = (connection: Connection): string[] => connection.received.map(({ event }) => event);

test("one calls, the other answers, and both hear the end", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const dialog = await pairOf(anna, boris);
  // The phone will answer; the tablet only rings and never gets a session.
  const [phone, tablet] = [await boris.connect(), await boris.connect()];
  phone.emit("dm.join", dialog);
  const caller = await call(anna, dialog);
  expect(await phone.next("dm.voice.invite")).toMatchObject({
    ...dialog,
    fromUserId: anna.id,
    fromUser: { username: "Анна" },
    callId: "42",
    callType: "audio",
  });
  await phone.next<Passed>(`dm:${dialog.dialogId}:voice.users`, ({ callId }) => callId === "42");

  // The dialog has a call already, so the id given here is ignored and the callee lands in 42.
  const callee = await aGuest(boris, dialog, { connection: phone, callId: "of another call" });
  expect(callee.joined).toMatchObject({ callId: "42", userIds: [anna.id, boris.id] });
  expect(callee.joined.states).toHaveLength(2);
  phone.emit("dm.voice.accept", { ...dialog, callId: "42" });
  await caller.connection.next("dm.voice.accept");
  // Without a session the tablet can hear the answer only under the name that carries the dialog,
  // which goes to all clients of the user.
  await tablet.next(`dm:${dialog.dialogId}:voice.accept`);

  // Joining again just reads the lists.
  const microphone = await callee.send("audio");
  const again = await aGuest(boris, dialog, { connection: phone });
  expect(again.joined.voiceSessionId).toBe(callee.joined.voiceSessionId);
  // The track begun before the second join can still be paused, so that join has kept the session
  // and what it sends.
  expect(await callee.ask("pauseProducer", { producerId: microphone })).toEqual({});

  // Whoever reconnects leaves first, so the other hears nothing for a while.
  await caller.connection.next<Passed>("dm.voice.users", ({ userIds }) => userIds.length === 2);
  // In a pair this doesn't end the call yet but starts the wait for his return; joining again has
  // to cancel it.
  await callee.ask("leave");
  const back = await aGuest(boris, dialog, { connection: phone, callId: "42" });
  expect(back.joined.callId).toBe("42");
  // Far longer than that wait: had the join left the timer running, the call would be over before
  // the next leave.
  pass(60_000);
  await back.ask("leave");
  // The wait begins anew with the second leave: after 4900 ms nothing has ended, and 100 more make
  // the 5000 at which it does.
  pass(4900);
  await caller.connection.settled();
  expect(heard(caller.connection)).not.toContain("dm.voice.end");
  pass(100);
  // The end names the session of the one who hears it, here the caller's own, so that a later stay
  // isn't ended by it.
  expect(await caller.connection.next("dm.voice.end")).toMatchObject({
    callId: "42",
    reason: "ended",
    voiceSessionId: caller.joined.voiceSessionId,
  });
  // Ending the call has also taken the caller out of the room, though she never left herself.
  expect(await caller.ask("outputMute", { outputMuted: true })).toEqual({ error: "Not in call" });
});

test("in a group each answers for himself, and nobody rings for ever", async () => {
  const [anna, boris, vera, gleb, dina] = await running.people(
    "Анна",
    "Борис",
    "Вера",
    "Глеб",
    "Дина",
  );
  const dialog = await groupOf(anna, boris, vera, gleb);
  const rings = `dm:${dialog.dialogId}:voice`;
  const [ofBoris, ofVera, ofGleb, ofDina] = [
    await boris.connect(),
    await vera.connect(),
    await gleb.connect(),
    await dina.connect(),
  ];
  const caller = await call(anna, dialog);
  for (const phone of [ofBoris, ofVera, ofGleb]) await phone.next("dm.voice.invite");

  // Boris's refusal goes to himself, the caller and those in the room. Gleb, who still rings,
  // mustn't hear it, which is checked further down.
  ofBoris.emit("dm.voice.reject", { ...dialog, reason: "rejected", callId: "42" });
  expect(await caller.connection.next("dm.voice.reject")).toMatchObject({
    reason: "rejected",
    fromUserId: boris.id,
  });
  // This tablet comes after the invitation and stays out of the call, so it stands for Vera's
  // other devices.
  const tablet = await vera.connect();
  await aGuest(vera, dialog, { connection: ofVera });
  ofVera.emit("dm.voice.accept", dialog);
  const answered = await tablet.next<Passed>(`${rings}.end`);
  expect(answered).toMatchObject({ callId: "42", reason: "answered" });
  // In a group the other devices are stopped by an end without a session; with one it would be
  // meant for the device that talks.
  expect(answered.voiceSessionId).toBeUndefined();
  await caller.connection.next("dm.voice.accept");

  await anna.post(`/dm/dialog/${dialog.dialogId}/participants`, { participantIds: [dina.id] });
  // The same call goes on: Vera is in the room and Gleb rings already, so neither is called again,
  // but Dina is.
  caller.connection.emit("dm.voice.invite", { ...dialog, callType: "audio", callId: "42" });
  await ofDina.next("dm.voice.invite");
  await anna.delete(`/dm/dialog/${dialog.dialogId}/participants/${dina.id}`);
  // Dina hasn't answered, so her removal from the dialog has to end the ringing.
  await ofDina.next(`${rings}.end`);

  // Глеб alone still rings: he has heard none of this, but hears that time is up.
  pass(64_900);
  await ofGleb.settled();
  expect(heard(ofGleb)).not.toContain(`${rings}.reject`);
  // Together 65,000 ms since the first invitation, when its timer expires those it called who
  // still ring. The event names Anna, who invited them.
  pass(100);
  expect(await ofGleb.next(`${rings}.reject`)).toMatchObject({
    reason: "ring_expired",
    fromUserId: anna.id,
  });

  // Vera is talking, so removal dismisses her session and takes her out of the room, and her next
  // request is refused.
  await anna.delete(`/dm/dialog/${dialog.dialogId}/participants/${vera.id}`);
  expect(await ofVera.next("dm.voice.end")).toMatchObject({ callId: "42" });
  expect(await ofVera.ask("dm.voice.createTransport", { ...dialog, direction: "send" })).toEqual({
    error: "Not in call",
  });
});

test("a caller who goes or never comes lets nobody ring", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const dialog = await pairOf(anna, boris);
  const phone = await boris.connect();
  const ended = `dm:${dialog.dialogId}:voice.end`;

  const caller = await call(anna, dialog, "hung up");
  await phone.next("dm.voice.invite");
  // One of his devices can't answer. The others ring on, and have to hear the end.
  phone.emit("dm.voice.end", { ...dialog, callId: "hung up", reason: "failed" });
  // Boris is neither the caller nor in the room, so his failure changes nothing. It has to be
  // handled before the caller leaves, or it would meet no call.
  await phone.settled();
  // She was alone in the room, so the call ends at once, without the wait for a return.
  await caller.ask("leave");
  expect(await phone.next(ended)).toMatchObject({ callId: "hung up", reason: "ended" });

  const invitation = { ...dialog, callType: "audio" };
  caller.connection.emit("dm.voice.invite", { ...invitation, callId: "failed" });
  // The caller fails before joining and there is no room yet, so the call ends directly.
  caller.connection.emit("dm.voice.end", { ...dialog, callId: "failed", reason: "failed" });
  expect(await phone.next(ended)).toMatchObject({ callId: "failed" });

  // He has answered before she was in herself.
  caller.connection.emit("dm.voice.invite", { ...invitation, callId: "answered" });
  // The invitation to the failed call was never read, so the id picks the right one.
  await phone.next("dm.voice.invite", ({ callId }: Passed) => callId === "answered");
  const callee = await aGuest(boris, dialog, { connection: phone, callId: "answered" });
  caller.connection.emit("dm.voice.end", { ...dialog, callId: "answered", reason: "failed" });
  await caller.connection.settled();
  // With Boris in the room, her failure counts as leaving: he waits for 5000 ms, and then the end
  // reaches his session.
  pass(5000);
  const { voiceSessionId } = callee.joined;
  expect(await phone.next("dm.voice.end")).toMatchObject({ callId: "answered", voiceSessionId });

  caller.connection.emit("dm.voice.invite", { ...invitation, callId: "lost" });
  await phone.next("dm.voice.invite", ({ callId }: Passed) => callId === "lost");
  // Nobody joins this call, so the timer set by the invitation ends it once the caller is overdue.
  pass(15_000);
  await phone.next(ended, ({ callId }: Passed) => callId === "lost");
});

test("a call that is moved away and back at once keeps its people", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const dialog = await pairOf(anna, boris);
  // Nobody is invited; whichever join comes first opens the call under a random id.
  const guests = await Promise.all([aGuest(anna, dialog), aGuest(boris, dialog)]);
  const { calls, nodes } = voiceOf(running.service);
  const room = calls.rooms.get(dialog.dialogId)!;
  // From the last node to the first, with no time for anybody to follow in between.
  for (const node of nodes.all.toReversed()) calls.migrate(room, node, "manual_admin");
  // On the other node they are sent back to where they were.
  for (const guest of guests) {
    const { voiceSessionId } = guest.joined;
    const back = await guest.ask<Joined>("join", { voiceSessionId });
    // A plain second join would give back the old session. Here the members are expected after the
    // move, so each is seated anew.
    expect(back.voiceSessionId).not.toBe(voiceSessionId);
  }
  // Long enough for a deadline on those expected to pass; whoever has joined again must not be
  // dropped by it.
  pass(60_000);
  for (const guest of guests) {
    expect(await guest.ask("outputMute", { outputMuted: true })).toEqual({});
  }
});

test("blocking somebody ends the call with him, whether it rings or runs", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const dialog = await pairOf(anna, boris);
  const phone = await boris.connect();
  const caller = await call(anna, dialog);
  await phone.next("dm.voice.invite");
  await boris.post(`/friends/block/${anna.id}`);
  await phone.next(`dm:${dialog.dialogId}:voice.end`);
  await caller.connection.next("dm.voice.end");

  // Only her calls to him are unwanted.
  const callee = await aGuest(anna, dialog, { connection: await anna.connect() });
  expect(callee.joined).toHaveProperty("error");
  const host = await call(boris, dialog, "his own");
  // A block is looked at only while there is no room. Boris has opened one, so Anna may join
  // although he blocks her.
  const guest = await aGuest(anna, dialog);
  expect(guest.joined.userIds).toHaveLength(2);
  await anna.post(`/friends/block/${boris.id}`);
  for (const { connection } of [host, guest]) await connection.next("dm.voice.end");
  expect(await guest.ask("outputMute", { outputMuted: true })).toEqual({ error: "Not in call" });
});

test("calls come from participants who aren't blocked, and take along only their own", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  const pair = await pairOf(anna, boris);
  const group = await groupOf(anna, boris, vera);
  const phone = await boris.connect();

  const stranger = await call(vera, pair);
  expect(stranger.joined).toEqual({ error: "Не найдено." });
  const upgrade = { ...group, callType: "audio", upgradeFromDialogId: pair.dialogId };
  const invited = () =>
    phone.next<{ callId: string; upgradeFromDialogId?: number }>("dm.voice.invite");
  stranger.connection.emit("dm.voice.invite", { ...upgrade, callId: "theirs" });
  // Vera has no part in the pair, so the group still rings but the reference to the pair is
  // dropped.
  expect((await invited()).upgradeFromDialogId).toBeUndefined();
  // Ends her call first. Otherwise Anna's invitation would fall into it under the id theirs, and
  // Boris, still ringing, wouldn't be called again.
  stranger.connection.emit("dm.voice.end", { ...group, callId: "theirs" });
  await stranger.connection.settled();
  const own = await anna.connect();
  own.emit("dm.voice.invite", { ...upgrade, callId: "own" });
  expect(await invited()).toMatchObject({ callId: "own", upgradeFromDialogId: pair.dialogId });

  await boris.post(`/friends/block/${anna.id}`);
  expect((await call(anna, pair)).joined).toEqual({
    error: "Пользователь не принимает от вас звонки.",
  });
  await phone.settled();
  // Counts on next having taken out both earlier invitations, so one found here could only come
  // from the blocked caller.
  expect(heard(phone)).not.toContain("dm.voice.invite");
});
