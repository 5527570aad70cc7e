import type { types } from "mediasoup-client";
import type { Id } from "../../core/records";
import type { MicrophoneControls } from "../microphone/microphoneControls";
import type { VoiceMicrophone } from "../microphone/voiceMicrophone";
import type { RoomCamera } from "../pictures/roomCamera";
import type { RoomScreenShare } from "../pictures/roomScreenShare";
import type { MediaRoom } from "./mediaRoom";
import type { RoomTransport } from "./roomSession";

/** What the room asks of whoever keeps its session alive. */
export interface RoomRecovery {
  readonly handleTransportState: (transport: RoomTransport, state: types.ConnectionState) => void;
  /** Looks for a new way through the network under both transports, or under those that are wanted. */
  readonly restartIce: (isWanted?: (transport: RoomTransport) => boolean) => void;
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
  /** The user goes on being heard and seen as he was: see `ownWishes`. */
  preserveWishes?: boolean;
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
    options?: Pick<CleanupOptions, "preserveWishes">,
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
