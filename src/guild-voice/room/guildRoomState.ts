import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../core/records";
import { isMicrophoneShut, newRoomState } from "../../voice/session/roomState";
import { hasPushToTalk } from "../../voice/settings/pttKey";
import type { RoomState } from "../../voice/session/roomState";

/** Somebody who is being called into the room. */
export interface PendingVoiceInvite {
  readonly callId: string;
  readonly userId: Id;
  /** In milliseconds since the epoch. */
  readonly createdAt: number;
}

/** All that can be seen of a guild's voice room. */
export interface GuildRoomState extends RoomState {
  /** Why the member is where he is, for some seconds. */
  readonly notice: string | null;
  /** The push-to-talk key is held. */
  readonly pttActive: boolean;
  /** There is one to hold: a phone has none, and a tablet only beside its keyboard. */
  readonly hasPttKey: boolean;
  /** By call id, in the order of the calls. */
  readonly pendingInvites: ReadonlyMap<string, PendingVoiceInvite>;
}

export type GuildRoomStore = StoreApi<GuildRoomState>;

export function createGuildRoomState(voiceSocketUrl: string): GuildRoomStore {
  return createStore<GuildRoomState>(() => ({
    ...newRoomState(voiceSocketUrl),
    notice: null,
    pttActive: false,
    hasPttKey: hasPushToTalk(),
    pendingInvites: new Map(),
  }));
}

/** Whether the microphone sends nothing, for whatever reason. */
export function isEffectivelyMuted(state: GuildRoomState): boolean {
  return isShut(state) || isBetweenTurns(state);
}

/** Whether nothing but the push-to-talk key is missing for the member to be heard. */
export function waitsForKey(state: GuildRoomState): boolean {
  return isBetweenTurns(state) && !isShut(state) && hasMicrophone(state);
}

/** Whether the member sees his microphone as off: it is muted, or none could be opened. */
export function isMicrophoneOff(state: GuildRoomState): boolean {
  return isEffectivelyMuted(state) || !hasMicrophone(state);
}

function isShut(state: GuildRoomState): boolean {
  return isMicrophoneShut(state) || state.serverDeafened;
}

function isBetweenTurns({ settings, pttActive, hasPttKey }: GuildRoomState): boolean {
  return settings.pushToTalk && hasPttKey && !pttActive;
}

/** On the way into the room it is still to come. */
function hasMicrophone({ connected, microphoneOn }: GuildRoomState): boolean {
  return !connected || microphoneOn;
}

/** The room's one message line: the latest trouble, else the notice. */
export function messageOf({ errors, notice }: GuildRoomState): string | null {
  return errors.at(-1)?.text ?? notice;
}
