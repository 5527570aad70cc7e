import type { types } from "mediasoup-client";
import type { Id } from "../../core/records";
import type { VoiceAudioContext } from "./voiceAudioContext";
import type { VoiceMicrophone } from "../microphone/voiceMicrophone";
import type { AudioOutput } from "./audioOutput";
import type { MicrophoneControls } from "../microphone/microphoneControls";
import type { OwnProducers } from "./producers";
import type { RemoteMedia } from "./remoteMedia";
import type { RoomCamera } from "../pictures/roomCamera";
import type { RoomScreenShare } from "../pictures/roomScreenShare";
import type { RoomKind } from "./roomKind";
import type { RoomError, RoomStore } from "./roomState";
import type { Device, RoomDependencies } from "./roomDependencies";
import type { Signalling } from "./signalling";
import type { SpeakingDetection } from "./speaking";

export type RoomTransport = Pick<
  types.Transport,
  | "id"
  | "closed"
  | "connectionState"
  | "close"
  | "on"
  | "produce"
  | "consume"
  | "restartIce"
  | "getStats"
>;

/** What the room knows of its session and nobody sees. */
export interface RoomSession {
  /** Raised by every join and every teardown. */
  number: number;
  /** The join that runs now. */
  joining: Promise<void> | null;
  /** The room that the session was joined in. */
  connectedRoomId: Id | null;
  voiceSessionId: string | null;
  /** The highest number of a migration that was carried out. */
  lastMigrationSeq: number;
  /** The user left, or was made to: the room starts nothing by itself. */
  manualLeave: boolean;
  /** A lost session waits for its join. */
  reconnectPending: boolean;
  /** In a row, since the session was lost or the user asked for one. */
  failedJoins: number;
  /** The service has a reason against the last join that failed, and has told it. */
  isRefused: boolean;
  /** The next transports go through a relay, where the service offers one. */
  forceRelay: boolean;
  device: Device | null;
  sendTransport: RoomTransport | null;
  recvTransport: RoomTransport | null;
}

/** What the room asks of whoever keeps its session alive. */
export interface RoomRecovery {
  readonly handleTransportState: (transport: RoomTransport, state: types.ConnectionState) => void;
  /** Looks for a new way through the network under both transports. */
  readonly restartIce: () => void;
  /** Gives the session up for a new one, and tells why. One at a time: others are not heard. */
  readonly triggerVoiceReconnect: (message: string) => void;
  /** The member wants his connection looked after. */
  readonly manualReconnect: () => void;
  /** The session is over, and its transports with it. */
  readonly end: () => void;
}

/** What a session leaves to the one that follows it. */
export interface CleanupOptions {
  preserveUsers?: boolean;
  preserveRelay?: boolean;
  preserveSocket?: boolean;
  /** The running camera and screen, which are published again. */
  preservePictures?: boolean;
}

/** What each part of the room works with. */
export interface RoomBase {
  readonly kind: RoomKind;
  readonly state: RoomStore;
  readonly session: RoomSession;
  readonly dependencies: RoomDependencies;
  /** One for microphone, speaking detection and playback; it ends with the session. */
  readonly audio: VoiceAudioContext;
  /** The signed-in user. */
  readonly ownId: () => Id | null;
  /** Whether an event is about this room, and about the call that runs in it. */
  readonly isHere: (event: object | null | undefined) => boolean;
  /** The text stands for what is said of the subject from now on; null when all is well. */
  readonly tellError: (about: RoomError["about"], text: string | null) => void;
  /** Asked after every step that waits: whether the session is still the one of this call. */
  readonly holdSession: () => () => boolean;
  /**
   * Until the room is closed, runs `react` now and whenever one of the values changes that `read` takes from
   * the room's state, the voice context or the heads-up record. What `react` returns ends its work.
   */
  readonly follow: (read: () => readonly unknown[], react: () => (() => void) | void) => void;
  /** What has to end with the room: each part of it hands in its own. */
  readonly onClose: (end: () => void) => void;
}

/** With the service on the line. */
export interface TalkingRoom extends RoomBase {
  readonly signalling: Signalling;
}

/** With all that is sent and received. */
export interface MediaRoom extends TalkingRoom {
  readonly producers: OwnProducers;
  readonly remoteMedia: RemoteMedia;
  readonly speaking: SpeakingDetection;
  readonly output: AudioOutput;
}

/** People who hear and see each other, in a guild's voice channel or in a call. */
export interface VoiceRoom extends MediaRoom {
  readonly microphone: VoiceMicrophone;
  readonly controls: MicrophoneControls;
  readonly camera: RoomCamera;
  readonly screenShare: RoomScreenShare;
  readonly recovery: RoomRecovery;

  /** The room is for another channel or dialog from now on, or for none. What runs in it ends. */
  readonly changeRoom: (
    roomId: Id | null,
    options?: Pick<CleanupOptions, "preservePictures">,
  ) => void;
  /** Ends when the service knows of every room that was left. */
  readonly othersHaveLeft: () => Promise<unknown>;
  /** Joins unless a session is up; a join under way is everybody's. Never fails: see `errors`. */
  readonly startVoice: () => Promise<void>;
  /** Ends the session. It empties `errors`: what tells why is said afterwards. */
  readonly cleanup: (emitLeave: boolean, options?: CleanupOptions) => void;
  /** The room is given up for good. */
  readonly close: () => void;
}
