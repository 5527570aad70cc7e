import { beforeEach, expect, test, vi } from "vitest";
import { fakeService } from "../../core/api/fakeService.testing";
import { settled } from "../../core/aClock.testing";
import { tellTalkBegins } from "../../voice/talkBegins";
import { aComposer } from "./aComposer.testing";

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  fakeService({
    "POST /messages/attachments/5": { fileUrl: "/uploads/voice.ogg", originalName: "voice.ogg" },
    "GET /messages/history/5": { items: [], nextCursor: null, hasMore: false },
  });
  vi.stubGlobal("MediaRecorder", { isTypeSupported: () => false });
  vi.stubGlobal("navigator", { mediaDevices: {} });
});

test("a talk that begins ends the recording, which waits unsent in its place", async () => {
  const { composer, open, track, sentSince } = aComposer();
  await composer().startRecording();
  tellTalkBegins();
  expect(composer().recording).toBe(false);
  expect(track.stop).toHaveBeenCalled();
  // The page of the call.
  open(6);
  await settled(20);
  expect([composer().pendingFiles, sentSince("message.send")]).toEqual([[], []]);
  open(5);
  expect(composer().pendingFiles).toMatchObject([{ name: "voice.ogg" }]);

  composer().send();
  expect(sentSince("message.send")).toMatchObject([{ fileUrl: "/uploads/voice.ogg" }]);
});

test("what a microphone heard before it was pulled out waits unsent too", async () => {
  const { composer, recorders, sentSince } = aComposer();
  await composer().startRecording();
  // The browser ends it.
  recorders[0]!.stop();
  await settled(20);
  expect(sentSince("message.send")).toEqual([]);
  expect(composer()).toMatchObject({ recording: false, pendingFiles: [{ name: "voice.ogg" }] });
});

test("beside a file that waits already it stands as not sent", async () => {
  const { composer, outbox, connect, disconnect, passSettling, sentSince } = aComposer();
  await composer().attach([new File(["x"], "a.png")]);
  const { pendingFiles } = composer();
  expect(pendingFiles).toHaveLength(1);
  await composer().startRecording();
  composer().keepRecording();
  await settled(20);
  expect(composer().pendingFiles).toEqual(pendingFiles);
  expect(outbox().letters).toMatchObject([{ state: "refused", message: { content: "" } }]);

  disconnect();
  connect();
  await passSettling(30_000);
  expect(sentSince("message.send"), "without its author").toEqual([]);
});
