import type { Id } from "../core/records";

export type AudioRole = "voice" | "screen";

/** How the member hears the others. */
export interface AudioOutput {
  /** For every audio element that the view shows; null when it goes away. */
  registerAudioElement(
    userId: Id,
    element: HTMLAudioElement | null,
    stream?: MediaStream,
    role?: AudioRole,
  ): void;
  /** Starts every element again. */
  playAll(): void;
  /** Within a press of the user: gets past the browser's block. */
  unlockAudio(): Promise<void>;
  updateOutputVolume(value: unknown): void;
  toggleOutputMute(): void;

  /** 0 to 1. */
  getUserVolume(userId: Id): number;
  updateUserVolume(userId: Id, value: unknown): void;
  getScreenShareAudioVolume(userId: Id): number;
  updateScreenShareAudioVolume(userId: Id, value: unknown): void;
  isUserMuted(userId: Id): boolean;
  setUserMuted(userId: Id, muted: boolean): void;
  toggleUserMute(userId: Id): void;
}
