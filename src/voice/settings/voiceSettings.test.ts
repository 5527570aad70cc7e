/*
 * Checks the voice settings through the real `localStorage`: defaults, the reading of odd texts,
 * the two stored forms of noise suppression, and the announcement of writes. Cases put raw text
 * into the storage and read it back through `readVoiceSettings`, or save through the module and
 * look at what listeners and storage got. The labels of push-to-talk keys are checked at the end.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { formatPttKey } from "./pttKey";
import {
  onVoiceSettings,
  readVoiceSettings,
  saveNoiseSuppressionOption,
  saveVoiceSetting,
} from "./voiceSettings";

beforeEach(() => {
  localStorage.clear();
});

/**
 * Writes past the module, so no listener hears of it from the save functions.
 */
function store(texts: Record<string, string>): void {
  for (const [key, text] of Object.entries(texts)) {
    localStorage.setItem(key, text);
  }
}

test("without stored values the defaults count", () => {
  // `toEqual` compares the whole object, so a new setting has to be added here with its default.
  expect(readVoiceSettings()).toEqual({
    noiseSuppressionModeSetting: "sonveil",
    noiseSuppression: true,
    noiseSuppressionProfile: "ai",
    audioTuningMode: "auto",
    echoCancellation: true,
    sonveilAggressiveness: 0.92,
    sonveilAdaptivity: 0.82,
    sonveilReverbSuppression: 0.68,
    sonveilEchoTailSuppression: 0.62,
    micGain: 0.95,
    outputVolume: 1,
    pushToTalk: false,
    pttKey: "KeyV",
    videoInputId: "",
    screenShareAudio: false,
    screenShareSurface: "screen",
    screenShareQuality: "1080p",
    screenShareFps: 24,
  });
});

describe("noise suppression is stored in two forms", () => {
  // A stored mode wins over flag and profile, even an empty one: it reads as "sonveil" although
  // the flag says "0". Only a missing mode lets the older form decide.
  test.each([
    { mode: null, flag: "0", profile: "standard", read: "off" },
    { mode: null, flag: "1", profile: "standard", read: "basic" },
    { mode: null, flag: "1", profile: "loud", read: "sonveil" },
    { mode: "BASIC ", flag: "0", profile: "ai", read: "basic" },
    { mode: "", flag: "0", profile: "ai", read: "sonveil" },
  ])("mode $mode over flag $flag and profile $profile reads $read", (stored) => {
    // A null mode leaves the key out altogether, because an empty text would count as stored.
    store({
      voiceNoiseSuppression: stored.flag,
      voiceNoiseSuppressionProfile: stored.profile,
      ...(stored.mode === null ? {} : { voiceNoiseSuppressionMode: stored.mode }),
    });
    expect(readVoiceSettings()).toMatchObject({
      noiseSuppressionModeSetting: stored.read,
      noiseSuppression: stored.read !== "off",
      noiseSuppressionProfile: stored.read === "basic" ? "standard" : "ai",
    });
  });

  test("both are written before anybody hears of it", () => {
    // The storage is inspected inside the listener, at the moment of the announcement; a check
    // after the save could not tell whether a key was written too late.
    const heard = vi.fn<() => void>(() => {
      expect(Object.fromEntries(Object.entries(localStorage))).toEqual({
        voiceNoiseSuppressionMode: "off",
        voiceNoiseSuppression: "0",
        voiceNoiseSuppressionProfile: "ai",
      });
    });
    const stop = onVoiceSettings(heard);
    saveNoiseSuppressionOption("off");
    stop();
    // Without this count the test would also pass if the listener were never called.
    expect(heard).toHaveBeenCalledTimes(1);
  });
});

// Numbers out of range are clamped, but an empty or unreadable gain gives the default 0.95, not 0.
// A frame rate that is not on offer falls back to 24 and is not rounded. An empty flag reads as
// false even where the default is true.
test.each([
  { key: "voiceMicGain", text: "3", field: "micGain", value: 2 },
  { key: "voiceMicGain", text: "-1", field: "micGain", value: 0 },
  { key: "voiceMicGain", text: "", field: "micGain", value: 0.95 },
  { key: "voiceMicGain", text: "loud", field: "micGain", value: 0.95 },
  { key: "voiceSonveilAggressiveness", text: "0.2", field: "sonveilAggressiveness", value: 0.5 },
  { key: "voiceScreenShareFps", text: "25", field: "screenShareFps", value: 24 },
  { key: "voiceScreenShareFps", text: "60", field: "screenShareFps", value: 60 },
  { key: "voiceScreenShareQuality", text: "4K", field: "screenShareQuality", value: "1080p" },
  { key: "voiceScreenShareQuality", text: "UWQHD", field: "screenShareQuality", value: "uwqhd" },
  { key: "voicePushToTalk", text: "true", field: "pushToTalk", value: true },
  { key: "voiceEchoCancellation", text: "", field: "echoCancellation", value: false },
  { key: "voicePttKey", text: "", field: "pttKey", value: "KeyV" },
])("$key holding '$text' reads $value", ({ key, text, field, value }) => {
  store({ [key]: text });
  expect(readVoiceSettings()).toHaveProperty(field, value);
});

test("every write is announced, until the listener leaves", () => {
  const heard: number[] = [];
  const stop = onVoiceSettings(() => heard.push(readVoiceSettings().micGain));
  saveVoiceSetting("voiceMicGain", 0.5);
  // Saving the same value again is announced as well, and so is the change of another setting
  // below, which is why 0.5 is heard three times.
  saveVoiceSetting("voiceMicGain", 0.5);
  saveVoiceSetting("voicePushToTalk", true);
  store({ voiceMicGain: "0.7" });
  // Browsers send this event only to the other tabs, so the test has to play the other tab itself,
  // after the value is in the storage.
  window.dispatchEvent(new StorageEvent("storage", { key: "voiceMicGain", newValue: "0.7" }));
  stop();
  saveVoiceSetting("voiceMicGain", 1);
  expect(heard, "the last one comes from another tab").toEqual([0.5, 0.5, 0.5, 0.7]);
  // Flags are written as "1", though "true" is understood when read.
  expect(localStorage.getItem("voicePushToTalk")).toBe("1");
});

// Only the prefixes "Key" and "Digit" are cut off. An empty or missing code gets the label of the
// default key, `KeyV`.
test.each([
  ["KeyV", "V"],
  ["Digit5", "5"],
  ["Space", "Space"],
  ["Escape", "Esc"],
  ["ShiftLeft", "ShiftLeft"],
  ["", "V"],
  [undefined, "V"],
])("the key %s is labelled %s", (code, label) => {
  expect(formatPttKey(code)).toBe(label);
});
