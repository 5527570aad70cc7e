import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { CallHud, VoiceQualityStats } from "../../voice/CallUiProvider";

export type QualityLevel = "unknown" | "poor" | "warn" | "good";

export interface CallQuality {
  /** The round trip in milliseconds; keeps its last value while nothing measures it. */
  readonly ping: number | null;
  /** With the means of the latest readings, so that the figures do not jump. */
  readonly stats: VoiceQualityStats | null;
  /** Asks the call once, unless the last question is still open. */
  readonly poll: (hud: CallHud | null) => Promise<void>;
  /** The call is over. */
  readonly forget: () => void;
}

const MEASURED = ["rttMs", "packetLossPct", "jitterMs"] as const;
const HISTORY_LENGTH = 6;

type Histories = Record<(typeof MEASURED)[number], number[]>;

export function createCallQuality(): StoreApi<CallQuality> {
  return createStore<CallQuality>((set, get) => {
    const noHistories = (): Histories => ({ rttMs: [], packetLossPct: [], jitterMs: [] });
    let histories = noHistories();
    let isPolling = false;

    function smooth(stats: VoiceQualityStats): VoiceQualityStats {
      const means = MEASURED.map((name) => {
        const value = stats[name];
        if (typeof value === "number" && !Number.isNaN(value)) {
          histories[name] = [...histories[name], value].slice(-HISTORY_LENGTH);
        }
        return [name, mean(histories[name])];
      });
      return { ...stats, ...Object.fromEntries(means) };
    }

    return {
      ping: null,
      stats: null,
      async poll(hud) {
        if (isPolling) {
          return;
        }
        isPolling = true;
        const ofThisCall = histories;
        const reading = await answerOf(hud?.getQualityStats);
        const stats = reading && histories === ofThisCall ? smooth(reading) : null;
        const ping = stats?.rttMs ?? (await answerOf(hud?.getQualityMs));
        // Another call may have begun meanwhile: its figures are its own.
        if (histories === ofThisCall) {
          isPolling = false;
          set({ stats, ping: ping ?? get().ping });
        }
      },
      forget() {
        histories = noHistories();
        isPolling = false;
        set({ ping: null, stats: null });
      },
    };
  });
}

/** The worst of round trip, packet loss and jitter decides. */
export function qualityLevel({ ping, stats }: Pick<CallQuality, "ping" | "stats">): QualityLevel {
  const rtt = stats?.rttMs ?? ping;
  const loss = stats?.packetLossPct ?? 0;
  const jitter = stats?.jitterMs ?? 0;
  if (rtt === null) {
    return "unknown";
  }
  if (loss >= 5 || jitter >= 40 || rtt >= 300) {
    return "poor";
  }
  return loss >= 2 || jitter >= 25 || rtt >= 180 ? "warn" : "good";
}

async function answerOf<T>(probe: (() => Promise<T | null>) | undefined): Promise<T | null> {
  try {
    return (await probe?.()) ?? null;
  } catch {
    // Without an answer there are no figures.
    return null;
  }
}

function mean(values: number[]): number | null {
  const sum = values.reduce((total, value) => total + value, 0);
  return values.length > 0 ? Math.round((sum / values.length) * 10) / 10 : null;
}
