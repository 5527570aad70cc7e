import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../core/records";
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
  /** By call id, in the order of the calls. */
  readonly pendingInvites: ReadonlyMap<string, PendingVoiceInvite>;
}

export type GuildRoomStore = StoreApi<GuildRoomState>;

export function createGuildRoomState(voiceSocketUrl: string): GuildRoomStore {
  return createStore<GuildRoomState>(() => ({
    ...newRoomState(voiceSocketUrl),
    notice: null,
    hasPttKey: hasPushToTalk(),
    pendingInvites: new Map(),
  }));
}

/** The room's one message line: the latest trouble, else the notice. */
export function messageOf({ errors, notice }: GuildRoomState): string | null {
  return errors.at(-1)?.text ?? notice;
}
