/*
 * Checks the pure rules of screen sharing: limits by tier, capture frame rates, size limits for
 * desktop sources, the order of fallback profiles, the ultrawide switch and surface names. Nothing
 * is captured here, so neither a browser nor a shell has to be imitated.
 */
import { describe, expect, test } from "vitest";
import {
  getDesktopSourceConstraints,
  getScreenCaptureProfiles,
  getScreenPerfProfile,
  normalizeScreenProfileBySource,
} from "./screenCapture";
import {
  getAllowedScreenShareFpsOptions,
  getAllowedScreenShareQualityOptions,
  normalizeScreenSharePresetForPlan,
} from "./screenSharePlan";
import { normalizeScreenShareSurface } from "./screenSharePresets";

describe("the user's tier", () => {
  // The last row covers untidy input: " 2160P" is trimmed and lowercased before it is capped to
  // 1440p, while "x" is no number and falls back to 24.
  test.each([
    { paid: false, quality: "1440p", fps: 60, allowed: { quality: "1080p", fps: 30 } },
    { paid: false, quality: "720p", fps: 15, allowed: { quality: "720p", fps: 15 } },
    { paid: true, quality: "uwqhd", fps: 60, allowed: { quality: "1440p", fps: 60 } },
    { paid: true, quality: " 2160P", fps: "x", allowed: { quality: "1440p", fps: 24 } },
  ])("$quality at $fps, paid $paid", ({ paid, quality, fps, allowed }) => {
    expect(normalizeScreenSharePresetForPlan(quality, fps, paid)).toEqual(allowed);
  });

  test("decides what the picker offers", () => {
    const offered = (paid: boolean) => [
      ...getAllowedScreenShareQualityOptions(paid).map((preset) => preset.label),
      ...getAllowedScreenShareFpsOptions(paid),
    ];
    expect(offered(false)).toEqual(["720p (HD)", "1080p (Full HD)", 15, 24, 30]);
    expect(offered(true)).toEqual(["720p (HD)", "1080p (Full HD)", "1440p (QHD)", 15, 24, 30, 60]);
  });
});

// 1440p has 3,686,400 pixels, under the 4,000,000 that count as large, so it may reach 30; uwqhd
// has 4,953,600 and stops at 24. An unknown quality is taken as 1080p.
test.each([
  { quality: "1440p", fps: 60, captured: 30 },
  { quality: "uwqhd", fps: 30, captured: 24 },
  { quality: "720p", fps: 15, captured: 15 },
  { quality: "unknown", fps: 60, captured: 30 },
])("$quality at $fps is captured at $captured frames", ({ quality, fps, captured }) => {
  expect(getScreenPerfProfile(quality, fps).targetFps).toBe(captured);
});

// Limits stand as frame rate, width, height. For 720p the height follows the source: 1280 * 1440 /
// 2560 = 720. Without a source size no height is sent, hence two numbers.
test.each([
  { quality: "uwqhd", source: { width: 2560, height: 1080 }, limits: [24, 2560, 1080] },
  { quality: "1440p", source: { width: 1920, height: 1080 }, limits: [30, 1920, 1080] },
  { quality: "720p", source: { width: 2560, height: 1440 }, limits: [30, 1280, 720] },
  { quality: "1080p", source: null, limits: [30, 1920] },
])("a desktop source is never scaled up: $source at $quality", ({ quality, source, limits }) => {
  const { mandatory, optional } = getDesktopSourceConstraints("screen:1", quality, 30, source);
  expect(mandatory).toEqual({ chromeMediaSource: "desktop", chromeMediaSourceId: "screen:1" });
  expect(optional.flatMap((limit) => Object.values(limit))).toEqual(limits);
});

test("a failed capture is tried again with the next profiles", () => {
  const tried = getScreenCaptureProfiles("1440p", 30);
  expect(tried.map(({ quality, fps }) => `${quality}/${fps}`)).toEqual([
    "1440p/30",
    "1080p/30",
    "720p/24",
    "720p/15",
  ]);
  // 2160p at 60 is not among the four fallbacks, so all of them follow it; 1440p at 30 is one of
  // them and is not tried twice.
  expect(getScreenCaptureProfiles("2160p", 60)).toHaveLength(5);
});

test("an ultrawide display gets the wide preset", () => {
  const profile = { quality: "1080p", fps: 30 } as const;
  // 2560 / 1080 is about 2.37, above the limit of 2.2; 1920 / 1080 is about 1.78.
  expect(normalizeScreenProfileBySource(profile, { width: 2560, height: 1080 })).toEqual({
    quality: "uwqhd",
    fps: 30,
  });
  // The very same object must come back, because the capture code tells an ultrawide source by
  // comparing references.
  expect(normalizeScreenProfileBySource(profile, { width: 1920, height: 1080 })).toBe(profile);
  expect(normalizeScreenProfileBySource(profile, { width: 2560 })).toBe(profile);
});

test("only the exact name of a surface counts", () => {
  expect(["window", "device", "Window", undefined].map(normalizeScreenShareSurface)).toEqual([
    "window",
    "device",
    "screen",
    "screen",
  ]);
});
