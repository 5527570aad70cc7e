/*
 * Reports how the suppression that really runs compares with the one that was asked for. The
 * request goes through the same rollout step as the plan, the running engine is translated back
 * into a mode, and the two are compared. The result is a fresh snapshot, so it has to be built
 * again when the engine changes.
 */
import { type NoiseEngine, normalizeVoiceNoiseEngine } from "./noiseEngine";
import type { NoiseSuppressionOption } from "../settings/noiseSuppressionOption";
import {
  type DegradedReason,
  getVoiceNoiseSuppressionProfileId,
  resolveVoiceNoiseSuppressionRolloutPlan,
} from "./noiseSuppressionPlan";

/** What was asked for, what runs, and why they differ. */
export interface NoiseSuppressionRuntimeState {
  requestedMode: NoiseSuppressionOption;
  requestedProfileId: string;
  effectiveMode: NoiseSuppressionOption;
  effectiveProfileId: string;
  engine: NoiseEngine;
  degradedReason: DegradedReason | null;
  /**
   * Can be true without a reason: "sonveil" asked for, the rollout on and the engine "rnnoise"
   * give the mode "basic" and a null reason.
   */
  degraded: boolean;
  /** Another microphone was captured than the chosen one, or the build changed the request. */
  fallbackUsed: boolean;
}

export function buildVoiceNoiseSuppressionRuntimeState({
  requestedMode,
  engine: runningEngine = "off",
  degradedReason: givenReason = null,
  fallbackUsed = false,
}: {
  requestedMode?: unknown;
  engine?: unknown;
  degradedReason?: DegradedReason | null;
  fallbackUsed?: boolean;
} = {}): NoiseSuppressionRuntimeState {
  const plan = resolveVoiceNoiseSuppressionRolloutPlan({ requestedMode });
  const engine = normalizeVoiceNoiseEngine(runningEngine);
  const effectiveMode = modeOf(engine, plan.requestedMode);
  // The first reason found wins: the caller's own, then the rollout's, and last what the engine
  // alone reveals.
  const degradedReason =
    givenReason || plan.degradedReason || missingEngineReason(engine, plan.requestedMode);
  const effectiveProfileId =
    effectiveMode !== "off" && effectiveMode === plan.effectiveRequestedMode
      ? plan.effectiveRequestedProfileId
      : getVoiceNoiseSuppressionProfileId(effectiveMode);
  return {
    requestedMode: plan.requestedMode,
    requestedProfileId: plan.requestedProfileId,
    effectiveMode,
    effectiveProfileId,
    engine,
    degradedReason,
    degraded:
      degradedReason !== null ||
      plan.requestedMode !== effectiveMode ||
      plan.requestedProfileId !== effectiveProfileId,
    fallbackUsed: fallbackUsed || plan.rolloutUsed,
  };
}

/**
 * The "rnnoise-ai" engine counts as "sonveil" before the request is looked at. Any other running
 * engine counts as "basic", unless "off" was asked for.
 */
function modeOf(engine: NoiseEngine, requested: NoiseSuppressionOption): NoiseSuppressionOption {
  if (engine === "rnnoise-ai") {
    return "sonveil";
  }
  return engine === "off" || requested === "off" ? "off" : "basic";
}

function missingEngineReason(
  engine: NoiseEngine,
  requested: NoiseSuppressionOption,
): DegradedReason | null {
  if (requested !== "off" && engine === "off") {
    return "engine-unavailable";
  }
  if (requested === "sonveil" && engine === "browser") {
    return "browser-fallback";
  }
  return requested === "sonveil" && engine === "local" ? "local-processing-only" : null;
}
