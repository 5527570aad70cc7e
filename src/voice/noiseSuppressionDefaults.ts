/** How the microphone is treated until the user chooses otherwise. */
export const DEFAULT_VOICE_NOISE_SUPPRESSION_ENABLED = true;
export const DEFAULT_VOICE_ECHO_CANCELLATION = true;
export const DEFAULT_VOICE_SONVEIL_AGGRESSIVENESS = 0.92;
export const DEFAULT_VOICE_SONVEIL_ADAPTIVITY = 0.82;
export const DEFAULT_VOICE_SONVEIL_REVERB_SUPPRESSION = 0.68;
export const DEFAULT_VOICE_SONVEIL_ECHO_TAIL_SUPPRESSION = 0.62;
export const DEFAULT_VOICE_MIC_GAIN = 0.95;
