/*
 * Runs the statistics readers on hand-made reports, without a real connection. The cases fix how
 * two directions are merged, which candidate pair wins and where poor quality begins.
 */
import { expect, test } from "vitest";
import { isPoorVoiceQuality, readRoundTripMs, readVoiceQualityStats } from "./qualityStats";

/**
 * The map's keys are mere positions: the readers go through the values and match candidates by
 * their own id field.
 */
const aReport = (...entries: object[]) => {
  return async () =>
    new Map(entries.map((entry, index) => [index, entry])) as unknown as RTCStatsReport;
};
/**
 * The extra fields come last, so a case can override the state.
 */
const aPair = (seconds: number | undefined, fields: object = {}) => ({
  type: "candidate-pair",
  state: "succeeded",
  currentRoundTripTime: seconds,
  ...fields,
});

test("both directions count together", async () => {
  const inbound = { type: "inbound-rtp", kind: "audio", packetsLost: 3, packetsReceived: 997 };
  // Loss is 6 of 2000 packets, 0.3 %, with the video stream left out. The round trip is the lower
  // of 80 and 40, the jitter the higher of 12 and 4. The faster second pair displaces the
  // nominated one, so its candidate "l" gives the relay and udp.
  const stats = await readVoiceQualityStats(
    aReport(
      { type: "local-candidate", id: "l", candidateType: "relay", protocol: "udp" },
      aPair(0.08, { nominated: true, localCandidateId: "x" }),
      { ...inbound, jitter: 0.012 },
      { type: "inbound-rtp", kind: "video", packetsLost: 900, packetsReceived: 1 },
    ),
    aReport(aPair(0.04, { localCandidateId: "l" }), { ...inbound, jitter: 0.004 }),
  );
  expect(stats).toEqual({
    rttMs: 40,
    jitterMs: 12,
    packetLossPct: 0.3,
    iceType: "relay",
    iceProtocol: "udp",
  });
});

test("without a connection there is nothing to tell", async () => {
  // No report at all gives null; an empty report gives an object full of nulls.
  expect(await readVoiceQualityStats(null, undefined)).toBeNull();
  expect(await readVoiceQualityStats(aReport(), null)).toEqual({
    rttMs: null,
    jitterMs: null,
    packetLossPct: null,
    iceType: null,
    iceProtocol: null,
  });
});

// Order matters: a nominated pair displaces an earlier faster one, and a later faster one
// displaces it in turn.
test.each([
  { pairs: [aPair(0.04), aPair(0.08, { nominated: true })], ms: 80 },
  { pairs: [aPair(0.08, { nominated: true }), aPair(0.04)], ms: 40 },
  { pairs: [aPair(undefined), aPair(0.05, { state: "failed" })], ms: null },
])("the round trip is $ms", async ({ pairs, ms }) => {
  expect(await readRoundTripMs(null, aReport(...pairs))).toBe(ms);
});

// Each limit is poor from its exact value on, and one alone is enough.
test.each([
  [{ packetLossPct: 4.9, jitterMs: 29, rttMs: 299 }, false],
  [{ packetLossPct: 5, jitterMs: null, rttMs: null }, true],
  [{ packetLossPct: null, jitterMs: 30, rttMs: null }, true],
  [{ packetLossPct: null, jitterMs: null, rttMs: 300 }, true],
])("%o is poor: %s", (stats, isPoor) => {
  expect(isPoorVoiceQuality(stats)).toBe(isPoor);
});
