/*
 * Runs the diagnostics against a fake `mediaDevices` and checks the order of the log texts as well
 * as the snapshots. The patch is installed once for all tests, so they share one registry; each
 * test sets `answer` to decide what a capture gives.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startMediaDiagnostics } from "./mediaDiagnostics";

/** The entries of the dev log, in order. */
let logged: string[];
let answer: () => Promise<MediaStream>;

class FakeTrack extends EventTarget {
  readyState = "live";
  enabled = true;
  muted = false;
  label = "";
  id = "platform-id";
  constructor(readonly kind: "audio" | "video") {
    super();
  }
  stop() {
    this.readyState = "ended";
  }
}

function aStream(...tracks: FakeTrack[]): MediaStream {
  return { getTracks: () => tracks } as unknown as MediaStream;
}

beforeAll(() => {
  // Looks `answer` up at each call, so a test can replace it after the methods were patched.
  const capture = () => answer();
  vi.spyOn(console, "info").mockReturnValue();
  Object.defineProperty(navigator, "mediaDevices", {
    value: { getUserMedia: capture, getDisplayMedia: capture },
  });
  startMediaDiagnostics();
  // The second start must change nothing: methods wrapped twice would log each capture twice.
  startMediaDiagnostics();
});

beforeEach(() => {
  logged = [];
  const log = (text: string) => void logged.push(text.replace("[MediaDiag] ", ""));
  vi.spyOn(console, "info").mockImplementation(log);
  vi.spyOn(console, "warn").mockImplementation(log);
});

test("a capture is followed until its tracks have ended, then forgotten", async () => {
  const microphone = new FakeTrack("audio");
  const camera = new FakeTrack("video");
  const stream = aStream(microphone, camera);
  answer = async () => stream;
  expect(await navigator.mediaDevices.getUserMedia({ audio: true })).toBe(stream);
  expect(logged).toEqual([
    "getUserMedia:start",
    "stream:registered",
    "snapshot:getUserMedia:success",
  ]);
  expect(window.__vlMediaDiag?.snapshot()).toMatchObject({
    activeStreamCount: 1,
    activeAudioTrackCount: 1,
    streams: [{ source: "getUserMedia", tracks: [{ kind: "audio" }, { kind: "video" }] }],
  });

  // Like a real track, the fake fires no event when it is stopped, so only the wrapped `stop` can
  // report it.
  microphone.stop();
  expect(window.__vlMediaDiag?.snapshot().streams[0]?.tracks).toMatchObject([{ kind: "video" }]);

  const read = vi.spyOn(stream, "getTracks");
  camera.readyState = "ended";
  camera.dispatchEvent(new Event("ended"));
  expect(logged.slice(3)).toEqual(["track:stop", "track:ended"]);
  // The `ended` event has read the tracks already. Cleared here, the spy shows that the snapshot
  // no longer touches the stream: it was dropped at the event, not by the snapshot.
  read.mockClear();
  expect(window.__vlMediaDiag?.snapshot()).toMatchObject({ activeStreamCount: 0, streams: [] });
  expect(read).not.toHaveBeenCalled();
});

test("a refused capture reaches the caller as it came", async () => {
  const refusal = new DOMException("denied", "NotAllowedError");
  answer = () => Promise.reject(refusal);
  // `toBe` asks for the very same error object, not an equal one.
  await expect(navigator.mediaDevices.getDisplayMedia()).rejects.toBe(refusal);
  expect(logged).toEqual(["getDisplayMedia:start", "getDisplayMedia:error"]);
});

test("the voice sessions set marks and take snapshots", () => {
  expect(window.__vlMediaDiag?.mark("guild-cleanup:start", { channelId: 4 })).toEqual({
    channelId: 4,
  });
  window.__vlMediaDiag?.printSnapshot("guild-startAudio:committed", { snapshot: "overridden" });
  expect(logged).toEqual(["mark:guild-cleanup:start", "snapshot:guild-startAudio:committed"]);
});
