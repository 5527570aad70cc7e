/*
 * Checks the camera and the screen of a call: changing between them, refusals, cuts of the
 * connection, and what is left when the call ends. Most tests start from aTalk, which places a
 * call and puts both members in the room. shown gives the call's type with the two switches, and
 * pictures counts how many captures were asked for and how many are still live. The service and
 * the gateway are steered by the tests, so that a failure falls at a chosen moment.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aCall } from "../aCall.testing";
import type { DmCallType } from "../dmCallState";

/** The member 1 talks with 2. */
async function aTalk(type: DmCallType = "audio") {
  const call = aCall();
  void call.store.getState().startOutgoingCall(type, 5);
  await settled(40);
  call.gateway.receive("dm.voice.users", { dialogId: 5, userIds: [1, 2] });
  const shown = () => [call.now().callState.type, call.now().cameraOn, call.now().screenOn];
  // The spread copies the store as it is now. That is fine for its operations, but values that
  // change later have to be read through now or shown.
  return { ...call, ...call.store.getState(), shown };
}

test("camera and screen replace each other, and one that can't be had changes nothing", async () => {
  const { toggleVideo, startScreenShare, switchMedia, refusePictures, shown, pictures, now } =
    await aTalk();
  toggleVideo();
  await settled(20);
  expect(shown()).toEqual(["video", true, false]);
  await startScreenShare();
  // Two captures were asked for, the camera and the screen, and one is live, so the camera was
  // released.
  expect([shown(), pictures()]).toEqual([["screen", false, true], { asked: 2, live: 1 }]);
  refusePictures();
  await switchMedia("video");
  expect(shown()).toEqual(["screen", false, true]);
  // With the screen still on, the text is expected as a warning; the test accepts it in either
  // field.
  expect(now().callError ?? now().callWarning).toMatch(/^Доступ к камере запрещен/);
  await switchMedia("audio");
  expect([shown(), pictures().live]).toEqual([["audio", false, false], 0]);
});

test("a camera that was pressed just before a cut replaces the screen all the same", async () => {
  const { toggleVideo, startScreenShare, gateway, service, pass, shown, pictures } = await aTalk();
  await startScreenShare();
  // The service now answers more slowly than the short wait after the press, so the cut comes
  // while the camera is still being started.
  service.slowDown(() => settled(5));
  toggleVideo();
  await settled(2);
  gateway.disconnect();
  gateway.connect();
  await pass(1500);
  await settled(200);
  // One live capture shows that the screen was let go and that the camera wasn't opened twice.
  expect([shown(), pictures().live]).toEqual([["video", true, false], 1]);
});

test("a picture in a simpler mode is told of once it is on, and as a warning", async () => {
  const { toggleVideo, startScreenShare, service, now } = await aTalk();
  // The real answer is kept aside, so that a later refuse wraps it and not an earlier refusal.
  const produce = service.answers["dm.voice.produce"]!;
  const refuse = (times: number): void => {
    let left = times;
    service.answers["dm.voice.produce"] = (...asked) =>
      (left -= 1) < 0 ? produce(...asked) : { error: "Не так" };
  };
  refuse(1);
  toggleVideo();
  await settled(30);
  // The first attempt failed but the second put the camera on, so callError must stay empty.
  expect(now()).toMatchObject({
    cameraOn: true,
    callError: null,
    callWarning: "Камера запущена в совместимом режиме.",
  });
  refuse(1);
  await startScreenShare();
  expect(now()).toMatchObject({
    screenOn: true,
    callError: null,
    callWarning: "Демонстрация запущена в базовом режиме совместимости.",
  });
});

test("a call with a camera or a screen begins with it", async () => {
  const withCamera = await aTalk("video");
  expect(withCamera.shown()).toEqual(["video", true, false]);
  withCamera.endCall();
  const withScreen = await aTalk("screen");
  expect(withScreen.shown()).toEqual(["screen", false, true]);
  // The screen that was asked for at the start is the one in use; the user isn't asked again.
  expect(withScreen.pictures()).toEqual({ asked: 1, live: 1 });
});

test.each([0, 2000])(
  "a call begins with its camera after a cut of %i ms on the way",
  async (cutMs) => {
    // The cut is moved through 40 successive moments of the start, from 10 to 49, each with a
    // fresh call, because a fault may show at just one of them.
    for (let step = 10; step < 50; step += 1) {
      const { store, gateway, service, pass, now, pictures } = aCall();
      service.slowDown(() => settled(2));
      void store.getState().startOutgoingCall("video", 5);
      await settled(step);
      gateway.disconnect();
      await pass(cutMs);
      gateway.connect();
      await pass(12_000);
      await settled(60);
      const { connected, cameraOn, callState } = now();
      // The step is part of the comparison, so that a failure names the moment at which the cut
      // came.
      expect([step, connected, cameraOn, callState.type, pictures().live]).toEqual([
        step,
        true,
        true,
        "video",
        1,
      ]);
      store.getState().endCall();
    }
  },
);

test("a screen is asked for at the press, and given back when the call doesn't come about", async () => {
  const { store, pictures, service, status } = aCall();
  // The join is refused, so the call fails after the screen has already been asked for.
  service.answers["dm.voice.join"] = () => ({ error: "Не найдено." });
  void store.getState().startOutgoingCall("screen", 5);
  await settled(2);
  expect(pictures()).toMatchObject({ asked: 1 });
  await settled(20);
  // The capture was opened before the outcome was known, so it has to be closed when the call
  // falls back to "idle".
  expect([status(), pictures()]).toEqual(["idle", { asked: 1, live: 0 }]);
});

test("a call whose screen was refused goes on with sound", async () => {
  const call = aCall();
  call.refusePictures();
  void call.store.getState().startOutgoingCall("screen", 5);
  await settled(40);
  // The type falls back to "audio", so the call doesn't claim a screen that it hasn't got.
  expect(call.now()).toMatchObject({ connected: true, callState: { type: "audio" } });
  expect(call.now().callError).toBe("Доступ к демонстрации экрана отклонен.");
});

test("a call that begins with a screen shows the window that was chosen last in the desktop shell", async () => {
  const asked: string[] = [];
  vi.stubGlobal("velmoraDesktop", {
    getDisplaySources: () =>
      Promise.resolve([
        { id: "window:1", type: "window", name: "Почта" },
        { id: "window:2", type: "window", name: "Карта" },
      ]),
    getDisplaySource(surface: string, id: string) {
      // Records which source is really fetched, since the list of sources alone doesn't show the
      // choice.
      asked.push(`${surface} ${id}`);
      return Promise.resolve({ id });
    },
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { session, page, endCall, startOutgoingCall } = await aTalk();
  const { picker } = session.getState()!;
  picker.toggleScreen();
  await picker.refreshScreenShareSources();
  picker.selectSource({ id: "window:2", type: "window", name: "Карта" });
  await picker.confirmScreenShare();
  page.changeSettings();
  endCall();
  await startOutgoingCall("screen", 5);
  // The first entry comes from the picker, the second from the new call, which takes the same
  // window without opening the picker.
  expect(asked).toEqual(["window window:2", "window window:2"]);
});

test("the picker closes with its call, even when it is just starting something", async () => {
  const { session, endCall } = await aTalk();
  const { picker } = session.getState()!;
  picker.toggleScreen();
  // Not awaited, so that the call ends while the start is still pending.
  void picker.confirmScreenShare();
  endCall();
  await settled(10);
  // Checked after a wait, so that a start which finishes late can't leave the dialog open or the
  // pending mark set.
  expect(picker.state.getState()).toMatchObject({
    screenShareDialogOpen: false,
    screenShareStartPending: false,
  });
});
