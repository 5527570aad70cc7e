/*
 * Follows a voice message from the microphone to the service, or back to its speaker when it can't
 * or shouldn't be sent. Most tests start a recording in place 5 through a composer with a fake
 * recorder and clock, end it in some way, and then look at three places: the messages sent, the
 * files waiting in the draft, and the letters of the outbox. Finishing the sound and uploading it
 * are asynchronous, so the promises have to settle before the outcome is read.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { settled } from "../../core/aClock.testing";
import { tellTalkBegins } from "../../voice/talkBegins";
import { aMessage } from "../aMessage.testing";
import type { ChatKind } from "../chatKind";
import { pageVoiceMedia } from "../sound/voiceRecorder";
import { aComposer } from "./aComposer.testing";

let service: FakeService;
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  service = fakeService({
    "POST /messages/attachments/5": { fileUrl: "/uploads/voice.ogg", originalName: "voice.ogg" },
    "GET /messages/history/5": { items: [], nextCursor: null, hasMore: false },
  });
  vi.stubGlobal("MediaRecorder", { isTypeSupported: () => false });
  // One test below puts its own navigator here; stubbing it anew before each test undoes that.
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
  // The upload ends while place 6 is open. The file must still be written into the draft of place
  // 5, where the recording began.
  await settled(20);
  expect([composer().pendingFiles, sentSince("message.send")]).toEqual([[], []]);
  open(5);
  expect(composer().pendingFiles).toMatchObject([{ name: "voice.ogg" }]);

  composer().send();
  expect(sentSince("message.send")).toMatchObject([{ fileUrl: "/uploads/voice.ogg" }]);
});

test.each([
  ["its microphone was pulled out", (recorder: EventTarget & { stop(): void }) => recorder.stop()],
  ["the recorder failed", (recorder: EventTarget) => recorder.dispatchEvent(new Event("error"))],
])("what was heard before %s waits unsent too", async (_, end) => {
  const { composer, recorders, sentSince } = aComposer();
  await composer().startRecording();
  // Neither case goes through stopRecording, so nobody has asked for the message to be sent.
  end(recorders[0]!);
  await settled(20);
  expect(sentSince("message.send")).toEqual([]);
  expect(composer()).toMatchObject({ recording: false, pendingFiles: [{ name: "voice.ogg" }] });
});

test.each([
  ["", "default"],
  ["mine", "mine"],
  ["pulled out", "default"],
])("with the microphone %j chosen, %j is recorded", async (chosen, recorded) => {
  // Gives back the device's name instead of a stream, so the result tells which microphone was
  // opened. Without a chosen one audio is plainly true, and a device that is gone throws, after
  // which the default has to be tried.
  const getUserMedia = async ({ audio }: { audio: true | { deviceId: { exact: string } } }) => {
    const id = audio === true ? "default" : audio.deviceId.exact;
    if (id === "pulled out") throw new DOMException("", "OverconstrainedError");
    return id;
  };
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia } });
  localStorage.setItem("voiceAudioInputId", chosen);
  expect(await pageVoiceMedia.openMicrophone()).toBe(recorded);
});

test("a sleep ends the recording, which waits unsent; the late timer of a hidden page doesn't", async () => {
  // Without a subscription the limit is 60 seconds, which the first sleep would reach by itself.
  // With one there is no limit, so what ends the recording later is the sleep of two hours.
  const { composer, sleep, passSettling, sentSince } = aComposer({ subscriptionPro: true });
  await composer().startRecording();
  sleep(60_000);
  await passSettling(250);
  expect(composer()).toMatchObject({ recording: true, recordingSeconds: 60 });
  sleep(7_200_000);
  await passSettling(250);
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
  // A kept recording goes into the draft only if no file waits there. Here one does, so the draft
  // stays as it was and the recording becomes a refused letter.
  expect(composer().pendingFiles).toEqual(pendingFiles);
  expect(outbox().letters).toMatchObject([{ state: "refused", message: { content: "" } }]);

  // A new connection must not send a refused letter by itself.
  disconnect();
  connect();
  await passSettling(30_000);
  expect(sentSince("message.send"), "without its author").toEqual([]);
});

test("what was not sent waits for its speaker, to be sent again or dropped", async () => {
  const { composer, outbox, open, sentSince } = aComposer();
  const upload = "POST /messages/attachments/5";
  const { [upload]: taken } = service.answers;
  const isBack = () =>
    outbox().letters.map(({ state, message }) => [state, message.recording?.size]);
  // Read afresh at each use: sendAgain drops the letter, and a try that fails puts another in its
  // stead.
  const letter = () => outbox().letters[0]!;

  service.answers[upload] = refused(507, "Нет места.");
  composer().startReply(aMessage({ id: 3 }));
  await composer().startRecording();
  composer().stopRecording();
  await settled(20);
  // The answer is still in the bar, since it is cleared only after a message was posted.
  expect(composer()).toMatchObject({ uploadError: "Нет места.", replyTo: { id: 3 } });
  expect(isBack()).toEqual([["refused", 8]]);

  // An upload that never ends by itself leaves time to cancel it.
  service.answers[upload] = () => new Promise(() => {});
  open(6);
  open(5);
  composer().sendAgain(letter());
  await settled();
  expect(isBack()).toEqual([]);
  composer().uploading[0]!.cancel();
  await settled();
  expect(isBack(), "only its way was ended").toEqual([["refused", 8]]);

  service.answers[upload] = taken;
  composer().sendAgain(letter());
  // The answer to message 3 comes from the letter, which has carried it through both failed tries.
  await settled(20);
  expect(sentSince("message.send")).toMatchObject([
    { fileUrl: "/uploads/voice.ogg", replyToId: 3 },
  ]);
});

test("it answers what the bar shows when it ends, and not when it began", async () => {
  const { composer, sentSince } = aComposer();
  // The first step runs before the recording starts, the second while it goes on. What the bar
  // shows after the second one counts.
  const speakBetween = async (...steps: (() => void)[]) => {
    steps[0]!();
    await composer().startRecording();
    steps[1]!();
    composer().stopRecording();
    await settled(20);
    return sentSince("message.send");
  };
  const { startReply, clearReply } = composer();
  const answer = () => startReply(aMessage({ id: 3 }));
  expect(await speakBetween(clearReply, answer)).toMatchObject([{ replyToId: 3 }]);
  expect(composer().replyTo).toBeNull();
  expect(await speakBetween(answer, clearReply)).toEqual([
    { channelId: 5, content: "", fileUrl: "/uploads/voice.ogg" },
  ]);
});

test("an upload of minutes goes on after a cut, but not to the same place for ever", async () => {
  const tries: { endAt: (loaded: number) => void }[] = [];
  // Each try hangs until the test ends it. It then reports how far it came and fails with a plain
  // error, which is no refusal by the service.
  const upload: ChatKind["files"]["upload"] = (_id, _file, _signal, onProgress) =>
    new Promise((_, reject) => {
      tries.push({
        endAt(loaded) {
          onProgress?.({ loaded });
          reject(new Error("cut"));
        },
      });
    });
  const { composer, outbox, passSettling } = aComposer({}, { upload });
  await composer().startRecording();
  composer().stopRecording();
  // Progress renews the patience of 60 seconds. 400 is more than 0 and 500 more than 400, so a new
  // try follows each after 3 seconds. The second 500 is no progress: the last sign is then some
  // 103 seconds old, and no fourth try is made.
  for (const [loaded, triesAfter] of [
    [400, 2],
    [500, 3],
    [500, 3],
  ] as const) {
    await passSettling(100_000);
    tries.at(-1)!.endAt(loaded);
    await passSettling(3000);
    expect(tries).toHaveLength(triesAfter);
  }
  // Giving up doesn't lose the recording: it is back with its speaker.
  expect(outbox().letters).toMatchObject([{ state: "refused" }]);
});
