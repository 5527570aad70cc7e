import type { NoiseSuppressionOption, NoiseSuppressionProfile } from "./noiseSuppressionOption";

/** How the microphone is treated until the user chooses otherwise. */
export const DEFAULT_VOICE_NOISE_SUPPRESSION_ENABLED = true;
export const DEFAULT_VOICE_NOISE_SUPPRESSION_PROFILE: NoiseSuppressionProfile = "ai";
export const DEFAULT_VOICE_NOISE_SUPPRESSION_REQUESTED_MODE: NoiseSuppressionOption = "sonveil";
export const DEFAULT_VOICE_ECHO_CANCELLATION = true;
export const DEFAULT_VOICE_SONVEIL_AGGRESSIVENESS = 0.92;
export const DEFAULT_VOICE_SONVEIL_ADAPTIVITY = 0.82;
export const DEFAULT_VOICE_SONVEIL_REVERB_SUPPRESSION = 0.68;
export const DEFAULT_VOICE_SONVEIL_ECHO_TAIL_SUPPRESSION = 0.62;
export const DEFAULT_VOICE_MIC_GAIN = 0.95;

/** The names under which the tunings are reported; a build may bring out others. */
export const DEFAULT_VOICE_SONVEIL_PROFILE_ID = profileId(
  import.meta.env.VITE_SONVEIL_PROFILE_ID,
  "sonveil-v1",
);
export const DEFAULT_VOICE_BASIC_PROFILE_ID = profileId(
  import.meta.env.VITE_BASIC_PROFILE_ID,
  "basic-v1",
);

/** A build with "0" here gives everybody the lighter mode instead of the full one. */
export const SONVEIL_ROLLOUT_ENABLED = import.meta.env.VITE_SONVEIL_ENABLED !== "0";

function profileId(configured: string | undefined, fallback: string): string {
  return (configured ?? "").trim().toLowerCase() || fallback;
}
