/*
 * Pins down how a wish for noise suppression turns into what really runs, and which reason is
 * given when that is less. The tests follow the path of a capture: platform abilities yield a
 * plan, and the engine that came out yields the reported state. Plain values stand in for the
 * browser's abilities, so no audio is needed.
 */
import { describe, expect, test } from "vitest";
import {
  getVoiceNoiseSuppressionRuntimePlan,
  resolveSonveilCapabilities,
  resolveVoiceNoiseSuppressionRolloutPlan,
} from "./noiseSuppressionPlan";
import { getVoiceNoiseSuppressionProfileConfig } from "../settings/noiseSuppressionProfile";
import { buildVoiceNoiseSuppressionRuntimeState } from "./noiseSuppressionRuntime";

describe("what runs, by what was asked for and by the engine", () => {
  // Columns are the requested mode, the engine, then the effective mode, its profile, the reason
  // and whether it is degraded. The engine decides the effective mode, and any difference from the
  // request counts as degraded, even upwards: basic by rnnoise-ai gives sonveil and true. A
  // degraded state may lack a reason, as sonveil by rnnoise shows. Case and outer spaces of the
  // engine don't matter, and the unknown warp ends as off.
  test.each([
    ["sonveil", "rnnoise-ai", "sonveil", "sonveil-v1", null, false],
    ["sonveil", "rnnoise", "basic", "basic-v1", null, true],
    ["sonveil", "browser", "basic", "basic-v1", "browser-fallback", true],
    ["sonveil", "local", "basic", "basic-v1", "local-processing-only", true],
    ["sonveil", "off", "off", "off", "engine-unavailable", true],
    ["basic", "RNNoise-AI ", "sonveil", "sonveil-v1", null, true],
    ["basic", "rnnoise", "basic", "basic-v1", null, false],
    ["basic", "browser", "basic", "basic-v1", null, false],
    ["basic", "warp", "off", "off", "engine-unavailable", true],
    ["off", "rnnoise-ai", "sonveil", "sonveil-v1", null, true],
    ["off", "local", "off", "off", null, false],
    ["off", "off", "off", "off", null, false],
  ])("%s by %s", (requestedMode, engine, mode, profileId, reason, degraded) => {
    expect(buildVoiceNoiseSuppressionRuntimeState({ requestedMode, engine })).toMatchObject({
      effectiveMode: mode,
      effectiveProfileId: profileId,
      degradedReason: reason,
      degraded,
      fallbackUsed: false,
    });
  });

  test("a reason of the capture counts more", () => {
    // In the table sonveil by browser gives browser-fallback; a reason handed in, as
    // captureMicrophone does when the denoiser fails, must not be replaced by such a derived one.
    const state = buildVoiceNoiseSuppressionRuntimeState({
      engine: "browser",
      degradedReason: "rnnoise-unavailable",
    });
    expect(state.degradedReason).toBe("rnnoise-unavailable");
  });
});

test("a build without the full mode gives the lighter one", () => {
  // The request itself stays sonveil, and only the effective request drops to basic, so both
  // remain tellable.
  expect(resolveVoiceNoiseSuppressionRolloutPlan({ sonveilEnabled: false })).toEqual({
    requestedMode: "sonveil",
    requestedProfileId: "sonveil-v1",
    effectiveRequestedMode: "basic",
    effectiveRequestedProfileId: "basic-v1",
    degradedReason: "sonveil-rollout-disabled",
    rolloutUsed: true,
  });
});

test.each([
  { context: true, worklet: true, profile: "ai", engine: "rnnoise-ai", browser: false },
  { context: true, worklet: true, profile: "standard", engine: "rnnoise", browser: false },
  { context: true, worklet: false, reason: "audioworklet-unavailable" },
  { context: false, worklet: false, reason: "audio-context-unavailable" },
])("the capture plan on $context, $worklet", (platform) => {
  // The rows without a denoiser name only their reason and take the rest from here: profile ai,
  // treated by the browser.
  const { profile = "ai", engine = "browser", browser = true, reason = null } = platform;
  // Same order as in planCapture: the abilities come first, because the plan needs
  // supportsRnnoise. With both missing, the audio context is the reason given.
  const { supportsRnnoise, degradedReason } = resolveSonveilCapabilities({
    requestedMode: profile === "ai" ? "sonveil" : "basic",
    supportsAudioContext: platform.context,
    supportsAudioWorklet: platform.worklet,
  });
  const plan = getVoiceNoiseSuppressionRuntimePlan({ enabled: true, profile, supportsRnnoise });
  // The browser's suppression is on exactly where the denoiser is not, so the voice is not treated
  // twice.
  expect([plan.noiseEngine, plan.withBrowserNs, degradedReason]).toEqual([engine, browser, reason]);
  // The profile stays as asked even when the browser has to step in.
  expect(plan.nsProfileConfig.profile).toBe(profile);
});

test("own tunings are kept within bounds, and only the full mode takes them", () => {
  const sliders = { aggressiveness: 0.3, adaptivity: 1.5, reverbSuppression: "x" };
  // 0.3 is raised to 0.5 and 1.5 cut to 1, while the text and the absent echo tail get the
  // defaults 0.68 and 0.62.
  expect(getVoiceNoiseSuppressionProfileConfig("ai", "custom", sliders)).toMatchObject({
    rnnoiseAggressiveness: 0.5,
    rnnoiseAdaptivity: 1,
    rnnoiseReverbSuppression: 0.68,
    rnnoiseEchoTailSuppression: 0.62,
    rnnoiseProfileMode: "manual",
  });
  // The slider's 0.3 is ignored here: neither it nor its bound 0.5 comes out, but the profile's
  // own 0.72.
  expect(
    getVoiceNoiseSuppressionProfileConfig("standard", "custom", sliders).rnnoiseAggressiveness,
  ).toBe(0.72);
  // A profile id outweighs the profile argument: trimmed and in lower case it turns standard into
  // ai, and its version is kept.
  const byId = getVoiceNoiseSuppressionProfileConfig("standard", "auto", null, {
    profileId: " Sonveil-v2",
  });
  expect([byId.profile, byId.profileId]).toEqual(["ai", "sonveil-v2"]);
});
