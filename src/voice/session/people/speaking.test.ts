/*
 * Checks speaking detection at two levels: the loudness rule alone, fed with made-up samples on a
 * counted clock, and the whole room, where sound levels are set per track and time moves only by
 * `pass` and `drawFrames`. The ticks of 200 ms decide when a mark can appear, so the steps between
 * the expectations matter.
 */
import { describe, expect, test } from "vitest";
import { aStream, aTrack } from "../aMediaDevice.testing";
import { settled } from "../../../core/aClock.testing";
import { aVoiceRoom } from "../aVoiceRoom.testing";
import { createLoudness } from "./loudness";

/** As many loud samples as it takes. */
function aSound(rms: number): Uint8Array {
  // 128 is silence in byte samples. For 0.2 the swing is 52 and the count 124 of 512, and sqrt(124
  // / 512) * 52 / 128 gives about 0.2 again. For 0 the swing is 0, and the count stays 0 instead
  // of dividing by it.
  const swing = Math.ceil(rms * 256);
  const count = swing && Math.round(512 * ((rms * 128) / swing) ** 2);
  return new Uint8Array(512).fill(128 + swing, 0, count).fill(128, count);
}

describe("a member's own loudness", () => {
  /** For how many of the ticks, 200 ms apart, he counts as speaking. */
  function marks(...parts: [rms: number, ticks: number][]): string {
    // One detector for all parts, since what it learnt in one part bears on the next.
    const loudness = createLoudness();
    let now = 1_000_000;
    return parts
      .map(([rms, ticks]) =>
        Array.from({ length: ticks }, () =>
          loudness.isSpeaking(aSound(rms), (now += 200)) ? "▮" : "·",
        ).join(""),
      )
      .join(" ");
  }

  // The word's mark outlasts its one loud tick by another. The louder hum is marked for 15 ticks,
  // which is 3 s, before it counts as background.
  test.each<[string, [number, number][], string]>([
    [
      "a word",
      [
        [0, 3],
        [0.2, 1],
        [0, 3],
      ],
      "··· ▮ ▮··",
    ],
    [
      "a whisper below every threshold",
      [
        [0, 3],
        [0.019, 3],
      ],
      "··· ···",
    ],
    [
      "a steady hum, which becomes the background",
      [
        [0.01, 50],
        [0.1, 20],
      ],
      `${"·".repeat(50)} ${"▮".repeat(15)}·····`,
    ],
  ])("%s", (_, parts, expected) => {
    expect(marks(...parts)).toBe(expected);
  });
});

test("who speaks is known while he is in the room", async () => {
  const { room, state, sound, gateway, join, pass } = aVoiceRoom();
  await join(5);
  const own = aTrack();
  room.speaking.registerAnalyser(1, aStream(own));
  gateway.receive("voice.newProducer", {
    channelId: 5,
    producerId: "audio-2",
    userId: 2,
    kind: "audio",
  });
  // Receiving takes several promises, and the remote stream exists only after them.
  await settled();
  await pass(200);
  expect(state().speakingIds.size).toBe(0);

  const theirs = state().remoteStreams[0]!.stream.getTracks()[0]!;
  sound.levels.set(theirs, 0.5);
  await pass(200);
  expect([...state().speakingIds]).toEqual([2]);
  const before = state().speakingIds;
  await pass(200);
  // The identity counts here: an unchanged set must not be replaced by an equal one.
  expect(state().speakingIds, "nothing to draw anew").toBe(before);

  gateway.receive("voice.producerClosed", { producerId: "audio-2" });
  await pass(200);
  expect(state().speakingIds.size, "gone in the middle of a word").toBe(0);
  // The other member's source is disconnected, while the own one goes on.
  expect([...sound.connected]).toEqual([own]);

  sound.levels.set(own, 0.5);
  await pass(200);
  expect([...state().speakingIds]).toEqual([1]);
  room.cleanup(true);
  expect(state().speakingIds.size).toBe(0);
  expect(sound.connected.size).toBe(0);
  await pass(1000);
  expect(state().speakingIds.size).toBe(0);
});

test("where somebody looks at it, no syllable is missed", async () => {
  let isWatched = false;
  const kind = { hearsEveryFrame: () => isWatched };
  const { room, state, sound, join, pass, drawFrames } = aVoiceRoom({}, kind);
  await join(5);
  const own = aTrack();
  room.speaking.registerAnalyser(1, aStream(own));
  sound.levels.set(own, 0.5);
  // Not watched, the next tick hangs on the timer, so frames alone bring none.
  drawFrames(2);
  expect(state().speakingIds.size).toBe(0);
  sound.levels.set(own, 0);
  isWatched = true;
  // The way to wait is chosen after each tick, so one more timed tick has to pass before frames
  // count. The sound is off meanwhile, so that this tick marks nobody.
  await pass(200);
  sound.levels.set(own, 0.5);
  drawFrames(1);
  expect([...state().speakingIds]).toEqual([1]);
});

test("who can't be listened to is heard all the same", async () => {
  const { state, sound, gateway, join } = aVoiceRoom();
  sound.context.createMediaStreamSource = () => {
    throw new DOMException("another sample rate", "NotSupportedError");
  };
  await join(5);
  const kind = "audio";
  gateway.receive("voice.newProducer", { channelId: 5, producerId: "audio-2", userId: 2, kind });
  await settled();
  // The failed analyser must neither end the session nor keep the stream from the state.
  expect(state()).toMatchObject({ connected: true, error: null, remoteStreams: [{ userId: 2 }] });
});
