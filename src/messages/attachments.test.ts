/*
 * Checks the pure helpers that turn attachment addresses, sizes, durations, speeds and recording
 * types into text or decisions. Most tests are tables of an input and its result, with the edges
 * and unusable values among the rows.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { formatSize, getAttachmentName, isAudioFileName } from "./attachments";
import { formatDuration } from "./sound/durations";
import { formatPlaybackRate } from "./sound/playbackRate";
import { getVoiceExtension, pickVoiceMimeType } from "./sound/recorderTypes";

// The second name is encoded twice: the query gives `%D0%9E`, and decoding again gives the letter.
// In the third the query gives `50% off`, whose lone percent sign must outlive that second
// decoding. An empty name falls back to all that follows the last slash, query included.
it.each([
  ["/uploads/1.bin?name=%D0%9E%D1%82%D1%87%D1%91%D1%82.pdf", "Отчёт.pdf"],
  ["/uploads/1.bin?name=%25D0%259E.pdf", "О.pdf"],
  ["/uploads/1.bin?name=50%25+off.pdf", "50% off.pdf"],
  ["/uploads/1.bin?name=", "1.bin?name="],
  ["/uploads/1.bin", "1.bin"],
  ["https://elsewhere.example/", "file"],
  [null, "file"],
])("the file at %j is called %j", (address, name) => {
  expect(getAttachmentName(address)).toBe(name);
});

// The bare "ogg" fails because the dot belongs to the extension.
it("sounds are known by their names, in any letter case", () => {
  expect(["a.OGG", "voice.webm", "a.ogg.txt", "ogg", ""].map(isAudioFileName)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});

// The unit is chosen before rounding, so one byte less than a megabyte reads 1024.0 KB.
it.each([
  [0, "0 B"],
  [1023, "1023 B"],
  [1536, "1.5 KB"],
  [1024 * 1024 - 1, "1024.0 KB"],
  [5 * 1024 * 1024, "5.0 MB"],
  [null, ""],
  [NaN, ""],
])("%d bytes read %j", (bytes, text) => {
  expect(formatSize(bytes)).toBe(text);
});

// Parts of a second are cut off, not rounded, and minutes run on past the hour.
it.each([
  [75.9, "1:15"],
  [3600, "60:00"],
  [-5, "0:00"],
  [NaN, "0:00"],
  [null, "0:00"],
])("%d seconds read %j", (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text);
});

it.each([
  [1, "1x"],
  [1.5, "1.5x"],
  ["0.75", "0.75x"],
  [1.999, "2x"],
  [5, "2x"],
  [0.3, "0.5x"],
  [0, "1x"],
  ["fast", "1x"],
])("the speed %j reads %j", (rate, text) => {
  expect(formatPlaybackRate(rate)).toBe(text);
});

describe("a voice message", () => {
  // Otherwise the stubbed recorder would remain for the tests that follow.
  afterEach(() => vi.unstubAllGlobals());

  it("is recorded in the best format that the recorder has", () => {
    // Must come before the stub: it covers an environment without a recorder.
    expect(pickVoiceMimeType()).toBe("");
    vi.stubGlobal("MediaRecorder", { isTypeSupported: (type: string) => type.includes("ogg") });
    expect(pickVoiceMimeType()).toBe("audio/ogg;codecs=opus");
  });

  it.each([
    ["audio/webm;codecs=opus", "webm"],
    ["audio/MP4", "m4a"],
    ["audio/mpeg", "mp3"],
    ["video/ogg", "ogg"],
    ["", "webm"],
  ])("of the type %j ends in %j", (type, extension) => {
    expect(getVoiceExtension(type)).toBe(extension);
  });
});
