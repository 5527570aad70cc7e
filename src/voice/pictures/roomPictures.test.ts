/*
 * Puts one member in a room with a simulated browser and voice service, and checks how his camera
 * and screen start, replace each other, fail, end and come through a cut. Picture captures are
 * held back as entries in a queue, and `answer` grants or refuses the oldest one, so a test can
 * place a stop, a cut or a second press at an exact point in between. What is checked is mostly
 * which captured tracks still live, which messages went out and what the room state says. Reading
 * the sent messages uses them up, so a later reading shows what came after the earlier one.
 */
import { describe, expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aVoiceRoom } from "../session/aVoiceRoom.testing";
import { aStream, aTrack } from "../session/aMediaDevice.testing";
import { saveVoiceSetting } from "../settings/voiceSettings";
import { createScreenPicker } from "./screen-picker/screenPicker";
import type { ScreenPicker } from "./screen-picker/screenPicker";
import type { ScreenShareRequest } from "./screenShareCapture";

/**
 * With sound, one share yields two tracks and two producers. Tests that count a single track
 * switch `withAudio` off.
 */
const REQUEST: ScreenShareRequest = {
  surface: "screen",
  sourceId: "",
  sourceName: "",
  profile: { quality: "1080p", fps: 30 },
  withAudio: true,
};

/** The member 1 in a room, with a camera and a screen that his browser gives when `answer` is called. */
async function inRoom() {
  const room = aVoiceRoom();
  await room.join(5);
  // Reading here discards what joining has sent, so the first `tags()` of a test begins with its
  // pictures.
  room.service.sentSince();
  const tracks: MediaStreamTrack[] = [];
  // One entry for each picture capture still unanswered, oldest first. Its length therefore tells
  // how often the user is being asked at the moment.
  const questions: ((refusal?: string) => Promise<void>)[] = [];
  const capture = (...kinds: string[]) =>
    new Promise<MediaStream>((resolve, reject) => {
      // The entry is queued while the device method is being called, not later, so a test can
      // count or answer it straight after the press.
      questions.push(async (refusal) => {
        // The refusal becomes the name of the error: "NotReadableError" stands for a busy device,
        // "OverconstrainedError" for a choice that can't be met.
        if (refusal) reject(new DOMException("refused", refusal));
        else {
          // The tracks come into being with the grant, so an unanswered question adds nothing to
          // `live()`.
          const captured = kinds.map(aTrack);
          tracks.push(...captured);
          resolve(aStream(...captured));
        }
        // Lets the code that waited for the capture run on, so a test can look at the state right
        // after `await answer()`.
        await settled();
      });
    });
  Object.assign(room.devices, {
    // The microphone is granted at once and its track is not recorded. That keeps it out of both
    // `questions` and `live()`, which are about pictures.
    getUserMedia: ({ audio }: { audio?: unknown }) =>
      audio ? Promise.resolve(aStream(aTrack())) : capture("video"),
    getDisplayMedia: ({ audio }: { audio: boolean }) =>
      audio ? capture("video", "audio") : capture("video"),
  });
  const { camera, screenShare, producers } = room.room;
  return {
    ...room,
    camera,
    screenShare,
    questions,
    /** What the browser asks of the user, in the order in which it asks. */
    answer: async (refusal?: string) => questions.shift()!(refusal),
    // In the order of granting, with a screen's picture before its sound. After a camera and a
    // screen with sound the indexes are 0 for the face, 1 for the screen and 2 for the sound.
    live: () => tracks.filter(({ readyState }) => readyState === "live"),
    preview: () => producers.localVideoStream.getTracks(),
    // Kept in sending order. A close message carries no media tag, so it reads "closed" whichever
    // picture it was for.
    tags: () =>
      room.service
        .sentSince("voice.produce", "voice.closeProducer")
        .map(({ payload }) => (payload.appData as { mediaTag?: string })?.mediaTag ?? "closed"),
  };
}

/** What the platform does when a device goes, or the user stops a share outside the page. */
function endByItself(track: MediaStreamTrack): void {
  // In a browser `stop()` fires no "ended" event on its own, so the event has to be dispatched for
  // the listeners to hear of it.
  track.stop();
  track.dispatchEvent(new Event("ended"));
}

test("camera and screen stand side by side, and the member sees what the others see", async () => {
  const { camera, screenShare, answer, live, preview, tags, state } = await inRoom();
  camera.toggleCamera();
  await answer();
  expect(state()).toMatchObject({ cameraOn: true, screenOn: false });
  const [face] = live();
  expect(preview()).toEqual([face]);

  // The promise is kept, not awaited, until the question is answered. Awaiting it first would wait
  // forever.
  const started = screenShare.startScreenShare(REQUEST);
  await answer();
  expect(await started).toEqual({ isOn: true });
  const [, screen] = live();
  // Three tracks live, namely face, screen and screen sound, but the preview holds the screen
  // alone. The face returns to it once the screen ends.
  expect([preview(), live().length]).toEqual([[screen], 3]);
  expect(tags()).toEqual(["camera", "screen", "screen-audio"]);

  endByItself(screen!);
  await settled();
  expect(state()).toMatchObject({ cameraOn: true, screenOn: false });
  expect([preview(), live()]).toEqual([[face], [face]]);
  endByItself(face!);
  await settled();
  // The screen closed two producers, picture and sound, and the camera one, which makes three.
  expect([state().cameraOn, preview(), tags()]).toEqual([
    false,
    [],
    ["closed", "closed", "closed"],
  ]);
});

describe("a session that is lost", () => {
  // Brings up all three tracks before the cut and then makes any further camera request fail, so a
  // picture that lives on in the next session can't come from a new capture.
  async function showing() {
    const member = await inRoom();
    member.camera.toggleCamera();
    await member.answer();
    const started = member.screenShare.startScreenShare(REQUEST);
    await member.answer();
    await started;
    const running = member.live();
    // This also uses up the messages of the first session. The tests below see what is sent after
    // the cut.
    expect([running.length, member.tags()]).toEqual([3, ["camera", "screen", "screen-audio"]]);
    // Only the microphone is captured anew.
    const getUserMedia = ({ audio }: { audio?: unknown }) =>
      audio ? Promise.resolve(aStream(aTrack())) : Promise.reject(new Error("asked again"));
    Object.assign(member.devices, { getUserMedia });
    return { ...member, running };
  }

  test("is followed by one with the same pictures, and nobody is asked for them", async () => {
    const { gateway, questions, running, live, preview, tags, state } = await showing();
    const [, screen] = running;
    gateway.disconnect();
    // Being cut off doesn't switch the pictures off: the tracks run on and the preview keeps the
    // screen while there is no session.
    expect(state()).toMatchObject({ connected: false, cameraOn: true, screenOn: true });
    expect([live(), preview()]).toEqual([running, [screen]]);
    gateway.connect();
    await settled(20);
    expect(state()).toMatchObject({ connected: true, cameraOn: true, screenOn: true });
    expect([live(), preview(), questions.length]).toEqual([running, [screen], 0]);
    // Sorted, because the order in which the new session produces them doesn't matter here.
    // "audio" is the microphone.
    expect(tags().toSorted()).toEqual(["audio", "camera", "screen", "screen-audio"]);

    // Ending the screen after the cut shows that its end is still heard in the new session:
    // picture and sound are closed there, and the face remains.
    endByItself(screen!);
    await settled();
    expect([live(), tags()]).toEqual([running.slice(0, 1), ["closed", "closed"]]);
  });

  test("gives back what was switched off meanwhile, or can't be shown any more", async () => {
    const { gateway, room, service, running, live, state } = await showing();
    gateway.disconnect();
    // `cameraOn` is still true during the cut, so this press switches the camera off. Its track
    // stops at once, without waiting for a connection.
    room.camera.toggleCamera();
    expect(live()).toEqual(running.slice(1));
    // With every produce request refused, the screen can't come back in any form. Its tracks must
    // then be stopped and the member told.
    service.answers["voice.produce"] = () => ({ error: "Нет места" });
    gateway.connect();
    await settled(20);
    expect(live()).toEqual([]);
    expect(state()).toMatchObject({ cameraOn: false, screenOn: false });
    expect(state().error).toBe("Не удалось начать демонстрацию экрана.");
  });

  test("ends them when it is given up", async () => {
    const { gateway, service, pass, running, live } = await showing();
    // Joining is refused each time. After 5 seconds the tracks are still held for another try, and
    // after 205 seconds in all they have been let go.
    service.answers["voice.join"] = () => ({ error: "Голосовые серверы недоступны." });
    gateway.disconnect();
    gateway.connect();
    await pass(5000);
    expect(live()).toEqual(running);
    await pass(200_000);
    expect(live()).toEqual([]);
  });
});

describe("what was pressed just before a cut", () => {
  // Presses and then cuts the connection before anyone has answered the browser, so the first
  // question belongs to a session that no longer exists when it is answered.
  async function asked(press: (member: Awaited<ReturnType<typeof inRoom>>) => unknown) {
    const member = await inRoom();
    const { devices, gateway, pass } = member;
    const getUserMedia = devices.getUserMedia.bind(devices) as (wanted: object) => unknown;
    // The microphone is captured anew, too, and nobody is asked for it.
    const capture = (wanted: { audio?: unknown }) =>
      wanted.audio ? Promise.resolve(aStream(aTrack())) : getUserMedia(wanted);
    Object.assign(devices, { getUserMedia: capture });
    // Not awaited: the press may return a promise that depends on a question still open.
    press(member);
    gateway.disconnect();
    gateway.connect();
    await pass(5000);
    return member;
  }

  test("a camera is shown in the next session", async () => {
    const { answer, live, state } = await asked(({ camera }) => camera.toggleCamera());
    expect(state()).toMatchObject({ connected: true, cameraOn: false });
    // This grants the question from before the cut. Its stream is stopped, and the next answer
    // serves the new session.
    await answer();
    expect(live(), "granted for the session that is gone").toEqual([]);
    await answer();
    expect([live().length, state().cameraOn]).toEqual([1, true]);
  });

  test("a camera that was chosen in the picker is not said to have failed there", async () => {
    // With this surface stored, confirming in the picker starts the camera, as `cameraOn` shows at
    // the end.
    saveVoiceSetting("voiceScreenShareSurface", "device");
    let picker: ScreenPicker | null = null;
    const { answer, state } = await asked(({ dependencies, room, camera, screenShare }) => {
      picker = createScreenPicker({
        ...camera,
        ...screenShare,
        isScreenOn: () => room.state.getState().screenOn,
        account: dependencies.session,
        onClose: room.onClose,
      });
      picker.toggleScreen();
      return picker.confirmScreenShare();
    });
    await answer();
    await answer();
    expect(state().cameraOn).toBe(true);
    // The picker must take the cut neither as a failure nor as a reason to stay open, since the
    // camera did start in the end.
    expect(picker!.state.getState()).toMatchObject({
      screenShareDialogOpen: false,
      screenShareStartError: "",
    });
  });

  test("a screen is not, and the member reads that", async () => {
    const { answer, live, state } = await asked(({ screenShare }) =>
      screenShare.startScreenShare(REQUEST),
    );
    // One answer is enough: a screen is not asked for anew after a cut, because the browser wants
    // a fresh press for it. The late grant is stopped.
    await answer();
    const error = "Не удалось начать демонстрацию экрана.";
    expect([live(), state().screenOn, state().error]).toEqual([[], false, error]);
  });

  test("and taken back before the next session is forgotten", async () => {
    // Here the member leaves during the cut and joins again by himself. Leaving drops the wish for
    // the camera, so the one question is still that of the first press.
    const { questions, state } = await asked(({ camera, gateway, room }) => {
      camera.toggleCamera();
      gateway.disconnect();
      room.cleanup(true);
      void room.startVoice();
    });
    expect([questions.length, state().cameraOn]).toEqual([1, false]);
  });
});

test("a camera takes the place of another one only when it can be had", async () => {
  const { camera, answer, live, tags, state } = await inRoom();
  camera.toggleCamera();
  // `cameraOn` is false until the camera is shown, so the second press starts it too instead of
  // stopping it. It joins the open question, and one answer serves both.
  camera.toggleCamera();
  await answer();
  const [first] = live();
  const refused = camera.startCamera();
  // This error doesn't mean a busy device, so the shown camera is not closed for a second try. It
  // stays on, and the refusal is told both in the result and in the state.
  await answer("OverconstrainedError");
  const message = "Выбранное устройство недоступно.";
  expect([await refused, state().error, live()]).toEqual([
    { isOn: false, message },
    message,
    [first],
  ]);
  void camera.startCamera();
  await answer();
  expect(state().error).toBe(null);
  expect(live()).toHaveLength(1);
  expect(live()).not.toContain(first);
  // The first camera is closed after the second has been granted but before it is published, hence
  // "closed" in the middle.
  expect(tags()).toEqual(["camera", "closed", "camera"]);
});

describe("where one camera can be open at a time", () => {
  async function showingTheFirst() {
    const member = await inRoom();
    member.camera.toggleCamera();
    await member.answer();
    const [first] = member.live();
    const started = member.camera.startCamera();
    // A busy device while a camera is shown makes the code close that one and ask again. A second
    // question is therefore waiting when this helper returns.
    await member.answer("NotReadableError");
    expect(first!.readyState, "it makes way").toBe("ended");
    return { ...member, started };
  }

  test("the one that is shown makes way for the next", async () => {
    const { started, answer, live, state } = await showingTheFirst();
    await answer();
    expect([await started, live().length, state().error]).toEqual([{ isOn: true }, 1, null]);
  });

  test("it comes back when the next can't be had", async () => {
    const { started, answer, live, state } = await showingTheFirst();
    // The second try fails as well, so a third question follows, for the device that was shown
    // before. Granting it gives a start that is on and still leaves a message about the chosen
    // camera.
    await answer("NotReadableError");
    await answer();
    expect([await started, live().length]).toEqual([{ isOn: true }, 1]);
    expect(state()).toMatchObject({
      cameraOn: true,
      error: "Устройство занято другим приложением.",
    });
  });
});

test.each([
  ["while the browser asks for it", 0],
  ["while it is being published", 1],
])("a camera pressed just before a cut, %s, starts in the next session", async (_when, stage) => {
  const { camera, gateway, service, answer, live, state } = await inRoom();
  const produce = service.answers["voice.produce"]!;
  // A produce request that never settles holds the camera in publishing, which stage 1 needs. The
  // working answer is put back before the new session begins.
  service.answers["voice.produce"] = () => new Promise(() => {});
  camera.toggleCamera();
  if (stage === 1) await answer();
  gateway.disconnect();
  service.answers["voice.produce"] = produce;
  // At stage 0 the grant arrives after the cut, at stage 1 it came before. Either way the stream
  // is given back, and the new session asks once more.
  if (stage === 0) await answer();
  gateway.connect();
  await settled(20);
  await answer();
  expect(state()).toMatchObject({ connected: true, cameraOn: true, error: null });
  expect(live()).toHaveLength(1);
});

test("a screen is asked for once, and ends for the others with the last one that was shown", async () => {
  const { screenShare, questions, answer, live, tags, state } = await inRoom();
  const request = { ...REQUEST, withAudio: false };
  // The second call joins the first while its question is open, so both resolve with the same
  // result.
  const pressed = [screenShare.startScreenShare(request), screenShare.startScreenShare(request)];
  expect(questions).toHaveLength(1);
  await answer();
  expect(await Promise.all(pressed)).toEqual([{ isOn: true }, { isOn: true }]);

  const another = screenShare.startScreenShare(request);
  await answer();
  await another;
  expect([live().length, state().screenOn]).toEqual([1, true]);
  screenShare.stopScreenShare();
  // A new screen is produced before the old one is closed, unlike a camera, so the others have no
  // gap between the two.
  expect([live(), tags()]).toEqual([[], ["screen", "screen", "closed", "closed"]]);
});

test.each([
  { what: "the member leaves", go: "leave" },
  { what: "the right is taken", go: "right" },
] as const)("what the user grants after $what is given back", async ({ go }) => {
  const { room, camera, screenShare, answer, live, tags, state } = await inRoom();
  const starts = [camera.startCamera(), screenShare.startScreenShare(REQUEST)];
  // Both questions are open at this point. What is granted afterwards must be stopped without a
  // message sent or an error shown.
  if (go === "leave") room.cleanup(true);
  else {
    const voicePermissions = { connect: true, speak: true, video: false, stream: false };
    room.state.setState({ voicePermissions });
  }
  await answer();
  await answer();
  expect(await Promise.all(starts)).toMatchObject([{ isOn: false }, { isOn: false }]);
  expect([live(), tags(), state().error]).toEqual([[], [], null]);
});

test("a camera that is taken back while it opens leaves the one that is shown, and the next choice its own", async () => {
  const { camera, questions, answer, live, state } = await inRoom();
  void camera.startCamera();
  await answer();
  const shown = live();
  const takingBack = new AbortController();
  void camera.startCamera(takingBack.signal);
  takingBack.abort();
  const next = camera.startCamera();
  // The next choice waits for the browser to finish with the question that was taken back. The
  // first answer below goes to that one, the second to the new choice.
  expect(questions, "one at a time").toHaveLength(1);
  await answer();
  expect([live(), state().cameraOn]).toEqual([shown, true]);
  await answer();
  expect(await next).toEqual({ isOn: true });
  expect(live()).toHaveLength(1);
  expect(live()).not.toEqual(shown);
});

test("what is taken back while nothing is shown is not asked for again after a cut", async () => {
  const { camera, screenShare, gateway, questions, state } = await inRoom();
  const takingBack = new AbortController();
  void camera.startCamera(takingBack.signal);
  void screenShare.startScreenShare(REQUEST, takingBack.signal);
  takingBack.abort();
  // With nothing shown, taking back closes the wish itself. An open wish would make the next
  // session ask again.
  expect(state().wishes).toMatchObject({ camera: false, screen: false });
  gateway.disconnect();
  gateway.connect();
  await settled(20);
  // The two questions are those from before the cut, never answered.
  expect([state().connected, questions.length]).toEqual([true, 2]);
});

test("what the voice server refuses is given back", async () => {
  const { service, camera, screenShare, answer, live, state } = await inRoom();
  service.answers["voice.produce"] = () => ({ error: "Нет места" });
  const logged = vi.spyOn(console, "error").mockReturnValue();
  const face = camera.startCamera();
  await answer();
  expect(await face).toMatchObject({ message: "Не удалось включить камеру." });
  const screen = screenShare.startScreenShare(REQUEST);
  await answer();
  expect(await screen).toMatchObject({ message: "Не удалось начать демонстрацию экрана." });
  expect([live(), state().screenOn]).toEqual([[], false]);
  // The one entry is for the screen, whose failure is logged before it is passed on.
  expect(logged).toHaveBeenCalledOnce();
});

test("a picture that the voice server refuses in one form is published in another", async () => {
  const { service, camera, screenShare, answer, live } = await inRoom();
  const produce = service.answers["voice.produce"]!;
  for (const [start, refusals] of [
    [camera.startCamera, 2],
    [() => screenShare.startScreenShare({ ...REQUEST, withAudio: false }), 1],
  ] as const) {
    // With 2 refusals the counter goes to 1 and 0, both refused, and at -1 the third form gets
    // through. With 1 refusal the second form does.
    let left: number = refusals;
    service.answers["voice.produce"] = (payload, socket) =>
      (left -= 1) < 0 ? produce(payload, socket) : { error: "Не так" };
    const started = start();
    await answer();
    expect(await started).toEqual({ isOn: true });
  }
  expect(live()).toHaveLength(2);
});

test("a picture that the voice server says nothing to is published in another form", async () => {
  const { service, camera, answer, pass, live, state } = await inRoom();
  const produce = service.answers["voice.produce"]!;
  let goOn = (): void => {};
  service.answers["voice.produce"] = () => new Promise<void>((resolve) => (goOn = resolve));
  const started = camera.startCamera();
  await answer();
  await pass(9000);
  // The server works again after 9 seconds of silence, so a form that is tried in the tenth second
  // is answered.
  service.answers["voice.produce"] = produce;
  await pass(1000);
  // The held request gets its late and empty answer now. It must not disturb the start.
  goOn();
  expect(await started).toEqual({ isOn: true });
  expect([live().length, state().error]).toEqual([1, null]);
});

test("a screen that the user ends before the others can see it has not failed", async () => {
  const { devices, screenShare, state } = await inRoom();
  const ended = aTrack("video");
  // Ended before it is handed over, as when the user stops the share at once. The result is off
  // without a message, and the wish is closed.
  ended.stop();
  Object.assign(devices, { getDisplayMedia: () => Promise.resolve(aStream(ended)) });
  expect(await screenShare.startScreenShare(REQUEST)).toEqual({ isOn: false });
  expect(state()).toMatchObject({ screenOn: false, wishes: { screen: false }, error: null });
});

test.each([
  { what: "a screen ends with it", ends: 0, closed: 2, isOn: false },
  { what: "that sound ends alone", ends: 1, closed: 1, isOn: true },
])("what ends while its sound is being published: $what", async ({ ends, closed, isOn }) => {
  const { service, screenShare, answer, live, tags, state } = await inRoom();
  const produce = service.answers["voice.produce"]!;
  service.answers["voice.produce"] = (payload, socket) => {
    if ((payload.appData as { mediaTag: string }).mediaTag === "screen-audio") {
      // No camera is running, so index 0 is the screen's picture and index 1 its sound. The track
      // ends at the moment its sound is to be produced.
      endByItself(live()[ends]!);
    }
    return produce(payload, socket);
  };
  const started = screenShare.startScreenShare(REQUEST);
  await answer();
  await started;
  await settled();
  // Two tracks were captured, so 2 - 2 leaves none when the screen ends, and 2 - 1 leaves the
  // picture when the sound does.
  expect([live().length, state().screenOn]).toEqual([2 - closed, isOn]);
  expect(tags().filter((tag) => tag === "closed")).toHaveLength(closed);
});

test("a screen that was stopped while its sound was on its way doesn't hold up the next one", async () => {
  const { service, screenShare, questions, answer, live, state } = await inRoom();
  const produce = service.answers["voice.produce"]!;
  let answerSound = (): void => {};
  service.answers["voice.produce"] = async (payload, socket) => {
    if ((payload.appData as { mediaTag: string }).mediaTag === "screen-audio") {
      await new Promise<void>((resolve) => (answerSound = resolve));
    }
    return produce(payload, socket);
  };
  const first = screenShare.startScreenShare(REQUEST);
  await answer();
  // The screen counts as on although `first` is still waiting for its sound.
  expect(state().screenOn).toBe(true);
  screenShare.stopScreenShare();
  const second = screenShare.startScreenShare({ ...REQUEST, withAudio: false });
  expect(questions).toHaveLength(1);
  // The sound of the stopped screen is accepted late. It has no picture to go with and must be
  // closed, even though a second share is under way.
  answerSound();
  await answer();
  expect(await Promise.all([first, second])).toEqual([{ isOn: true }, { isOn: true }]);
  expect([live().length, state().screenOn], "nobody hears the first one").toEqual([1, true]);
});

test("the voice server hears once how large a screen is seen", async () => {
  const { room, gateway, service } = await inRoom();
  const hints = () =>
    service.sentSince("voice.consumerLayout").map(({ payload }) => payload.layoutProfile);
  const announce = (producerId: string, mediaTag: string) =>
    gateway.receive("voice.newProducer", {
      channelId: 5,
      userId: 2,
      kind: "video",
      producerId,
      appData: { mediaTag },
    });
  announce("face", "camera");
  announce("screen", "screen");
  await settled();
  // Two pictures were announced, but one hint goes out.
  expect(hints()).toEqual(["default"]);
  room.state.setState({ screenLayouts: new Map([[2, "fullscreen"]]) });
  // An unrelated change of state must not repeat the hint.
  room.state.setState({ outputMuted: true });
  expect(hints()).toEqual(["fullscreen"]);
  // Without an entry for member 2 the layout falls back to the default, which is a change and so
  // is sent.
  room.state.setState({ screenLayouts: new Map() });
  expect(hints()).toEqual(["default"]);
});
