/** How both voice sessions ask for the gain that follows the voice. */
export const VOICE_VAD_THRESHOLD = 0.7;
export const VOICE_VAD_HOLD_MS = 200;
export const VOICE_VAD_ATTACK_MS = 8;
export const VOICE_VAD_RELEASE_MS = 120;

/** Asks for it even without noise suppression. */
export const FORCE_VAD = false;
