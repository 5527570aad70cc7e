/*
 * Reports a snapshot of the connection quality as soon as people can talk, and then every 30
 * seconds until they no longer can.
 */
import type { QualityProbes } from "../../voice/session/line/connectionQuality";
import { isPoorVoiceQuality } from "../../voice/session/line/qualityStats";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { CallBase } from "../lifecycle/callBase";

const EVERY_MS = 30_000;

/** Reports how the connection fares while people talk. */
export function followCallQuality(
  { store, media, dependencies, report, follow }: CallBase,
  room: VoiceRoom,
  { getQualityStats }: QualityProbes,
): void {
  async function reportQuality(): Promise<void> {
    const isCurrent = room.holdSession();
    const stats = await getQualityStats();
    // The session may have been replaced while the statistics were gathered; such numbers would be
    // reported for the wrong one.
    if (!stats || !isCurrent()) return;
    report("quality_snapshot", {
      level: isPoorVoiceQuality(stats) ? "warn" : "info",
      meta: { ...stats },
    });
  }

  follow(
    () => [store.getState().callState.status === "connected" && media.getState().connected],
    (isTalking) => {
      if (!isTalking) return undefined;
      void reportQuality();
      // What is returned here stops the timer, so follow can end it when the talk does.
      return dependencies.clock.every(EVERY_MS, () => void reportQuality());
    },
  );
}
