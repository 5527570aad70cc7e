/*
 * Checks how often a room tries to join by itself and what the user reads meanwhile, with a clock
 * that the tests move on. `failed` stays false as long as another try is to come and turns true
 * when it is up to the user. The service's answers are swapped to refuse, and the gateway is made
 * unreachable to cut the line.
 */
import { expect, test } from "vitest";
import { aVoiceRoom } from "./aVoiceRoom.testing";

test("who is turned away is left to ask again, however often the connection is made anew", async () => {
  const { service, gateway, room, join, pass, state } = aVoiceRoom();
  const answer = service.answers["voice.join"]!;
  service.answers["voice.join"] = () => ({ error: "Канал заполнен." });
  await join(5);
  // The reason is shown already, yet `failed` is false: the second of the two joins counted below
  // is still due.
  expect(state()).toMatchObject({ error: "Канал заполнен.", failed: false });
  await pass(60_000);
  expect(service.sentSince("voice.join")).toHaveLength(2);
  void room.startVoice();
  await pass(60_000);
  expect(service.sentSince("voice.join"), "after a press as many as at first").toHaveLength(2);

  service.answers["voice.join"] = answer;
  // The service would now take him in, but a new connection alone must not use up that chance for
  // him; only the press does.
  gateway.disconnect();
  gateway.connect();
  await pass(10_000);
  expect(state()).toMatchObject({ connected: false, error: "Канал заполнен.", failed: true });
  expect(service.rooms()).toEqual([]);
  await room.startVoice();
  expect(state()).toMatchObject({ connected: true, error: null, failed: false });
});

test.each([
  { who: "who was in", wasIn: true, told: "Соединение потеряно. Переподключаемся..." },
  { who: "who wanted in", wasIn: false, told: "Не вошли." },
])("$who joins with the connection, however long it was away", async ({ wasIn, told }) => {
  const { service, gateway, join, pass, state } = aVoiceRoom();
  if (wasIn) await join(5);
  service.unreachable.add(gateway.url);
  gateway.disconnect();
  // Here the join begins with the gateway already gone, so there is no earlier session to speak of
  // as lost.
  if (!wasIn) await join(5);
  await pass(1000);
  expect(state().error).toBe(told);
  await pass(120_000);
  expect(state()).toMatchObject({ connected: false, error: "Не вошли.", failed: true });
  service.unreachable.clear();
  gateway.connect();
  await pass(1000);
  expect(state()).toMatchObject({ connected: true, error: null, failed: false });
});

test("what was lost in one room is no loss in the next", async () => {
  const { service, room, join, pass, state } = aVoiceRoom();
  await join(5);
  // Leaves a pending reconnect behind in room 5. Room 6 must still get the usual two joins and the
  // text of a failed entry, not that of a lost connection.
  room.recovery.triggerVoiceReconnect("Связь потеряна.");
  service.answers["voice.createTransport"] = () => ({ error: "Not in channel" });
  service.sentSince();
  await join(6);
  await pass(60_000);
  expect(service.sentSince("voice.join")).toHaveLength(2);
  expect(state()).toMatchObject({ error: "Не вошли.", failed: true });
  expect(service.rooms(), "nobody sees him there").toEqual([]);
});
