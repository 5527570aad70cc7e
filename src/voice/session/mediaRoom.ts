/*
 * Widens the talking room by its own producers, the media received from others, speaking detection
 * and audio output, for code that needs all of them.
 */
import type { AudioOutput } from "./sound/audioOutput";
import type { OwnProducers } from "./sending/producers";
import type { RemoteMedia } from "./people/remoteMedia";
import type { SpeakingDetection } from "./people/speaking";
import type { TalkingRoom } from "./talkingRoom";

/** The room with all that is sent and received. */
export interface MediaRoom extends TalkingRoom {
  readonly producers: OwnProducers;
  readonly remoteMedia: RemoteMedia;
  readonly speaking: SpeakingDetection;
  readonly output: AudioOutput;
}
