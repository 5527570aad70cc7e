import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aStream, aTrack } from "../../voice/session/aMediaDevice.testing";
import { onVoiceSettings, saveVoiceSetting } from "../../voice/settings/voiceSettings";
import { createCameraPreview } from "./cameraPreview";
import { createKeyCapture } from "./keyCapture";
import { openDevice } from "./openDevice";
import { createVoiceChoices } from "./voiceChoices";

beforeEach(() => localStorage.clear());
const ends: (() => void)[] = [];
afterEach(() => ends.splice(0).forEach((end) => end()));

function theChoices() {
  const choices = createVoiceChoices();
  ends.push(choices.getState().start());
  const told = vi.fn<() => void>();
  ends.push(onVoiceSettings(told));
  return { choices, now: choices.getState, told };
}

test("opening the settings puts the stored texts right without a word to a running call", () => {
  localStorage.setItem("voiceMicGain", "3");
  localStorage.setItem("voicePttKey", "");
  const { now, told } = theChoices();
  expect(["voiceMicGain", "voicePttKey"].map((key) => localStorage.getItem(key))).toEqual([
    "2",
    "KeyV",
  ]);
  now().change("micGain", 2);
  expect(told).not.toHaveBeenCalled();
  now().change("noiseSuppressionModeSetting", "basic");
  expect(told).toHaveBeenCalledTimes(1);
  expect(localStorage.getItem("voiceNoiseSuppressionProfile")).toBe("standard");
  // From the call's own controls.
  saveVoiceSetting("voicePushToTalk", true);
  expect(now().settings).toMatchObject({ pushToTalk: true, micGain: 2 });
});

const camera = (deviceId: string) => ({ kind: "videoinput", deviceId }) as MediaDeviceInfo;

test.each([
  ["the browser names none yet", [camera("")], "mine", []],
  ["there is another one now", [camera("other")], "", ["other"]],
  ["it is there", [camera("mine")], "mine", ["mine"]],
  ["there is no list", null, "mine", []],
])("the chosen camera when %s", async (_when, devices, chosen, offered) => {
  vi.stubGlobal("navigator", {
    mediaDevices: {
      enumerateDevices: () => (devices ? Promise.resolve(devices) : Promise.reject(new Error())),
      addEventListener: () => {},
      removeEventListener: () => {},
    },
  });
  localStorage.setItem("voiceVideoInputId", "mine");
  const { choices, now } = theChoices();
  const preview = createCameraPreview(choices);
  ends.push(preview.getState().start());
  await settled();
  expect(now().settings.videoInputId).toBe(chosen);
  expect(preview.getState().cameras.map(({ deviceId }) => deviceId)).toEqual(offered);
});

test.each([
  ["OverconstrainedError", [{ deviceId: { exact: "gone" } }, true]],
  ["NotAllowedError", [{ deviceId: { exact: "gone" } }]],
])("a check of a device that answers %s asks for %j", async (name, expected) => {
  const asked: unknown[] = [];
  const getUserMedia = ({ audio }: MediaStreamConstraints) => {
    asked.push(audio);
    return audio === true
      ? Promise.resolve(aStream(aTrack()))
      : Promise.reject(new DOMException("", name));
  };
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia } });
  await openDevice("audio", "gone", new AbortController().signal).catch(() => {});
  expect(asked).toEqual(expected);
});

test("a talk key is taken from whatever has the focus, and Escape takes none", () => {
  const taken: string[] = [];
  const { begin } = createKeyCapture((code) => taken.push(code)).getState();
  const field = document.body.appendChild(document.createElement("input"));
  const press = (code: string, more: KeyboardEventInit = {}) =>
    field.dispatchEvent(
      new KeyboardEvent("keydown", { code, bubbles: true, cancelable: true, ...more }),
    );
  begin();
  expect(press("Enter", { repeat: true }), "held since the button").toBe(false);
  expect([press("KeyA", { isComposing: true }), press("KeyB"), press("KeyC")]).toEqual([
    true,
    false,
    true,
  ]);
  begin();
  expect(press("Escape")).toBe(false);
  begin();
  window.dispatchEvent(new Event("blur"));
  press("KeyD");
  expect(taken).toEqual(["KeyB"]);
});
