import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../core/records";
import { readScreenShareAudioVolumes, readUserVolumes } from "../settings/listeningPreferences";
import type { VolumeMap } from "../settings/listeningPreferences";
import { buildVoiceNoiseSuppressionRuntimeState } from "../microphone/noiseSuppressionRuntime";
import type { NoiseSuppressionRuntimeState } from "../microphone/noiseSuppressionRuntime";
import { NOTHING_OPEN } from "./ownWishes";
import type { OwnWishes } from "./ownWishes";
import type { VoiceNode } from "./joining/voiceNodes";
import { readVoiceSettings } from "../settings/voiceSettings";
import type { VoiceSettings } from "../settings/voiceSettings";

/** What the member may do in the room. */
export interface VoicePermissions {
  readonly connect: boolean;
  readonly speak: boolean;
  readonly video: boolean;
  readonly stream: boolean;
}

/** What the service tells about one member of the room. */
export interface VoiceMemberState {
  readonly userId: Id;
  readonly muted?: boolean | null;
  readonly deafened?: boolean | null;
  readonly outputMuted?: boolean | null;
  readonly video?: boolean | null;
  readonly stream?: boolean | null;
}

export interface MemberStream {
  readonly userId: Id;
  readonly stream: MediaStream;
}

/** A trouble that the user has to know of. */
export interface RoomError {
  readonly about: "server" | "microphone" | "picture";
  readonly text: string;
}

/** How large a shared screen is seen; the voice server sends no more than that. */
export type ScreenLayout = "thumbnail" | "default" | "focus" | "fullscreen";

export const CONNECTION_LOST = "Соединение потеряно. Переподключаемся...";

export const DEFAULT_VOICE_PERMISSIONS: VoicePermissions = {
  connect: true,
  speak: true,
  video: true,
  stream: true,
};

/** All that can be seen of the room. Maps, sets and lists are replaced, never changed. */
export interface RoomState {
  /** The channel or the dialog that the room is for; null while it is for none. */
  readonly roomId: Id | null;
  /** A session is up. */
  readonly connected: boolean;
  /** What is sent and heard gets through, or there is nothing to send and to hear. */
  readonly lineStands: boolean;
  /** A join is running. */
  readonly connecting: boolean;
  /** One for each subject, the latest last. Every join and teardown empties the list. */
  readonly errors: readonly RoomError[];
  /** A failed join or a lost session waits for its automatic join. */
  readonly autoRetry: boolean;
  /**
   * The automatic joins have ended in vain: the next one is the user's, or comes with the next connection.
   * Who was turned away before he was ever in has to ask again himself.
   */
  readonly failed: boolean;

  /** Who is in the room, in the service's order, the member included. */
  readonly users: readonly Id[];
  readonly voiceStates: ReadonlyMap<Id, VoiceMemberState>;
  /** Everything is allowed until somebody says otherwise. */
  readonly voicePermissions: VoicePermissions;
  /** Muted and deafened by the service. */
  readonly serverMuted: boolean;
  readonly serverDeafened: boolean;

  /** What the user wants the others to hear and see of him. */
  readonly wishes: OwnWishes;
  /** There is a push-to-talk key to hold: a call has none, nor has a phone, and a tablet only beside its keyboard. */
  readonly hasPttKey: boolean;
  /** It is held. */
  readonly pttActive: boolean;
  /** The member's own output mute. */
  readonly outputMuted: boolean;
  /** As stored; follows every change, whichever screen makes it. */
  readonly settings: VoiceSettings;

  /** What members say; their pictures and the sound of their screens come apart. */
  readonly remoteStreams: readonly MemberStream[];
  readonly remoteScreenAudioStreams: readonly MemberStream[];
  /** What is seen of a member: his screen while he shares one, else his camera. */
  readonly remotePictures: readonly MemberStream[];
  /** Whose picture is a screen. */
  readonly remoteScreenVideoUserIds: readonly Id[];

  /** How the screens of the others are seen; "default" where nothing is said. */
  readonly screenLayouts: ReadonlyMap<Id, ScreenLayout>;

  /** There is a microphone that the others hear whenever it is not muted. */
  readonly microphoneOn: boolean;
  /** They run, also while a lost session waits for the next one. */
  readonly cameraOn: boolean;
  readonly screenOn: boolean;
  readonly speakingIds: ReadonlySet<Id>;
  /** The browser plays nothing before the user has pressed something. */
  readonly audioUnlockNeeded: boolean;
  readonly userVolumes: VolumeMap;
  readonly screenShareAudioVolumes: VolumeMap;

  /** How the microphone is treated, or was when it was last captured. */
  readonly noiseSuppressionRuntime: NoiseSuppressionRuntimeState;

  /** The address behind the active voice socket. */
  readonly voiceSocketUrl: string;
  readonly voiceNodeCatalog: readonly VoiceNode[];
}

export type RoomStore = StoreApi<RoomState>;

/** Of a room that is for nobody yet. */
export function newRoomState(voiceSocketUrl: string): RoomState {
  return {
    roomId: null,
    connected: false,
    lineStands: false,
    connecting: false,
    errors: [],
    autoRetry: false,
    failed: false,
    users: [],
    voiceStates: new Map(),
    voicePermissions: DEFAULT_VOICE_PERMISSIONS,
    serverMuted: false,
    serverDeafened: false,
    wishes: NOTHING_OPEN,
    hasPttKey: false,
    pttActive: false,
    outputMuted: false,
    settings: readVoiceSettings(),
    remoteStreams: [],
    remoteScreenAudioStreams: [],
    remotePictures: [],
    remoteScreenVideoUserIds: [],
    screenLayouts: new Map(),
    microphoneOn: false,
    cameraOn: false,
    screenOn: false,
    speakingIds: new Set(),
    audioUnlockNeeded: false,
    userVolumes: readUserVolumes(),
    screenShareAudioVolumes: readScreenShareAudioVolumes(),
    noiseSuppressionRuntime: buildVoiceNoiseSuppressionRuntimeState(),
    voiceSocketUrl,
    voiceNodeCatalog: [],
  };
}

/** Says what is wrong with a subject now, in place of what was said of it before; null when all is well. */
export function tellError(state: RoomStore, about: RoomError["about"], text: string | null): void {
  const { errors } = state.getState();
  const others = errors.filter((error) => error.about !== about);
  if (text !== null) state.setState({ errors: [...others, { about, text }] });
  else if (others.length < errors.length) state.setState({ errors: others });
}

/** Whether the member hears nothing, for whatever reason. */
export function isOutputMuted({
  outputMuted,
  serverDeafened,
}: Pick<RoomState, "outputMuted" | "serverDeafened">): boolean {
  return outputMuted || serverDeafened;
}
