import type { VideoCodecOptions, VideoProducerConfig } from "./videoEncoding";

const CAMERA_DEFAULT_WIDTH = 1280;
const CAMERA_DEFAULT_HEIGHT = 720;
export const CAMERA_DEFAULT_FPS = 30;
/** Bits a second. */
export const CAMERA_DEFAULT_MAX_BITRATE = 1_800_000;

const CODEC_OPTIONS: Readonly<VideoCodecOptions> = {
  videoGoogleStartBitrate: 1200,
  videoGoogleMinBitrate: 300,
  videoGoogleMaxBitrate: CAMERA_DEFAULT_MAX_BITRATE / 1000,
};

/** The empty text is the system's default camera. */
export function getVoiceCameraConstraints(deviceId?: string | null): MediaTrackConstraints {
  const chosenId = (deviceId ?? "").trim();
  return {
    width: { ideal: CAMERA_DEFAULT_WIDTH, max: 1920 },
    height: { ideal: CAMERA_DEFAULT_HEIGHT, max: 1080 },
    frameRate: { ideal: CAMERA_DEFAULT_FPS, max: CAMERA_DEFAULT_FPS },
    ...(chosenId ? { deviceId: { exact: chosenId } } : {}),
  };
}

/** Three sizes, of which the voice node gives each viewer the one that suits. */
export function getVoiceCameraProducerConfig(): VideoProducerConfig {
  return {
    encodings: [
      layer("q", 4, 180_000, 15),
      layer("h", 2, 650_000, 24),
      layer("f", 1, CAMERA_DEFAULT_MAX_BITRATE, CAMERA_DEFAULT_FPS),
    ],
    codecOptions: { ...CODEC_OPTIONS },
  };
}

/** One size, for an encoder that refuses three. */
export function getVoiceCameraCompatibilityConfig(): VideoProducerConfig {
  return {
    encodings: [
      {
        scaleResolutionDownBy: 1,
        maxBitrate: CAMERA_DEFAULT_MAX_BITRATE,
        maxFramerate: CAMERA_DEFAULT_FPS,
      },
    ],
    codecOptions: { ...CODEC_OPTIONS },
  };
}

function layer(rid: string, scale: number, maxBitrate: number, maxFramerate: number) {
  return { rid, scaleResolutionDownBy: scale, maxBitrate, maxFramerate, scalabilityMode: "L1T3" };
}
