/*
 * Caps a screen share's quality and frame rate to the user's tier. The option lists for the picker
 * and the normalizer for a chosen profile read the same limits, so what is offered and what is
 * applied agree. Qualities are compared by their rank in the preset list, frame rates as numbers.
 */
import {
  getQualityOrderIndex,
  normalizeScreenShareFps,
  normalizeScreenShareQuality,
  SCREEN_SHARE_FPS_OPTIONS,
  SCREEN_SHARE_QUALITY_OPTIONS,
  type ScreenShareFps,
  type ScreenSharePreset,
  type ScreenShareProfile,
  type ScreenShareQuality,
} from "./screenSharePresets";

const SCREEN_SHARE_FREE_MAX_QUALITY: ScreenShareQuality = "1080p";
const SCREEN_SHARE_FREE_MAX_FPS: ScreenShareFps = 30;
const SCREEN_SHARE_PREMIUM_MAX_QUALITY: ScreenShareQuality = "1440p";
const SCREEN_SHARE_PREMIUM_MAX_FPS: ScreenShareFps = 60;

interface ScreenSharePlanLimits {
  maxQuality: ScreenShareQuality;
  maxFps: ScreenShareFps;
}

/** What the user's tier allows. Settings are stored as chosen and limited where they are applied. */
function getScreenSharePlanLimits(isPremiumOrPro: boolean): ScreenSharePlanLimits {
  return isPremiumOrPro
    ? { maxQuality: SCREEN_SHARE_PREMIUM_MAX_QUALITY, maxFps: SCREEN_SHARE_PREMIUM_MAX_FPS }
    : { maxQuality: SCREEN_SHARE_FREE_MAX_QUALITY, maxFps: SCREEN_SHARE_FREE_MAX_FPS };
}

export function getAllowedScreenShareQualityOptions(isPremiumOrPro: boolean): ScreenSharePreset[] {
  // 1440p has rank 2, so a paid user is offered ranks 0 to 2; uwqhd, at rank 3, is left out.
  const maxRank = getQualityOrderIndex(getScreenSharePlanLimits(isPremiumOrPro).maxQuality);
  return SCREEN_SHARE_QUALITY_OPTIONS.filter(
    (preset) => getQualityOrderIndex(preset.value) <= maxRank,
  );
}

export function getAllowedScreenShareFpsOptions(isPremiumOrPro: boolean): ScreenShareFps[] {
  const { maxFps } = getScreenSharePlanLimits(isPremiumOrPro);
  return SCREEN_SHARE_FPS_OPTIONS.filter((fps) => fps <= maxFps);
}

function normalizeScreenShareQualityForPlan(
  quality: unknown,
  isPremiumOrPro: boolean,
): ScreenShareQuality {
  // Normalizing comes first, so an unknown quality becomes 1080p, which both tiers allow.
  const chosen = normalizeScreenShareQuality(quality);
  const { maxQuality } = getScreenSharePlanLimits(isPremiumOrPro);
  return getQualityOrderIndex(chosen) > getQualityOrderIndex(maxQuality) ? maxQuality : chosen;
}

function normalizeScreenShareFpsForPlan(fps: unknown, isPremiumOrPro: boolean): ScreenShareFps {
  const chosen = normalizeScreenShareFps(fps);
  const { maxFps } = getScreenSharePlanLimits(isPremiumOrPro);
  // The cap is itself one of the offered rates, so the result stays a valid option: 60 without a
  // paid tier becomes 30, and 15 stays 15.
  return chosen > maxFps ? maxFps : chosen;
}

export function normalizeScreenSharePresetForPlan(
  quality: unknown,
  fps: unknown,
  isPremiumOrPro: boolean,
): ScreenShareProfile {
  return {
    quality: normalizeScreenShareQualityForPlan(quality, isPremiumOrPro),
    fps: normalizeScreenShareFpsForPlan(fps, isPremiumOrPro),
  };
}
