import type { Id } from "../core/records";

/** Hears who speaks, and keeps `speakingIds`. */
export interface SpeakingDetection {
  /** Listens to the member's stream, in place of an earlier one. */
  registerAnalyser(userId: Id, stream: MediaStream | null | undefined): void;
  unregisterAnalyser(userId: Id): void;
  /** Forgets everybody. */
  reset(): void;
}
