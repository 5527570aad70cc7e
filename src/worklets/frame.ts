/** The denoiser knows frames of 10 ms at one rate only. */
export const FRAME_SIZE = 480;
export const FRAME_RATE = 48_000;
