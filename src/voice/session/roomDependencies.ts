import type { types } from "mediasoup-client";
import type { Clock } from "../../core/clock";
import type { MediaDiagnostics } from "../../core/diagnostics/mediaDiagnostics";
import type { SessionSource } from "../../core/session/whileSignedIn";
import type { CallUiStore } from "../callUiStore";
import type { VoiceAudioContext } from "./sound/voiceAudioContext";
import type { VoiceJoinHints } from "./joining/voiceNodes";
import type { VoiceStore } from "../voiceStore";
import type { VoiceSocket } from "./line/voiceSocket";

export type Device = Pick<
  types.Device,
  "load" | "rtpCapabilities" | "createSendTransport" | "createRecvTransport"
>;
export type DeviceClass = new () => Device;

/** Each gives the way to stop listening. */
interface RoomPage {
  /** The page goes for good, and nothing can keep it any more. */
  readonly onHide: (job: () => void) => () => void;
  /** The page is shown again. */
  readonly onVisible: (job: () => void) => () => void;
  /** The user presses anywhere: from then on the browser lets sound play. */
  readonly onPress: (job: () => void) => () => void;
}

export interface RoomMedia {
  /** Empty. */
  readonly createStream: () => MediaStream;
  readonly createAudio: () => VoiceAudioContext;
}

/** All that the room takes from outside, so that it also runs without a page. */
export interface RoomDependencies {
  readonly voice: VoiceStore;
  readonly callUi: CallUiStore;
  readonly session: SessionSource;
  readonly gateway: VoiceSocket;
  readonly gatewayUrl: string;
  /** A voice server's own socket, not yet connected. */
  readonly createNodeSocket: (url: string) => Promise<VoiceSocket>;
  readonly rankNodes: () => Promise<VoiceJoinHints>;
  /** Loads the media client, which is a part of its own. */
  readonly loadDevice: () => Promise<DeviceClass | null | undefined>;
  /** Tells of every stored voice setting that changes, on whatever screen; the result ends that. */
  readonly onSettings: (job: () => void) => () => void;
  /** The short sound of a switch. */
  readonly playToggleSound: (isOn: boolean) => void;
  /** Missing until something in the page follows its media. */
  readonly diagnostics: () => MediaDiagnostics | undefined;
  readonly clock: Clock;
  readonly page: RoomPage;
  readonly media: RoomMedia;
}
