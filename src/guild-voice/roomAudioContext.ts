/** The one audio context of the room, shared by microphone, speaking detection and playback. */
export interface RoomAudioContext {
  /** Null until it is needed. Whoever closes it sets it to null or to the one that stays. */
  current: AudioContext | null;
  /** Null where the platform has none. */
  ensureAudioContext(): AudioContext | null;
  /** Whether the context runs, after one attempt to resume it. */
  resumeAudioContext(context: AudioContext | null): Promise<boolean>;
  closeAudioContext(): void;
}
