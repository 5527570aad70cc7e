import type { AudioOutput } from "./audioOutput";
import type { OwnProducers } from "./producers";
import type { RemoteMedia } from "./remoteMedia";
import type { SpeakingDetection } from "./speaking";
import type { TalkingRoom } from "./talkingRoom";

/** The room with all that is sent and received. */
export interface MediaRoom extends TalkingRoom {
  readonly producers: OwnProducers;
  readonly remoteMedia: RemoteMedia;
  readonly speaking: SpeakingDetection;
  readonly output: AudioOutput;
}
