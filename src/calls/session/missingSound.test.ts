/*
 * Plays two calls against a fake service and clock to check how missing sound is noticed and
 * mended. The first loses the announcement of a microphone and expects one more join to find it;
 * the second delivers no sound and counts the ICE restarts. Both rely on sentSince giving only
 * what was sent since it was last asked.
 */
import { expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aCall } from "../aCall.testing";

test("whoever is there and can't be heard is looked for in the room's own lists", async () => {
  const { store, gateway, service, pass, now, callId } = aCall();
  void store.getState().startOutgoingCall("audio", 5);
  await settled(30);
  const producers = [{ producerId: "audio-2", userId: 2, kind: "audio" }];
  service.answers["dm.voice.join"] = () => ({ userIds: [1, 2], producers });
  // The announcement of his microphone was lost.
  gateway.receive("dm.voice.users", { dialogId: 5, userIds: [1, 2] });
  // Empties the record, so that the join that opened the call isn't counted below.
  service.sentSince();
  // Two seconds is the first wait before the lists are read.
  await pass(2000);
  await settled(10);
  expect(now().remoteStreams).toMatchObject([{ userId: 2 }]);
  // Else it would count as a new join, and throw out the device on which the user has gone on meanwhile.
  const payload = { voiceSessionId: `session of ${callId()}` };
  expect(service.sentSince("dm.voice.join")).toMatchObject([{ payload }]);
  await pass(30_000);
  expect(service.sentSince("dm.voice.join")).toEqual([]);
});

test("who hears nothing gets another way to the server, but none that is being looked for begins anew", async () => {
  const { store, gateway, transports, service, showsPeople, pass } = aCall();
  service.answers["dm.voice.restartIce"] = () => ({});
  const restarts = () => service.sentSince("dm.voice.restartIce").length;
  void store.getState().startOutgoingCall("audio", 5);
  await settled(30);
  showsPeople(5, [1, 2]);
  for (const transport of transports) {
    // Empty statistics add up to 0 bytes, so no sound ever seems to arrive.
    Object.assign(transport, { getStats: () => Promise.resolve(new Map()) });
    transport.tell("connected");
  }
  await pass(20_000);
  expect(restarts(), "the other one has no microphone").toBe(0);
  const producer = { producerId: "audio-2", userId: 2, kind: "audio" };
  gateway.receive("dm.voice.newProducer", { dialogId: 5, ...producer });
  await pass(20_000);
  // One warning restarts both transports. The first sound is given 12 seconds, and a second
  // warning needs 15 more, so 20 seconds hold just one.
  expect(restarts()).toBe(2);
  for (const transport of transports) transport.tell("disconnected");
  // These are two new restarts, brought on by the disconnect itself.
  expect(restarts()).toBe(2);
  await pass(60_000);
  expect(restarts()).toBe(0);
});
