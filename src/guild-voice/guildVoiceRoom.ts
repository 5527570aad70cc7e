import type { types } from "mediasoup-client";
import type { Id } from "../core/records";
import type { AudioOutput } from "./audioOutput";
import type { OwnProducer, OwnProducers } from "./producers";
import type { RemoteMedia } from "./remoteMedia";
import type { RoomAudioContext } from "./roomAudioContext";
import type { RoomStore } from "./roomState";
import type { Device, RoomSurroundings } from "./roomSurroundings";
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
  device: Device | null;
  sendTransport: RoomTransport | null;
  recvTransport: RoomTransport | null;
}

/** What the room asks of its microphone. */
export interface RoomMicrophone {
  /** Publishes it; null when there is none to publish. */
  startAudio(): Promise<OwnProducer | null>;
  restartAudio(): Promise<void>;
  /** Tells the user, once the room is connected unless it is to be at once. */
  handleMicFailure(error: unknown, fallback?: string, options?: { atOnce?: boolean }): void;
  /** The session is over: everything captured ends, whatever is under way counts no more. */
  reset(): void;
}

/** What the room asks of whoever keeps its session alive. */
export interface RoomRecovery {
  handleTransportState(transport: RoomTransport, state: types.ConnectionState): void;
  /** The session is over, and its transports with it. */
  reset(): void;
}

export interface LeaveOptions {
  /** The room stays open and shows that the member left. */
  keepPanel?: boolean;
  manual?: boolean;
  /** Closes the room for the rest of the client too; unless said otherwise, when the panel goes. */
  syncContext?: boolean;
}

export interface CleanupOptions {
  preserveUsers?: boolean;
  preserveRelay?: boolean;
  preserveSocket?: boolean;
}

/** The one guild voice room of the client, from the choice of a channel until it is given up. */
export interface GuildVoiceRoom {
  readonly state: RoomStore;
  readonly session: RoomSession;
  readonly surroundings: RoomSurroundings;
  readonly signalling: Signalling;
  readonly producers: OwnProducers;
  readonly remoteMedia: RemoteMedia;
  readonly audio: RoomAudioContext;
  readonly speaking: SpeakingDetection;
  readonly output: AudioOutput;
  readonly microphone: RoomMicrophone;
  readonly recovery: RoomRecovery;

  /** The signed-in user. */
  ownId(): Id | null;
  /** Asked after every step that waits: whether the session is still the one of this call. */
  holdSession(): () => boolean;
  /** Joins unless a session is up; a join under way is everybody's. Never fails: see `error`. */
  startVoice(options?: { chosenByUser?: boolean }): Promise<void>;
  /** After the user left: joins again. */
  rejoin(): Promise<void>;
  leaveChannel(options?: LeaveOptions): void;
  /** Ends the session. It empties `error`: a message that tells why is set afterwards. */
  cleanup(emitLeave: boolean, options?: CleanupOptions): void;
  /** The room is given up for good. */
  close(): void;
}
