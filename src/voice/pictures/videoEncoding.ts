/** One picture size of a published video. */
export interface VideoEncoding {
  /** Only with several sizes, as is the scalability mode. */
  rid?: string;
  scaleResolutionDownBy: number;
  /** Bits a second. */
  maxBitrate?: number;
  maxFramerate?: number;
  scalabilityMode?: string;
}

/** In kilobits a second. */
export interface VideoCodecOptions {
  videoGoogleStartBitrate: number;
  videoGoogleMinBitrate: number;
  videoGoogleMaxBitrate: number;
}

/** How a video track is encoded when it is published. */
export interface VideoProducerConfig {
  encodings: VideoEncoding[];
  codecOptions: VideoCodecOptions;
}
