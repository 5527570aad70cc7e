/*
 * Tests the picker through its store, with a made-up session, account, desktop shell and set of
 * media devices. Each test opens a picker, drives it by its own methods, and checks the state, the
 * stored settings and the status text. Starts stay pending until the test settles them, which lets
 * it look at the time in between.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import type { DesktopShell, DisplaySource } from "../../../core/desktopShell";
import type { AuthUser } from "../../../core/records";
import type { ScreenShareRequest } from "../screenShareCapture";
import { readVoiceSettings, saveVoiceSetting } from "../../settings/voiceSettings";
import { canConfirmScreenShare, screenShareDialogStatus } from "./pickerStatus";
import { createScreenPicker } from "./screenPicker";
import type { PictureStart } from "./screenPicker";

const aUser = (more: Partial<AuthUser> = {}) => ({ id: 1, username: "Аня", ...more }) as AuthUser;
const aWindow = (id: string): DisplaySource => ({ id, type: "window", name: `Окно ${id}` });
const aScreen = (id: string): DisplaySource => ({ id, type: "screen" });

/**
 * Collects what each picker registers with onClose.
 */
const ends: (() => void)[] = [];
// The choices are stored, so one test's tab or quality would carry over into the next.
beforeEach(() => localStorage.clear());
// splice empties the list as it hands it over, so each end runs once. Without this, pickers of
// earlier tests would go on reacting to saved settings.
afterEach(() => ends.splice(0).forEach((end) => end()));

/** An open picker. Starts wait until `finish` tells what becomes of them. */
function aPicker({ user = aUser() as AuthUser | null, isScreenOn = false } = {}) {
  // A real store, so that setting another user notifies the picker as a change of account would.
  const account = createStore(() => ({ user }));
  const requests: (ScreenShareRequest | "camera")[] = [];
  let finish: (outcome: PictureStart) => void;
  let takenBack: AbortSignal;
  // The promise runs its function at once, and confirmScreenShare reaches this call before its
  // first await. So finish is ready as soon as confirmScreenShare has been called, without
  // waiting.
  const start = (request: ScreenShareRequest | "camera", signal: AbortSignal) => {
    requests.push(request);
    takenBack = signal;
    return new Promise<PictureStart>((resolve) => (finish = resolve));
  };
  const stopScreenShare = vi.fn<() => void>();
  const picker = createScreenPicker({
    isScreenOn: () => isScreenOn,
    startScreenShare: start,
    startCamera: (signal) => start("camera", signal),
    stopScreenShare,
    account,
    onClose: (end) => ends.push(end),
  });
  // Presses the button once: this opens the picker, or calls stopScreenShare when isScreenOn is
  // true.
  picker.toggleScreen();
  return {
    ...picker,
    account,
    requests,
    stopScreenShare,
    // This and finish look up their variable when called, because every start replaces the signal
    // and the resolver. Values returned directly would be those from before the first start.
    isTakenBack: () => takenBack.aborted,
    now: picker.state.getState,
    status: () => screenShareDialogStatus(picker.state.getState()),
    finish: (outcome: PictureStart) => finish(outcome),
  };
}

function inShell(getDisplaySources: DesktopShell["getDisplaySources"]): void {
  vi.stubGlobal("velmoraDesktop", { getDisplaySources });
}

test("the tab and the chosen source follow what is there", async () => {
  // The shell reads this variable at each call, so assigning to it changes what the next refresh
  // finds.
  let listed: DisplaySource[] = [aScreen("s"), aWindow("a"), aWindow("b")];
  inShell(() => Promise.resolve(listed));
  saveVoiceSetting("voiceScreenShareSurface", "window");
  const { now, refreshScreenShareSources, selectSource, handleSelectScreenShareSurface } =
    aPicker();
  await refreshScreenShareSources();
  // The screen comes first in the list, but the window tab is open, so its first window is chosen.
  expect(now().screenShareSourceId).toBe("a");
  selectSource(aWindow("b"));
  const held = now().screenShareSources;
  // New objects that differ in their thumbnails alone. The state has to keep the very same array,
  // and the choice of b with it.
  listed = listed.map((source) => ({ ...source, thumbnail: "data:," }));
  await refreshScreenShareSources();
  expect([now().screenShareSourceId, now().screenShareSources === held]).toEqual(["b", true]);

  handleSelectScreenShareSurface("screen");
  // Changing the tab moves the choice to the first source of that kind.
  expect(now().screenShareSourceId).toBe("s");
  handleSelectScreenShareSurface("device");
  listed = [aWindow("a")];
  await refreshScreenShareSources();
  expect(readVoiceSettings().screenShareSurface, "nobody is taken off the cameras").toBe("device");

  handleSelectScreenShareSurface("window");
  // No windows are left, so the tab itself moves to the screens, and the first of the two is
  // chosen.
  listed = [aScreen("s"), aScreen("t")];
  await refreshScreenShareSources();
  expect(readVoiceSettings().screenShareSurface).toBe("screen");
  expect(now().screenShareSourceId).toBe("s");
});

// Without sources the shell isn't stubbed. The three rows end in different tones, yet confirm is
// enabled at the end of each.
test.each([
  { what: "no shell", sources: undefined, tone: "info", text: /системном окне/ },
  { what: "an empty list", sources: async () => [], tone: "warn", text: /не найдены/ },
  {
    what: "a failure",
    // The pattern below is anchored at both ends, so the error's own text must not show up in the
    // status.
    sources: () => Promise.reject(new Error("IPC")),
    tone: "error",
    text: /^Не удалось загрузить источники демонстрации\.$/,
  },
])("with $what the platform's own window can still choose", async ({ sources, tone, text }) => {
  if (sources) inShell(sources);
  const { now, status, refreshScreenShareSources } = aPicker();
  // Not awaited yet, so that the next check sees the time of loading: confirm is off while a shell
  // is being asked, and stays on where there is none.
  const loading = refreshScreenShareSources();
  expect(canConfirmScreenShare(now())).toBe(!sources);
  await loading;
  expect(status().tone).toBe(tone);
  expect(status().text).toMatch(text);
  expect(canConfirmScreenShare(now())).toBe(true);
});

test("a start holds the picker open until it has succeeded", async () => {
  inShell(() => Promise.resolve([aScreen("s")]));
  saveVoiceSetting("voiceScreenShareAudio", true);
  const picker = aPicker();
  const { now, confirmScreenShare, finish, requests, status } = picker;
  await picker.refreshScreenShareSources();
  const first = confirmScreenShare();
  // Returns at once because the first start is pending; otherwise this await would hang, as
  // nothing has settled it. The count of one request below proves it.
  await confirmScreenShare();
  picker.close();
  expect([requests.length, now().screenShareDialogOpen]).toEqual([1, true]);
  // The name is empty because aScreen gives none, and the profile is what a user without a paid
  // tier gets from untouched settings.
  expect(requests[0]).toEqual({
    surface: "screen",
    sourceId: "s",
    sourceName: "",
    profile: { quality: "1080p", fps: 24 },
    withAudio: true,
  });
  // A failure with a message shows that message and leaves the picker open for another try.
  finish({ isOn: false, message: "Доступ к демонстрации экрана отклонен." });
  await first;
  expect(status()).toEqual({ tone: "error", text: "Доступ к демонстрации экрана отклонен." });

  picker.handleSelectScreenShareSurface("device");
  expect(now().screenShareStartError).toBe("");
  const second = confirmScreenShare();
  // Without a message the text comes from the tab, here the one for cameras.
  finish({ isOn: false });
  await second;
  expect(status().text).toBe("Не удалось включить камеру. Проверьте доступ к устройству.");
  const third = confirmScreenShare();
  finish({ isOn: true });
  await third;
  expect(now()).toMatchObject({ screenShareDialogOpen: false, screenShareStartError: "" });
});

test("the same button ends what is shared", () => {
  const { now, stopScreenShare } = aPicker({ isScreenOn: true });
  // aPicker has already pressed the button, so the one call is there before the test does
  // anything.
  expect(stopScreenShare).toHaveBeenCalledOnce();
  expect(now().screenShareDialogOpen).toBe(false);
});

test("the quality stays within the tier, and comes down for good", () => {
  const stored = () => {
    const { screenShareQuality, screenShareFps } = readVoiceSettings();
    return [screenShareQuality, screenShareFps];
  };
  saveVoiceSetting("voiceScreenShareQuality", "1440p");
  saveVoiceSetting("voiceScreenShareFps", 60);
  // With nobody signed in the settings aren't limited, so 1440p at 60 has to survive until the PRO
  // user arrives.
  const { account, applyQuickQualityPreset } = aPicker({ user: null });
  account.setState({ user: aUser({ subscriptionPro: true }) });
  expect(stored()).toEqual(["1440p", 60]);
  applyQuickQualityPreset("hd");
  // HD changes the quality alone; the frame rate stays at 60.
  expect(stored()).toEqual(["1080p", 60]);
  // Raised again, so that losing the tier has both values to bring down.
  saveVoiceSetting("voiceScreenShareQuality", "1440p");
  account.setState({ user: aUser() });
  expect(stored()).toEqual(["1080p", 30]);
  account.setState({ user: aUser({ subscriptionPremium: true }) });
  // The better tier is back, but the lowered values were saved over the old ones.
  expect(stored()).toEqual(["1080p", 30]);
  applyQuickQualityPreset("sd");
  expect(stored()).toEqual(["720p", 30]);
});

test("the cameras are those that are plugged in", async () => {
  let plugged = [
    { kind: "audioinput", deviceId: "m" },
    { kind: "videoinput", deviceId: "c" },
  ];
  // An EventTarget is enough here: the picker needs enumerateDevices and the listeners for
  // devicechange.
  const devices = Object.assign(new EventTarget(), {
    enumerateDevices: () => Promise.resolve(plugged),
  });
  vi.stubGlobal("navigator", { mediaDevices: devices });
  saveVoiceSetting("voiceScreenShareSurface", "device");
  const { now, status, followCameras } = aPicker();
  const stopFollowing = followCameras();
  await vi.waitFor(() => expect(status().tone).toBe("ok"));
  expect(now().videoSourceDevices).toHaveLength(1);
  // Nothing was chosen before, so the first camera is stored; the microphone m is left out.
  expect(readVoiceSettings().videoInputId).toBe("c");
  plugged = [{ kind: "videoinput", deviceId: "e" }];
  devices.dispatchEvent(new Event("devicechange"));
  await vi.waitFor(() => expect(readVoiceSettings().videoInputId, "the other is gone").toBe("e"));

  plugged = [];
  devices.dispatchEvent(new Event("devicechange"));
  // Checked right after the event, while the read is still under way. The list holds e at this
  // point, so loading must not be shown.
  expect(now().videoSourceDevicesLoading, "what is shown stays meanwhile").toBe(false);
  await vi.waitFor(() => expect(status().tone).toBe("warn"));
  expect(canConfirmScreenShare(now())).toBe(false);
  stopFollowing();
  // The list is empty now, so a refresh would set loading to true before its first await. Finding
  // false right after the event shows that the listener is gone.
  plugged = [{ kind: "videoinput", deviceId: "d" }];
  devices.dispatchEvent(new Event("devicechange"));
  expect(now().videoSourceDevicesLoading).toBe(false);
});

test("a start can be taken back, and says nothing afterwards", async () => {
  saveVoiceSetting("voiceScreenShareSurface", "device");
  const { now, confirmScreenShare, close, cancel, isTakenBack, finish } = aPicker();
  const started = confirmScreenShare();
  // A plain close is ignored during a start; cancel below aborts the signal and closes.
  close();
  expect(now().screenShareDialogOpen, "a slip of the hand").toBe(true);
  cancel();
  expect(isTakenBack()).toBe(true);
  // The late failure carries a message, but confirmScreenShare stops at the aborted signal, so no
  // error reaches the state.
  finish({ isOn: false, message: "Не удалось включить камеру." });
  await started;
  expect(now()).toMatchObject({
    screenShareDialogOpen: false,
    screenShareStartPending: false,
    screenShareStartError: "",
  });
});
