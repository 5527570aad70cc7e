import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../core/records";
import {
  readScreenShareAudioVolumes,
  readUserMutes,
  readUserVolumes,
} from "../settings/listeningPreferences";
import type { MuteMap, VolumeMap } from "../settings/listeningPreferences";
import { buildVoiceNoiseSuppressionRuntimeState } from "../microphone/noiseSuppressionRuntime";
import type { NoiseSuppressionRuntimeState } from "../microphone/noiseSuppressionRuntime";
import type { VoiceNode } from "./voiceNodes";
import { readVoiceSettings } from "../settings/voiceSettings";
import type { VoiceSettings } from "../settings/voiceSettings";

/** What the member may do in the channel. */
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

/** Somebody who is being called into the room. */
export interface PendingVoiceInvite {
  readonly callId: string;
  readonly userId: Id;
  /** In milliseconds since the epoch. */
  readonly createdAt: number;
}

export const DEFAULT_VOICE_PERMISSIONS: VoicePermissions = {
  connect: true,
  speak: true,
  video: true,
  stream: true,
};

/** All that can be seen of the room. Maps, sets and lists are replaced, never changed. */
export interface RoomState {
  /** The channel that the room is for; null when its record names none. */
  readonly channelId: Id | null;
  /** A session is up. */
  readonly connected: boolean;
  /** A join is running. */
  readonly connecting: boolean;
  /** The room's one message line; the latest message wins, and every join and teardown empties it. */
  readonly error: string | null;
  /** A failed join or a lost session waits for its automatic join. */
  readonly autoRetry: boolean;

  /** Who is in the room, in the service's order, the member included. */
  readonly users: readonly Id[];
  readonly voiceStates: ReadonlyMap<Id, VoiceMemberState>;
  readonly voicePermissions: VoicePermissions;
  /** Muted and deafened by the service. */
  readonly serverMuted: boolean;
  readonly serverDeafened: boolean;

  /** The member's own mute. */
  readonly muted: boolean;
  /** The push-to-talk key is held. */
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

  /** Whose screen fills the window now; never the member's own. */
  readonly fullscreenScreenUserId: Id | null;

  readonly cameraOn: boolean;
  readonly screenOn: boolean;
  readonly speakingIds: ReadonlySet<Id>;
  /** The browser plays nothing before the user has pressed something. */
  readonly audioUnlockNeeded: boolean;
  readonly userVolumes: VolumeMap;
  readonly screenShareAudioVolumes: VolumeMap;
  /** Whom the user does not want to hear. */
  readonly userMutes: MuteMap;

  /** By call id, in the order of the calls. */
  readonly pendingInvites: ReadonlyMap<string, PendingVoiceInvite>;

  /** How the microphone is treated, or was when it was last captured. */
  readonly noiseSuppressionRuntime: NoiseSuppressionRuntimeState;

  /** The address behind the active voice socket. */
  readonly voiceSocketUrl: string;
  readonly voiceNodeCatalog: readonly VoiceNode[];
}

export type RoomStore = StoreApi<RoomState>;

export function createRoomState(voiceSocketUrl: string): RoomStore {
  return createStore<RoomState>(() => ({
    channelId: null,
    connected: false,
    connecting: false,
    error: null,
    autoRetry: false,
    users: [],
    voiceStates: new Map(),
    voicePermissions: DEFAULT_VOICE_PERMISSIONS,
    serverMuted: false,
    serverDeafened: false,
    muted: false,
    pttActive: false,
    outputMuted: false,
    settings: readVoiceSettings(),
    remoteStreams: [],
    remoteScreenAudioStreams: [],
    remotePictures: [],
    remoteScreenVideoUserIds: [],
    fullscreenScreenUserId: null,
    cameraOn: false,
    screenOn: false,
    speakingIds: new Set(),
    audioUnlockNeeded: false,
    userVolumes: readUserVolumes(),
    screenShareAudioVolumes: readScreenShareAudioVolumes(),
    userMutes: readUserMutes(),
    pendingInvites: new Map(),
    noiseSuppressionRuntime: buildVoiceNoiseSuppressionRuntimeState(),
    voiceSocketUrl,
    voiceNodeCatalog: [],
  }));
}

/** Whether the microphone sends nothing, for whatever reason. */
export function isEffectivelyMuted(state: RoomState): boolean {
  const { pushToTalk, micGain } = state.settings;
  return state.muted || (pushToTalk && !state.pttActive) || micGain <= 0.01 || state.serverDeafened;
}

/** Whether the member hears nothing, for whatever reason. */
export function isOutputMuted({ outputMuted, serverDeafened }: RoomState): boolean {
  return outputMuted || serverDeafened;
}
