import { createStore, type StoreApi } from "zustand";
import { toId } from "../core/recordFields";
import type { Channel, GuildMember, Id } from "../core/records";
import { storedText } from "../core/storedPreference";
import { isDeviceGone, listAudioDevices } from "./settings/audioDevices";
import { saveUserMute, storedUserMutes } from "./settings/listeningPreferences";
import type { MuteMap } from "./settings/listeningPreferences";

type VoiceMode = "hidden" | "full";

/**
 * Why the room is joined. The user has chosen it in the client, and wants to be heard; an address names it, and
 * he is muted until he presses; or the service has moved him, and he stays as he was.
 */
export type JoinReason = "choice" | "address" | "move";

/** The public side of the one guild voice session; the session itself lives in the room. */
export interface VoiceState {
  /** The channel the room is for; null when no room is wanted. */
  readonly voiceChannel: Channel | null;
  /** Of the channel's guild. */
  readonly voiceMembers: readonly GuildMember[];
  /** Who is in the room. */
  readonly voiceUserIds: readonly Id[];
  readonly voiceMode: VoiceMode;
  readonly voiceSpeakingIds: ReadonlySet<Id>;
  readonly voiceConnected: boolean;
  /** The user left the room, but its view stays on screen. */
  readonly voiceLeft: boolean;
  /** The room could not be joined, and does not try any more. */
  readonly voiceFailed: boolean;
  /** Whom the user does not want to hear in any room; nobody else learns of it. */
  readonly userMutes: MuteMap;

  /**
   * A request to join travels as a counter, so that one made while the room is not there, or made
   * twice, is still seen: the room compares with the last value that any room has handled.
   */
  readonly joinToken: number;
  readonly handledJoinToken: number;
  /** Of the last request. */
  readonly joinReason: JoinReason;
  /** The channel that the guild page is asked to show, until it does. */
  readonly focusChannelId: Id | null;

  readonly audioInputDevices: readonly MediaDeviceInfo[];
  readonly audioOutputDevices: readonly MediaDeviceInfo[];
  /** The empty text is the system's default device. */
  readonly audioInputId: string;
  readonly audioOutputId: string;
}

type RoomStay = Pick<VoiceState, "voiceChannel" | "voiceConnected" | "voiceLeft" | "voiceFailed">;

/** The user is in the room, or on his way into it or back. */
export function isInVoice({ voiceChannel, voiceLeft, voiceFailed }: RoomStay): boolean {
  return voiceChannel !== null && !voiceLeft && !voiceFailed;
}

/** The room is on its way into its channel. */
export function isJoiningVoice(voice: RoomStay): boolean {
  return isInVoice(voice) && !voice.voiceConnected;
}

/** Takes the new value, or makes it from the previous one. */
type Setter<T> = (update: T | ((previous: T) => T)) => void;

export interface VoiceContextValue extends VoiceState {
  readonly setVoiceChannel: Setter<VoiceState["voiceChannel"]>;
  readonly setVoiceMembers: Setter<VoiceState["voiceMembers"]>;
  readonly setVoiceUserIds: Setter<VoiceState["voiceUserIds"]>;
  readonly setVoiceMode: Setter<VoiceState["voiceMode"]>;
  readonly setVoiceSpeakingIds: Setter<VoiceState["voiceSpeakingIds"]>;
  readonly setVoiceConnected: Setter<VoiceState["voiceConnected"]>;
  readonly setVoiceLeft: Setter<VoiceState["voiceLeft"]>;
  readonly setVoiceFailed: Setter<VoiceState["voiceFailed"]>;
  readonly setAudioInputId: Setter<VoiceState["audioInputId"]>;
  readonly setAudioOutputId: Setter<VoiceState["audioOutputId"]>;
  readonly toggleUserMute: (userId: Id) => void;

  readonly requestJoin: (reason?: JoinReason) => void;
  readonly leaveVoice: () => void;
  /** Asks the guild page to show a channel; anything that is no id is ignored. */
  readonly requestFocus: (channelId: unknown) => void;
  readonly refreshAudioDevices: () => Promise<void>;
}

export type VoiceStore = StoreApi<VoiceContextValue>;

export const storedAudioInputId = storedText("voiceAudioInputId");
const storedAudioOutputId = storedText("voiceAudioOutputId");

export function createVoiceStore(): VoiceStore {
  return createStore<VoiceContextValue>((set, get) => {
    function setter<K extends keyof VoiceState>(member: K): Setter<VoiceState[K]> {
      return (update) =>
        set((state) => {
          const value =
            typeof update === "function"
              ? (update as (previous: VoiceState[K]) => VoiceState[K])(state[member])
              : update;
          return Object.is(value, state[member]) ? state : { [member]: value };
        });
    }

    return {
      voiceChannel: null,
      voiceMembers: [],
      voiceUserIds: [],
      voiceMode: "hidden",
      voiceSpeakingIds: new Set(),
      voiceConnected: false,
      voiceLeft: false,
      voiceFailed: false,
      userMutes: storedUserMutes.read(),
      joinToken: 0,
      handledJoinToken: 0,
      joinReason: "choice",
      focusChannelId: null,
      audioInputDevices: [],
      audioOutputDevices: [],
      audioInputId: storedAudioInputId.read(),
      audioOutputId: storedAudioOutputId.read(),

      setVoiceChannel: setter("voiceChannel"),
      setVoiceMembers: setter("voiceMembers"),
      setVoiceUserIds: setter("voiceUserIds"),
      setVoiceMode: setter("voiceMode"),
      setVoiceSpeakingIds: setter("voiceSpeakingIds"),
      setVoiceConnected: setter("voiceConnected"),
      setVoiceLeft(update) {
        setter("voiceLeft")(update);
        if (get().voiceLeft) set(withoutFocusOnRoom);
      },
      setVoiceFailed: setter("voiceFailed"),
      setAudioInputId: setter("audioInputId"),
      setAudioOutputId: setter("audioOutputId"),
      toggleUserMute: (userId) =>
        set(({ userMutes }) => ({
          userMutes: saveUserMute(userMutes, userId, !userMutes[userId]),
        })),

      requestJoin: (joinReason = "choice") =>
        set((state) => ({ joinToken: state.joinToken + 1, joinReason })),
      leaveVoice: () =>
        set((state) => ({
          ...withoutFocusOnRoom(state),
          voiceMode: "hidden",
          voiceChannel: null,
          voiceLeft: false,
          voiceFailed: false,
          voiceConnected: false,
          voiceUserIds: [],
          voiceSpeakingIds: new Set(),
        })),
      requestFocus(channelId) {
        const id = toId(channelId);
        if (id !== null) {
          set({ focusChannelId: id });
        }
      },

      async refreshAudioDevices() {
        let devices: MediaDeviceInfo[];
        try {
          devices = await navigator.mediaDevices.enumerateDevices();
        } catch {
          // The platform offers or allows no list: the last one stays.
          return;
        }
        const { inputs, outputs } = listAudioDevices(devices);
        const { audioInputId, audioOutputId } = get();
        set({
          audioInputDevices: inputs,
          audioOutputDevices: outputs,
          audioInputId: isDeviceGone(audioInputId, "audioinput", devices) ? "" : audioInputId,
          audioOutputId: isDeviceGone(audioOutputId, "audiooutput", devices) ? "" : audioOutputId,
        });
      },
    };
  });
}

/** Whoever has left a room does not want to be shown it hours later. */
function withoutFocusOnRoom({
  voiceChannel,
  focusChannelId,
}: VoiceState): Pick<VoiceState, "focusChannelId"> {
  return { focusChannelId: focusChannelId === toId(voiceChannel?.id) ? null : focusChannelId };
}

/** Keeps the device lists fresh and the chosen devices stored, until the returned function is called. */
export function followAudioDevices(store: VoiceStore): () => void {
  const refresh = (): void => void store.getState().refreshAudioDevices();

  refresh();
  const unsubscribe = store.subscribe(({ audioInputId, audioOutputId }, previous) => {
    // Each by itself: the other one may have been chosen in another tab meanwhile.
    if (audioInputId !== previous.audioInputId) {
      storedAudioInputId.write(audioInputId);
      refresh();
    }
    if (audioOutputId !== previous.audioOutputId) {
      storedAudioOutputId.write(audioOutputId);
      refresh();
    }
  });
  // Missing on pages that the browser holds for insecure.
  const mediaDevices: MediaDevices | undefined = navigator.mediaDevices;
  mediaDevices?.addEventListener("devicechange", refresh);

  return () => {
    unsubscribe();
    mediaDevices?.removeEventListener("devicechange", refresh);
  };
}

/** What the user chooses in another tab holds here too, where he may be talking; until the result is called. */
export function followOtherTabs(store: VoiceStore): () => void {
  const ends = [
    storedAudioInputId.follow((audioInputId) => store.setState({ audioInputId })),
    storedAudioOutputId.follow((audioOutputId) => store.setState({ audioOutputId })),
    storedUserMutes.follow((userMutes) => store.setState({ userMutes })),
  ];
  return () => ends.forEach((end) => end());
}
