/*
 * Sends the service a "rebalanceHint" with the ranked server ids and the latest measured quality.
 * Periodic hints keep their distance from the last hint of any reason; the other reasons go out at
 * once. latestQualityStats can be replaced from outside and is read at the moment of sending.
 */
import type { VoiceQualityStats } from "../../callHud";
import { measuredStats } from "./qualityStats";
import type { TalkingRoom } from "../talkingRoom";

type HintReason = "periodic" | "connected" | "network_change" | "poor_quality";

/** Tells the service which voice servers are near and how the connection fares. */
export interface RebalanceHints {
  readonly sendVoiceRebalanceHint: (reason: HintReason) => Promise<void>;
  /** The last sample; it goes with every hint. */
  latestQualityStats: Pick<VoiceQualityStats, "rttMs" | "jitterMs" | "packetLossPct">;
}

const MAX_NODES = 8;
const PERIODIC_GAP_MS = 15_000;

export function rebalanceHints(room: TalkingRoom): RebalanceHints {
  const { state, dependencies, signalling } = room;
  let lastHintAt = 0;

  const hints: RebalanceHints = {
    latestQualityStats: { rttMs: null, jitterMs: null, packetLossPct: null },
    async sendVoiceRebalanceHint(reason) {
      const now = dependencies.clock.now();
      // After a "network_change" hint at 10 s, a periodic one at 20 s is dropped and one at 25 s
      // passes.
      const isTooSoon = reason === "periodic" && now - lastHintAt < PERIODIC_GAP_MS;
      if (!state.getState().connected || isTooSoon) return;
      const preferredNodeIds = await signalling.resolveVoicePreferredNodeIds();
      // Asked again because the connection may have ended during the ranking.
      if (!state.getState().connected) return;
      // The time from before the ranking, so a slow one does not lengthen the gap; a hint given up
      // above leaves it alone.
      lastHintAt = now;
      signalling.emitVoiceEvent("rebalanceHint", {
        ...(preferredNodeIds.length > 0 && {
          preferredNodeIds: preferredNodeIds.slice(0, MAX_NODES),
        }),
        ...measuredStats(hints.latestQualityStats),
      });
    },
  };
  return hints;
}
