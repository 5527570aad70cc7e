import type { Service } from "../kernel/service";

export interface VoiceQuality {
  rttMs: number[];
  jitterMs: number[];
  packetLossPct: number[];
}

const KEPT = 1000;
const recorded = new WeakMap<Service, VoiceQuality>();

/** How voice went lately, as clients have measured it; the oldest figures first. */
export function voiceQuality(service: Service): VoiceQuality {
  let quality = recorded.get(service);
  if (!quality) recorded.set(service, (quality = { rttMs: [], jitterMs: [], packetLossPct: [] }));
  return quality;
}

export function recordQuality(
  service: Service,
  figures: Partial<Record<keyof VoiceQuality, number>>,
): void {
  const quality = voiceQuality(service);
  for (const key of ["rttMs", "jitterMs", "packetLossPct"] as const) {
    const figure = figures[key];
    if (figure === undefined) continue;
    quality[key].push(figure);
    if (quality[key].length > KEPT) quality[key].shift();
  }
}
