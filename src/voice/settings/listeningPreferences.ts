import { storedRecord, type StoredPreference } from "../../core/storedPreference";
import { toText } from "../../core/toText";

/** By user id. Who has no entry is heard at full volume. */
export type VolumeMap = Readonly<Record<string, number>>;
/** By user id; holds only those whom the user does not want to hear. */
export type MuteMap = Readonly<Record<string, true>>;

export const USER_VOLUME_KEY = "voiceUserVolumes";
export const SCREEN_SHARE_AUDIO_VOLUME_KEY = "voiceScreenShareAudioVolumes";
export const USER_MUTE_KEY = "voiceUserMutes";

const storedVolumes = {
  [USER_VOLUME_KEY]: storedMap(USER_VOLUME_KEY, readVolume),
  [SCREEN_SHARE_AUDIO_VOLUME_KEY]: storedMap(SCREEN_SHARE_AUDIO_VOLUME_KEY, readVolume),
};
export const storedUserMutes = storedMap(USER_MUTE_KEY, (value) => (value === true ? value : null));

type VolumeMapKey = keyof typeof storedVolumes;

/** Anything that is no number is full volume. */
export function clampVolume(value: unknown): number {
  const volume = Number(value ?? Number.NaN);
  return Number.isFinite(volume) ? Math.min(1, Math.max(0, volume)) : 1;
}

export function readUserVolumes(): VolumeMap {
  return storedVolumes[USER_VOLUME_KEY].read();
}

export function readScreenShareAudioVolumes(): VolumeMap {
  return storedVolumes[SCREEN_SHARE_AUDIO_VOLUME_KEY].read();
}

/** The volume in a map that its holder has read. */
export function volumeOf(volumes: VolumeMap, userId: unknown): number {
  return clampVolume(volumes[toText(userId)]);
}

/**
 * Stores one user's volume, and gives the holder's own copy with the same change. The guild room
 * and the call share a stored map: each writes only the entry that it changes.
 */
export function saveVolume(
  key: VolumeMapKey,
  held: VolumeMap,
  userId: unknown,
  volume: unknown,
): VolumeMap {
  return saveEntry(storedVolumes[key], held, toText(userId), clampVolume(volume));
}

/** Like `saveVolume`, for whom the user does not want to hear at all. */
export function saveUserMute(held: MuteMap, userId: unknown, muted: boolean): MuteMap {
  return saveEntry(storedUserMutes, held, toText(userId), muted || null);
}

type Entries<T> = Readonly<Record<string, T>>;

function saveEntry<T>(
  stored: StoredPreference<Entries<T>>,
  held: Entries<T>,
  userId: string,
  value: T | null,
): Entries<T> {
  if (userId === "") {
    return held;
  }
  stored.write(withEntry(stored.read(), userId, value));
  return withEntry(held, userId, value);
}

function withEntry<T>(entries: Entries<T>, userId: string, value: T | null): Entries<T> {
  const others = Object.entries(entries).filter(([id]) => id !== userId);
  return Object.fromEntries(value === null ? others : [...others, [userId, value]]);
}

function storedMap<T>(
  key: string,
  readEntry: (value: unknown) => T | null,
): StoredPreference<Entries<T>> {
  return storedRecord({
    key,
    parse(stored) {
      const entries: [string, T][] = [];
      for (const [userId, value] of Object.entries(stored ?? {})) {
        const entry = readEntry(value);
        if (entry !== null) {
          entries.push([userId, entry]);
        }
      }
      return Object.fromEntries(entries);
    },
  });
}

function readVolume(value: unknown): number | null {
  return Number.isFinite(Number(value ?? Number.NaN)) ? clampVolume(value) : null;
}
