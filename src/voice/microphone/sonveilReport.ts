import type { TelemetryEvent } from "../../core/log/telemetry";
import type { MicrophoneCapture } from "./microphoneCapture";
import { reportVoiceRuntimeTelemetry, type SentReports } from "../session/line/voiceTelemetry";

export interface SonveilReporter {
  source: TelemetryEvent["source"];
  /** Which room or call, session and user the report is about. */
  subject: () => Record<string, unknown>;
  sent: SentReports;
}

/** Tells how the full mode fares, each time that a microphone with it is published. */
export function reportSonveil(
  { source, subject, sent }: SonveilReporter,
  { noiseRuntime, usedFallback }: MicrophoneCapture,
): void {
  if (noiseRuntime.requestedMode !== "sonveil") {
    return;
  }
  reportVoiceRuntimeTelemetry({
    source,
    event: noiseRuntime.degraded ? "sonveil_degraded" : "sonveil_started",
    dedupeRef: sent,
    meta: {
      ...subject(),
      effectiveMode: noiseRuntime.effectiveMode,
      engine: noiseRuntime.engine,
      requestedProfileId: noiseRuntime.requestedProfileId,
      profileId: noiseRuntime.effectiveProfileId,
      degradedReason: noiseRuntime.degradedReason,
      fallbackUsed: usedFallback,
    },
  });
}
