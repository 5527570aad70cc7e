import { createDevLogger } from "../../core/log/devLog";

/** For the way of a join, transports and the quality of the connection. */
export const voiceRtcLogger = createDevLogger("VoiceRTC");
/** For what fails in the room's features. */
export const voicePanelLogger = createDevLogger("VoicePanel");

export function logVoiceDiag(message: string, meta: Record<string, unknown>): void {
  voiceRtcLogger.debug(message, meta);
}

/** Whole milliseconds since the start. */
export function stopwatch(): () => number {
  const startedAt = performance.now();
  return () => Math.round(performance.now() - startedAt);
}
