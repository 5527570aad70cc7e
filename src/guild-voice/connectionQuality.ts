/*
 * Measures the voice connection and reports on it while the room is connected. `qualityProbes`
 * reads the figures from the session's transports; `followQuality` polls them, sends them to the
 * service, leaves the latest in the shared hints and asks for a rebalance when they are poor. Each
 * chain of polls belongs to the session it began in and stops with it.
 */
import { whenChanged } from "../core/whenChanged";
import type { VoiceQualityStats } from "../voice/callHud";
import {
  isPoorVoiceQuality,
  measuredStats,
  readRoundTripMs,
  readVoiceQualityStats,
} from "../voice/qualityStats";
import type { GuildVoiceRoom, RoomTransport } from "./guildVoiceRoom";
import { qualityLog } from "./qualityLog";
import type { RebalanceHints } from "./rebalanceHints";

/** How the connection is at this moment; null where there is none to ask. */
export interface QualityProbes {
  readonly getQualityStats: () => Promise<VoiceQualityStats | null>;
  readonly getQualityMs: () => Promise<number | null>;
}

const POLL_EVERY_MS = 5000;

export function qualityProbes({ session }: Pick<GuildVoiceRoom, "session">): QualityProbes {
  // Gives null for a missing transport, and otherwise a function, so the stats are read when the
  // reader asks for them.
  const statsOf = (transport: RoomTransport | null) => transport && (() => transport.getStats());
  // A transport that goes while it is asked has nothing to tell.
  const nothing = (): null => null;
  // The transports are taken from `session` at each call. Kept from the start, they would be the
  // old ones after a new join.
  return {
    getQualityStats: () =>
      readVoiceQualityStats(statsOf(session.recvTransport), statsOf(session.sendTransport)).catch(
        nothing,
      ),
    getQualityMs: () =>
      readRoundTripMs(statsOf(session.sendTransport), statsOf(session.recvTransport)).catch(
        nothing,
      ),
  };
}

/** While connected, tells the service how the connection fares, and asks for a better one when it is poor. */
export function followQuality(
  room: Pick<GuildVoiceRoom, "state" | "surroundings" | "signalling" | "holdSession" | "onClose">,
  { getQualityStats }: QualityProbes,
  hints: RebalanceHints,
): void {
  const { state, surroundings, signalling } = room;
  const log = qualityLog(surroundings.clock);

  async function pollWhile(isCurrent: () => boolean): Promise<void> {
    const startedAt = performance.now();
    const stats = await getQualityStats();
    // The session may have ended during the wait. Returning here also sets no further timer, which
    // ends the chain.
    if (!isCurrent()) return;
    if (stats) tell(stats);
    log.addPoll(performance.now() - startedAt);
    // Set when a poll is done, so two polls of one chain don't overlap: a poll that takes 300 ms
    // is followed by the next one 5300 ms after it began.
    surroundings.clock.after(POLL_EVERY_MS, () => {
      if (isCurrent()) void pollWhile(isCurrent);
    });
  }

  function tell(stats: VoiceQualityStats): void {
    const isPoor = isPoorVoiceQuality(stats);
    const { rttMs, jitterMs, packetLossPct } = stats;
    // Stored before the hint is sent, so the hint can go out with the figures that caused it.
    hints.latestQualityStats = { rttMs, jitterMs, packetLossPct };
    signalling.emitVoiceEvent("voice.stats", measuredStats(stats));
    if (isPoor) void hints.sendVoiceRebalanceHint("poor_quality");
    log.addSample(isPoor, stats);
  }

  room.onClose(
    whenChanged(
      [state],
      () => [state.getState().connected],
      () => {
        log.forgetQuality();
        if (state.getState().connected) void pollWhile(room.holdSession());
      },
    ),
  );
}
