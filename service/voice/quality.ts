/*
 * Collects the voice measurements that clients report, separately for each service, and keeps the
 * latest 1000 of each kind.
 */
import { inMemory, type Service } from "../kernel/service";

export interface VoiceQuality {
  rttMs: number[];
  jitterMs: number[];
  packetLossPct: number[];
}

const KEPT = 1000;

/** How voice went lately, as clients have measured it; the oldest figures first. */
export const voiceQuality = inMemory((): VoiceQuality => ({
  rttMs: [],
  jitterMs: [],
  packetLossPct: [],
}));

export function recordQuality(
  service: Service,
  figures: Partial<Record<keyof VoiceQuality, number>>,
): void {
  const quality = voiceQuality(service);
  for (const key of ["rttMs", "jitterMs", "packetLossPct"] as const) {
    // Clients may report only some figures, so the lists can differ in length, and equal positions
    // needn't belong to the same report.
    const figure = figures[key];
    if (figure === undefined) continue;
    quality[key].push(figure);
    if (quality[key].length > KEPT) quality[key].shift();
  }
}
