/*
 * Boils WebRTC reports down to the few figures that the program shows, judges and sends. The
 * entries of both transports go into one flat list, from which small helpers pick candidate pairs,
 * candidates and incoming audio. Seconds become whole milliseconds on the way, and null marks what
 * was not measured until measuredStats drops it.
 */
import type { VoiceQualityStats } from "../../callHud";

/** What a peer connection or a media client's transport gives when asked for its statistics. */
type StatsReader = () => Promise<RTCStatsReport | null | undefined>;

const POOR_LOSS_PCT = 5;
const POOR_JITTER_MS = 30;
const POOR_RTT_MS = 300;

interface CandidatePair extends RTCIceCandidatePairStats {
  /** Firefox marks the pair in use so. */
  selected?: boolean;
  protocol?: string;
  transportType?: string;
}

interface Candidate extends RTCStats {
  candidateType?: string;
  protocol?: string;
}

interface InboundAudio extends RTCInboundRtpStreamStats {
  /** The older name of `kind`. */
  mediaType?: string;
}

/**
 * How the connection is, from the transport that receives and the one that sends. Null without a
 * connection to ask.
 */
export async function readVoiceQualityStats(
  receiving: StatsReader | null | undefined,
  sending: StatsReader | null | undefined,
): Promise<VoiceQualityStats | null> {
  const entries: RTCStats[] = [];
  let hasReport = false;
  // The transports are asked one after the other. A missing reader or report is skipped, but a
  // reader that rejects makes the whole call reject.
  for (const read of [receiving, sending]) {
    const report = await read?.();
    hasReport ||= Boolean(report);
    report?.forEach((entry: RTCStats) => entries.push(entry));
  }
  // An empty report still counts as a connection; its figures then come out as null.
  if (!hasReport) {
    return null;
  }
  const pair = pairInUse(entries);
  // Both reports share this map. The key may be undefined so that a lookup without a pair simply
  // finds nothing.
  const candidates = new Map<string | undefined, Candidate>(
    entries.filter(isCandidate).map((candidate) => [candidate.id, candidate]),
  );
  const local = candidates.get(pair?.localCandidateId);
  // The round trip is the lowest of all succeeded pairs, so it may belong to another pair than the
  // route does: after a pair of 40 ms, a nominated one of 80 ms gives the route while rttMs stays
  // 40.
  return {
    rttMs: lowest(succeededPairs(entries).map(rttOf)),
    ...inboundAudioQuality(entries),
    iceType: local?.candidateType || candidates.get(pair?.remoteCandidateId)?.candidateType || null,
    // Today's engines tell it of the candidate only.
    iceProtocol: pair?.protocol || pair?.transportType || local?.protocol || null,
  };
}

/** The round trip alone, of the pair in use or the fastest one. */
export async function readRoundTripMs(
  sending: StatsReader | null | undefined,
  receiving: StatsReader | null | undefined,
): Promise<number | null> {
  // Only one transport is asked. The receiving one steps in when there is no sending reader, not
  // when the sending one has an empty report.
  const report = await (sending ?? receiving)?.();
  const entries: RTCStats[] = [];
  report?.forEach((entry: RTCStats) => entries.push(entry));
  let result: number | null = null;
  for (const pair of succeededPairs(entries)) {
    const rtt = rttOf(pair);
    // A marked pair replaces whatever came before it, an unmarked one only a slower result. 40 and
    // then a nominated 80 gives 80; the other way round gives 40.
    if (rtt !== null && (pair.nominated || pair.selected || result === null || rtt < result)) {
      result = rtt;
    }
  }
  return result;
}

/** What was not measured never counts as poor. */
export function isPoorVoiceQuality(
  stats: Pick<VoiceQualityStats, "rttMs" | "jitterMs" | "packetLossPct">,
): boolean {
  // The zero put in for null lies below each limit, and a value equal to its limit is already
  // poor.
  return (
    (stats.packetLossPct ?? 0) >= POOR_LOSS_PCT ||
    (stats.jitterMs ?? 0) >= POOR_JITTER_MS ||
    (stats.rttMs ?? 0) >= POOR_RTT_MS
  );
}

/** The statistics as the service takes them: without what was not measured. */
export function measuredStats(stats: Partial<VoiceQualityStats>): Partial<VoiceQualityStats> {
  // Zero is a measurement and stays; null, NaN and empty text go. A round trip of 0 with a jitter
  // of null leaves only the round trip.
  return Object.fromEntries(
    Object.entries(stats).filter(([, value]) =>
      typeof value === "number" ? Number.isFinite(value) : Boolean(value),
    ),
  );
}

function pairInUse(entries: RTCStats[]): CandidatePair | null {
  let chosen: CandidatePair | null = null;
  // The lowest of all pairs seen, not of the chosen one: after 40 and a nominated 80, a plain pair
  // of 60 does not take over.
  let lowestRtt = Infinity;
  for (const pair of succeededPairs(entries)) {
    const rtt = rttOf(pair);
    // A chosen pair without a time, or with zero, gives way to the next pair that has one.
    const isFaster = rtt !== null && (!chosen?.currentRoundTripTime || rtt < lowestRtt);
    if (pair.selected || pair.nominated || !chosen || isFaster) {
      chosen = pair;
    }
    lowestRtt = Math.min(lowestRtt, rtt ?? Infinity);
  }
  return chosen;
}

function inboundAudioQuality(
  entries: RTCStats[],
): Pick<VoiceQualityStats, "jitterMs" | "packetLossPct"> {
  const streams = entries.filter(isInboundAudio);
  // The worst stream speaks for all. Without any jitter the result must be null, as Math.max of
  // nothing is -Infinity.
  const jitters = streams.map(({ jitter }) => toMs(jitter)).filter((ms) => ms !== null);
  // Packets that came twice count below zero.
  const lost = Math.max(0, sum(streams.map((stream) => stream.packetsLost)));
  const received = sum(streams.map((stream) => stream.packetsReceived));
  // The share of all packets, in tenths of a percent: 6 lost and 1994 received make 0.3. With
  // nothing received there is no figure, even if packets were lost.
  return {
    jitterMs: jitters.length > 0 ? Math.max(...jitters) : null,
    packetLossPct: received > 0 ? Math.round((lost / (lost + received)) * 1000) / 10 : null,
  };
}

function succeededPairs(entries: RTCStats[]): CandidatePair[] {
  return entries.filter(
    (entry): entry is CandidatePair =>
      entry.type === "candidate-pair" && (entry as CandidatePair).state === "succeeded",
  );
}

function isCandidate(entry: RTCStats): entry is Candidate {
  return entry.type === "local-candidate" || entry.type === "remote-candidate";
}

/**
 * Either field is enough to mark the stream as audio.
 */
function isInboundAudio(entry: RTCStats): entry is InboundAudio {
  const { kind, mediaType } = entry as InboundAudio;
  return entry.type === "inbound-rtp" && (kind === "audio" || mediaType === "audio");
}

function rttOf(pair: CandidatePair): number | null {
  return toMs(pair.currentRoundTripTime);
}

/**
 * 0.0124 becomes 12, and a true zero stays 0 rather than null.
 */
function toMs(seconds: number | undefined): number | null {
  return typeof seconds === "number" ? Math.round(seconds * 1000) : null;
}

/**
 * Math.min of an empty list would be Infinity, hence the null.
 */
function lowest(values: (number | null)[]): number | null {
  const known = values.filter((value) => value !== null);
  return known.length > 0 ? Math.min(...known) : null;
}

/**
 * A counter that the browser leaves out adds nothing, where undefined would turn the total into
 * NaN.
 */
function sum(values: (number | undefined)[]): number {
  return values.reduce<number>((total, value) => total + (value ?? 0), 0);
}
