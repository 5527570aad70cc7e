/*
 * Measures the connection on demand and, while people talk, at a steady interval. Each poll asks
 * the transports through the probes, drops the result if the session has changed meanwhile, and
 * otherwise stores the figures for the rebalance hints, sends them to the service and logs them. A
 * poor result also triggers a hint.
 */
import type { VoiceQualityStats } from "../../callHud";
import {
  isPoorVoiceQuality,
  measuredStats,
  readRoundTripMs,
  readVoiceQualityStats,
} from "./qualityStats";
import { createSingleFlight } from "../joining/singleFlight";
import type { RoomBase } from "../roomBase";
import type { RoomTransport } from "../roomSession";
import type { TalkingRoom } from "../talkingRoom";
import { qualityLog } from "./qualityLog";
import type { RebalanceHints } from "./rebalanceHints";

/** How the connection is at this moment; null where there is none to ask. */
export interface QualityProbes {
  readonly getQualityStats: () => Promise<VoiceQualityStats | null>;
  readonly getQualityMs: () => Promise<number | null>;
}

const POLL_EVERY_MS = 5000;

export function qualityProbes({ session }: RoomBase): QualityProbes {
  // The probes look the transports up at each call, so they follow the session when it replaces
  // them. A missing transport is passed on as null.
  const statsOf = (transport: RoomTransport | null) => transport && (() => transport.getStats());
  // A transport that goes while it is asked has nothing to tell.
  const nothing = (): null => null;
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

/** While people talk, tells the service how the connection fares, and asks for a better one when it is poor. */
export function followQuality(
  room: TalkingRoom,
  { getQualityStats }: QualityProbes,
  hints: RebalanceHints,
): void {
  const { dependencies, signalling } = room;
  const log = qualityLog(dependencies.clock);

  async function poll(): Promise<void> {
    const isCurrent = room.holdSession();
    const startedAt = performance.now();
    const stats = await getQualityStats();
    // The session may have ended or been replaced during the wait; its figures must not be sent in
    // the name of the next one.
    if (!isCurrent()) return;
    // Without stats nothing is sent, yet the time the poll took is still logged.
    if (stats) tell(stats);
    log.addPoll(performance.now() - startedAt);
  }

  function tell(stats: VoiceQualityStats): void {
    const isPoor = isPoorVoiceQuality(stats);
    const { rttMs, jitterMs, packetLossPct } = stats;
    hints.latestQualityStats = { rttMs, jitterMs, packetLossPct };
    signalling.emitVoiceEvent("stats", measuredStats(stats));
    if (isPoor) void hints.sendVoiceRebalanceHint("poor_quality");
    log.addSample(isPoor, stats);
  }

  room.follow(
    () => [room.isTalking()],
    (isTalking) => {
      // Runs on either change, so samples from before a pause don't mix with those after it.
      log.forgetQuality();
      if (!isTalking) return;
      // New for each spell of talking, so a poll still hanging from the last one can't hold up the
      // first of this one.
      const polls = createSingleFlight<void>();
      // When a poll takes longer than the 5000 ms interval, the next tick joins it instead of
      // starting a second.
      const pollAlone = (): void => void polls.run(poll);
      // The first figures are asked for at once rather than after a full interval.
      pollAlone();
      return dependencies.clock.every(POLL_EVERY_MS, pollAlone);
    },
  );
}
