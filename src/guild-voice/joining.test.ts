/*
 * Plays one press on a channel against a fake service and checks the room's state, the voice
 * store, the log and the exact order of requests. The join answer is wrapped before the press, so
 * that there is also another member's audio to receive.
 */
import { expect, test } from "vitest";
import { aRoom, aVoiceChannel, GATEWAY, settled } from "./aRoom";
import type { AVoiceSocket } from "./aVoiceService";
import type { CallHud } from "../voice/callHud";

const NODE = "https://msk-1.velmora.test";

test("a press on a channel ends calls, joins, publishes and receives, in one go", async () => {
  const { room, service, voice, state, pick, log } = aRoom();
  const join = service.answers["voice.join"]!;
  // The second producer has no producerId: the single stream and single voice.consume expected
  // below show that it is passed over.
  service.answers["voice.join"] = (payload, socket) => ({
    ...(join(payload, socket) as object),
    producers: [{ producerId: "audio-2", userId: 2, kind: "audio" }, { userId: 2 }],
  });
  pick(5);
  await settled();
  expect(state()).toMatchObject({ connected: true, connecting: false, error: null, users: [1, 2] });
  expect(voice.getState()).toMatchObject({ voiceConnected: true, voiceUserIds: [1, 2] });
  expect(state().remoteStreams).toMatchObject([{ userId: 2 }]);
  expect(log).toEqual(["close calls for 5"]);
  const sent = service.sentSince();
  // A mediasoup transport connects on first use, hence one voice.connectTransport while producing
  // and another while consuming.
  expect(sent.map(({ event }) => event)).toEqual([
    "voice.join",
    "voice.createTransport",
    "voice.createTransport",
    "voice.connectTransport",
    "voice.produce",
    "voice.consume",
    "voice.connectTransport",
    "voice.resumeConsumer",
    "voice.outputMute",
  ]);
  expect(sent.every(({ payload }) => payload.channelId === 5)).toBe(true);
  expect(sent[0]!.payload.preferredNodeIds).toEqual(["msk-1"]);
  expect(room.session.joining).toBeNull();
});
