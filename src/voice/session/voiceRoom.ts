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
import type { RoomStore } from "./roomState";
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
  /** The channel that the session was joined on. */
  connectedChannelId: Id | null;
  voiceSessionId: string | null;
  /** The highest number of a migration that was carried out. */
  lastMigrationSeq: number;
  /** The user left, or was made to: the room starts nothing by itself. */
  manualLeave: boolean;
  /** A lost session waits for its join. */
  reconnectPending: boolean;
  /** The next transports go through a relay, where the service offers one. */
  forceRelay: boolean;
  /** The next join request comes from a move, and not from the user. */
  moving: boolean;
  /** Why the member is where he is: the join that follows a move shows it instead of an empty line. */
  notice: string | null;
  /** `muted` comes from a missing right alone, and ends with the join that gives it. */
  mutedWithoutRight: boolean;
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

export interface CleanupOptions {
  preserveUsers?: boolean;
  preserveRelay?: boolean;
  preserveSocket?: boolean;
}

/** What each part of the room works with. */
export interface RoomBase {
  readonly state: RoomStore;
  readonly session: RoomSession;
  readonly dependencies: RoomDependencies;
  /** One for microphone, speaking detection and playback; it ends with the session. */
  readonly audio: VoiceAudioContext;
  /** The signed-in user. */
  readonly ownId: () => Id | null;
  /** Whether an event is about the room's channel. */
  readonly isHere: (event: { channelId?: unknown } | null | undefined) => boolean;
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

/** The one guild voice room of the client, from the choice of a channel until it is given up. */
export interface GuildVoiceRoom extends MediaRoom {
  readonly microphone: VoiceMicrophone;
  readonly controls: MicrophoneControls;
  readonly camera: RoomCamera;
  readonly screenShare: RoomScreenShare;
  readonly recovery: RoomRecovery;

  /** Joins unless a session is up; a join under way is everybody's. Never fails: see `error`. */
  readonly startVoice: (options?: { chosenByUser?: boolean }) => Promise<void>;
  /**
   * Leaves the channel; the room stays open and shows that. Unless it was the member's own doing, the
   * room may join by itself afterwards.
   */
  readonly leaveChannel: (options?: { manual?: boolean }) => void;
  /** Ends the session. It empties `error`: a message that tells why is set afterwards. */
  readonly cleanup: (emitLeave: boolean, options?: CleanupOptions) => void;
  /** The room is given up for good. */
  readonly close: () => void;
}
