import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { shut } from "../../voice/session/ownWishes";
import { newRoomState } from "../../voice/session/roomState";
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
  /** By call id, in the order of the calls. */
  readonly pendingInvites: ReadonlyMap<string, PendingVoiceInvite>;
}

export type GuildRoomStore = StoreApi<GuildRoomState>;

export function createGuildRoomState(voiceSocketUrl: string): GuildRoomStore {
  const state = createStore<GuildRoomState>(() => ({
    ...newRoomState(voiceSocketUrl),
    notice: null,
    pttActive: false,
    pendingInvites: new Map(),
  }));
  // A tablet that loses its keyboard has no key to wait for any more, and would be on air by that. This hears of it
  // before the microphone does.
  whenChanged(
    [state],
    () => [hasPushToTalk()],
    () => {
      if (state.getState().settings.pushToTalk && !hasPushToTalk()) shut(state, "microphone");
    },
  );
  return state;
}

/** Whether the microphone sends nothing, for whatever reason. */
export function isEffectivelyMuted(state: GuildRoomState): boolean {
  const { pushToTalk, micGain } = state.settings;
  const waitsForKey = pushToTalk && !state.pttActive && hasPushToTalk();
  return !state.wishes.microphone || waitsForKey || micGain <= 0.01 || state.serverDeafened;
}

/** Whether the member sees his microphone as off: it is muted, or none could be opened. */
export function isMicrophoneOff(state: GuildRoomState): boolean {
  return isEffectivelyMuted(state) || (state.connected && !state.microphoneOn);
}

/** The room's one message line: the latest trouble, else the notice. */
export function messageOf({ errors, notice }: GuildRoomState): string | null {
  return errors.at(-1)?.text ?? notice;
}
