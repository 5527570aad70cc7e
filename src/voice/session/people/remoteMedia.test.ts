/*
 * Drives a whole voice room whose gateway, service and clock are in the test's hands. The tests
 * send gateway events in, replace the service's answers, and read the outcome from the room's
 * state, its consumers and the requests it sent. Announcements start work that goes on in the
 * background, so a test has to let it settle, or pass time, before it looks.
 */
import { expect, test } from "vitest";
import { settled } from "../../../core/aClock.testing";
import { aVoiceRoom } from "../aVoiceRoom.testing";

type Room = ReturnType<typeof aVoiceRoom>;

/**
 * The kind follows from the id: "audio-screen" is audio, "screen" and "camera" are video. Without
 * a tag appData is null, and the room has to go by the kind alone.
 */
const announce = (room: Room, producerId: string, mediaTag?: string, userId = 2): void => {
  const kind = /audio/.test(producerId) ? "audio" : "video";
  room.gateway.receive("voice.newProducer", {
    channelId: 5,
    producerId,
    userId,
    kind,
    appData: mediaTag ? { mediaTag } : null,
  });
};

/** Which producers the streams of a list carry, by member. */
function heard(room: Room, list: "remoteStreams" | "remoteScreenAudioStreams" | "remotePictures") {
  // The state holds only streams, so a track is traced back to its producer by identity with a
  // consumer's track. One that no consumer holds shows up as undefined.
  const { consumers } = room.room.remoteMedia;
  const producerOf = (track: MediaStreamTrack): string | undefined =>
    [...consumers.values()].find((consumer) => consumer.track === track)?.producerId;
  return room
    .state()
    [list].map(({ userId, stream }) => [userId, ...stream.getTracks().map(producerOf)]);
}

async function joined(): Promise<Room> {
  const room = aVoiceRoom();
  await room.join(5);
  // Empties the record of sent requests, so that later counts leave out those of the join.
  room.service.sentSince();
  return room;
}

test("a member is seen with his screen while he shares one, else with his camera", async () => {
  const room = await joined();
  announce(room, "audio-voice");
  announce(room, "screen", "screen");
  // Comes after the screen and must not take its place, though it is received and kept for later.
  announce(room, "camera");
  announce(room, "audio-screen", "screen-audio");
  announce(room, "camera-3", "camera", 3);
  await settled();
  expect(heard(room, "remoteStreams")).toEqual([[2, "audio-voice"]]);
  expect(heard(room, "remoteScreenAudioStreams")).toEqual([[2, "audio-screen"]]);
  expect(heard(room, "remotePictures")).toEqual([
    [2, "screen"],
    [3, "camera-3"],
  ]);
  expect(room.state().remoteScreenVideoUserIds).toEqual([2]);

  const [voice] = room.state().remoteStreams;
  const [, picture] = room.state().remotePictures;
  room.gateway.receive("voice.producerClosed", { producerId: "screen" });
  room.gateway.receive("voice.producerClosed", { producerId: "audio-screen" });
  // The camera is back without a new announcement. It now stands behind member 3, hence
  // toContainEqual and the index 1 below.
  expect(heard(room, "remotePictures")).toContainEqual([2, "camera"]);
  expect(room.state()).toMatchObject({
    remoteScreenAudioStreams: [],
    remoteScreenVideoUserIds: [],
  });
  // Compared by identity: an equal but new stream would make a player start over.
  expect(room.state().remoteStreams[0]!.stream, "goes on playing").toBe(voice!.stream);
  expect(room.state().remotePictures[1]!.stream).toBe(picture!.stream);

  // The first consumer is that of "audio-voice", which was announced first, so its end empties the
  // voices.
  const [consumerId] = [...room.room.remoteMedia.consumers.keys()];
  room.gateway.receive("voice.consumerClosed", { consumerId });
  expect(room.state().remoteStreams).toEqual([]);
});

test("each producer is received once, however often it is named", async () => {
  const room = await joined();
  const { consumeProducer } = room.room.remoteMedia;
  announce(room, "camera");
  announce(room, "camera");
  // These calls meet the announced ones still under way; the announcement after them meets the
  // same request or its finished consumer. All must end in one request.
  await Promise.all([consumeProducer("camera"), consumeProducer("camera")]);
  announce(room, "camera");
  await settled();
  expect(room.room.remoteMedia.consumers.size).toBe(1);
  expect(room.service.sentSince("voice.consume")).toHaveLength(1);
});

test("what can't be received yet is asked for again, six times, and nothing else is", async () => {
  const room = await joined();
  // Only the camera's refusal is of the kind that passes; the one for "audio" is final and must
  // not be repeated.
  room.service.answers["voice.consume"] = ({ producerId }) => ({
    error: producerId === "camera" ? "Cannot consume yet" : "Нет прав.",
  });
  announce(room, "camera");
  announce(room, "audio");
  const times: number[] = [];
  const start = room.clock.now();
  for (let step = 0; step < 150; step += 1) {
    await room.pass(100);
    if (room.service.sentSince("voice.consume").length > 0) times.push(room.clock.now() - start);
  }
  // The 100 is the first ask, noted at the end of its step. Six more follow at growing gaps, from
  // 500 up to 3100 ms, and the rest of the 15 000 ms brings none.
  expect(times).toEqual([100, 600, 1700, 3300, 5400, 8000, 11_100]);

  // Having given up does not bar the producer: a new announcement starts over. Its end then has to
  // stop the pending repeats, so 5000 ms pass without a request.
  announce(room, "camera");
  await settled();
  room.gateway.receive("voice.producerClosed", { producerId: "camera" });
  room.service.sentSince();
  await room.pass(5000);
  expect(room.service.sentSince("voice.consume")).toEqual([]);
});

test.each(["voice.consume", "voice.resumeConsumer"])(
  "a member is heard though %s got no answer in time",
  async (event) => {
    const room = await joined();
    const { answers } = room.service;
    const answer = answers[event];
    let goOn = (): void => {};
    // Holds the request open. A repeat replaces goOn, so the call below releases the latest one
    // only, with an empty reply.
    answers[event] = () => new Promise<void>((resolve) => (goOn = resolve));
    announce(room, "audio");
    await room.pass(10_000);
    // Some events may have no answer set beforehand; for these the entry is removed again.
    if (answer) answers[event] = answer;
    else delete answers[event];
    goOn();
    room.service.sentSince();
    await room.pass(1000);
    // One resume within a second of the release, and no new consume in the 20 seconds after it:
    // the room recovers without receiving the producer twice.
    expect(room.service.sentSince("voice.resumeConsumer")).toHaveLength(1);
    await room.pass(20_000);
    expect(heard(room, "remoteStreams")).toEqual([[2, "audio"]]);
    expect(room.service.sentSince("voice.consume")).toEqual([]);
  },
);

test("a producer that ends while it is asked for, or with the session, leaves no picture", async () => {
  const room = await joined();
  announce(room, "camera");
  // Arrives before the consuming has settled, so the result that comes later must be thrown away.
  room.gateway.receive("voice.producerClosed", { producerId: "camera" });
  await settled();
  expect(room.state().remotePictures).toEqual([]);

  announce(room, "camera");
  // The same race, with the end of the session in place of the producer's.
  room.room.cleanup(true);
  await settled();
  expect(room.state().remotePictures).toEqual([]);
  expect(room.room.remoteMedia.consumers.size).toBe(0);
});

test("one who joins misses nobody who came or went while he waited for his microphone", async () => {
  const room = aVoiceRoom();
  const join = room.service.answers["voice.join"]!;
  const producers = [
    { producerId: "audio-2", userId: 2, kind: "audio" },
    { producerId: "audio-3", userId: 3, kind: "audio" },
  ];
  room.service.answers["voice.join"] = (...request) => ({
    ...(join(...request) as object),
    producers,
  });
  // The room publishes its microphone while it joins, so events sent from here arrive after the
  // join's answer but before the join is done. Member 3 goes and member 4 comes in that gap, and
  // the older list in the answer must not undo either.
  const produce = room.service.answers["voice.produce"]!;
  room.service.answers["voice.produce"] = (...request) => {
    room.gateway.receive("voice.producerClosed", { producerId: "audio-3" });
    // Members come in three shapes, an object with userId, one with a textual id and a bare
    // number, and end up as 1, 2 and 4.
    room.gateway.receive("voice.users", { channelId: 5, users: [{ userId: 1 }, { id: "2" }, 4] });
    announce(room, "audio-4", "audio", 4);
    return produce(...request);
  };
  await room.join(5);
  expect(room.state().users).toEqual([1, 2, 4]);
  // Sets, because the order in which the two streams arrive does not matter.
  expect(new Set(heard(room, "remoteStreams"))).toEqual(
    new Set([
      [2, "audio-2"],
      [4, "audio-4"],
    ]),
  );
});
