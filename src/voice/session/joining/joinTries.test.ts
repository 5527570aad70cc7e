/*
 * Plays through the ways a join can fail, be cut off or come back, and checks when the room joins
 * by itself and when it waits for a press. Time, line, devices and answers are all in the test's
 * hands: `pass` lets the clock run with its timers, `sleep` stands for a machine that was off, and
 * `unreachable` keeps the gateway from connecting. The count of `voice.join` is the measure
 * throughout, and since `sentSince` starts afresh with each call, the order of those calls
 * matters.
 */
import { expect, test } from "vitest";
import { aVoiceRoom } from "../aVoiceRoom.testing";

test("who is turned away is left to ask again, however often the connection is made anew", async () => {
  const { service, gateway, room, join, pass, state } = aVoiceRoom();
  // Kept so that the service can be made willing again further down.
  const answer = service.answers["voice.join"]!;
  service.answers["voice.join"] = () => ({ error: "Канал заполнен." });
  await join(5);
  // Not `failed` yet, since one more try follows by itself; the two joins counted after a minute
  // are the first and that one.
  expect(state()).toMatchObject({ error: "Канал заполнен.", failed: false });
  await pass(60_000);
  expect(service.sentSince("voice.join")).toHaveLength(2);
  void room.startVoice();
  await pass(60_000);
  expect(service.sentSince("voice.join"), "after a press as many as at first").toHaveLength(2);

  // From here a join would succeed, so staying out proves that none was sent by the new
  // connection.
  service.answers["voice.join"] = answer;
  gateway.disconnect();
  gateway.connect();
  await pass(10_000);
  expect(state()).toMatchObject({ connected: false, error: "Канал заполнен.", failed: true });
  expect(service.rooms()).toEqual([]);
  await room.startVoice();
  expect(state()).toMatchObject({ connected: true, error: null, failed: false });
});

/**
 * The state of one who has to press again. He is muted as well, so that nothing opens his
 * microphone without him.
 */
const ASKED = { connected: false, muted: true, error: "Не вошли.", failed: true };

// Both sides of the limit of 180,000 ms: 170 seconds away still brings him back unmuted, 200
// seconds leaves it to him. The press at the end works in either case.
test.each([
  { awayMs: 170_000, outcome: { connected: true, muted: false, error: null, failed: false } },
  { awayMs: 200_000, outcome: ASKED },
])(
  "who was in is brought back for three minutes: after $awayMs ms",
  async ({ awayMs, outcome }) => {
    const { service, gateway, room, join, pass, state } = aVoiceRoom();
    await join(5);
    service.unreachable.add(gateway.url);
    gateway.disconnect();
    await pass(awayMs);
    service.unreachable.clear();
    gateway.connect();
    await pass(20_000);
    expect(state()).toMatchObject(outcome);
    await room.startVoice();
    expect(state().connected).toBe(true);
  },
);

// He was never in, so there is no session to bring back. The 20 seconds without a gateway use up
// his attempt, and the connection's return changes nothing.
test("who wanted in reads that he is not, and nothing joins by itself any more", async () => {
  const { service, gateway, join, pass, state } = aVoiceRoom();
  service.unreachable.add(gateway.url);
  gateway.disconnect();
  await join(5);
  await pass(20_000);
  service.unreachable.clear();
  gateway.connect();
  await pass(20_000);
  expect(state()).toMatchObject(ASKED);
});

test.each(["the connection seems to stand", "the connection is gone", "the user is still asked"])(
  "a machine that wakes after hours opens nothing where %s",
  async (how) => {
    const { service, gateway, devices, join, pass, sleep, state } = aVoiceRoom();
    // A promise that never settles keeps the join waiting at the microphone for the whole sleep.
    if (how === "the user is still asked") devices.getUserMedia = () => new Promise(() => {});
    await join(5);
    // Two hours, far beyond the three minutes in which a session is brought back.
    sleep(7_200_000);
    if (how !== "the connection seems to stand") gateway.disconnect();
    gateway.connect();
    // Throws away the first join, so the empty list at the end speaks only of the time after
    // waking.
    service.sentSince();
    await pass(20_000);
    expect(state()).toMatchObject(ASKED);
    expect(service.sentSince("voice.join")).toEqual([]);
  },
);

test("who has gone on with another device is not brought back here, and reads why", async () => {
  const { service, gateway, room, join, pass, state } = aVoiceRoom();
  const answer = service.answers["voice.join"]!;
  await join(5);
  const { voiceSessionId } = room.session;
  service.sentSince();
  const error = "Вы подключились с другого устройства.";
  // Refuses only a join that names the earlier session, as a reconnect does. A press sends no such
  // id and gets the normal answer, which is why the last step succeeds.
  service.answers["voice.join"] = (payload, socket) =>
    payload.voiceSessionId ? { error } : answer(payload, socket);
  gateway.disconnect();
  gateway.connect();
  await pass(60_000);
  expect(state()).toMatchObject({ ...ASKED, error });
  // Exactly one join in a whole minute: this refusal is final and not tried again.
  expect(service.sentSince("voice.join")).toMatchObject([{ payload: { voiceSessionId } }]);
  await room.startVoice();
  expect(state()).toMatchObject({ connected: true, error: null });
});

test("a join ends over a connection that stands, or begins anew", async () => {
  const { gateway, devices, room, join, pass, state } = aVoiceRoom();
  const open = devices.getUserMedia.bind(devices);
  let allow = (): void => {};
  // The first question waits for `allow` and then puts the real function back, so a second join
  // opens the microphone without asking.
  devices.getUserMedia = async () => {
    await new Promise<void>((resolve) => (allow = resolve));
    devices.getUserMedia = open;
    return open();
  };
  await join(5);
  gateway.disconnect();
  // The permission arrives after the line has gone. The microphone is there, but the session must
  // not count as connected until the gateway is back.
  allow();
  await pass(1000);
  expect(state().connected).toBe(false);
  gateway.connect();
  await pass(5000);
  expect(state()).toMatchObject({ connected: true, muted: false, microphoneOn: true });
  expect(room.producers.get("microphone")).toMatchObject({ paused: false });
});

test("a way to the others that broke while the user was asked for his microphone is looked for again", async () => {
  const { service, devices, transports, join, pass, state } = aVoiceRoom();
  let refuse = (): void => {};
  devices.getUserMedia = () =>
    new Promise((_, reject) => {
      refuse = () => reject(new DOMException("refused", "NotAllowedError"));
    });
  await join(5);
  // Calls the transport's own listener, as the library would when the path breaks.
  const fail = (): void => transports[0]!.handlers.get("connectionstatechange")!("failed" as never);
  // The failure comes while the join still waits for the user's answer, and so before the room is
  // connected. It must not be forgotten: the restart is expected as soon as the refusal lets the
  // join finish.
  fail();
  refuse();
  await pass(100);
  expect(state()).toMatchObject({ connected: true, microphoneOn: false });
  const { id: transportId } = transports[0]!;
  expect(service.sentSince("voice.restartIce")).toMatchObject([{ payload: { transportId } }]);
  // The same transport fails again right after its restart, and now a whole new join is expected
  // instead.
  fail();
  await pass(3000);
  expect(service.sentSince("voice.join"), "it was in vain").toHaveLength(1);
});

test("who talked is heard again, though the line went once more while he was brought back", async () => {
  const { service, gateway, join, pass, state } = aVoiceRoom();
  await join(5);
  const produce = service.answers["voice.produce"]!;
  // The service never answers, so the reconnect hangs just where the microphone would be sent.
  service.answers["voice.produce"] = () => new Promise(() => {});
  gateway.disconnect();
  gateway.connect();
  await pass(3000);
  service.answers["voice.produce"] = produce;
  service.unreachable.add(gateway.url);
  // The second break hits that unfinished reconnect. That he was talking must be remembered from
  // the first session, or he would come back muted.
  gateway.disconnect();
  await pass(15_000);
  service.unreachable.clear();
  gateway.connect();
  await pass(20_000);
  expect(state()).toMatchObject({ connected: true, muted: false, microphoneOn: true, error: null });
});

test("what was lost in one room is no loss in the next", async () => {
  const { service, room, join, pass, state } = aVoiceRoom();
  await join(5);
  // Room 5 is left with a reconnect pending. If that carried over, room 6 would be treated as a
  // lost session; instead it gets two joins, as a first entry does, and then gives up.
  room.recovery.triggerVoiceReconnect("Связь потеряна.");
  service.answers["voice.createTransport"] = () => ({ error: "Not in channel" });
  service.sentSince();
  await join(6);
  await pass(60_000);
  expect(service.sentSince("voice.join")).toHaveLength(2);
  expect(state()).toMatchObject({ error: "Не вошли.", failed: true });
  expect(service.rooms(), "nobody sees him there").toEqual([]);
});
