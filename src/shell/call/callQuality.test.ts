/*
 * Checks the limits of qualityLevel at their exact values, with one measure at a time pushing the
 * level down.
 */
import { expect, test } from "vitest";
import { qualityLevel } from "./callQuality";

test.each([
  { ping: null, rttMs: null, level: "unknown" },
  { ping: 80, rttMs: null, level: "good" },
  { ping: 80, rttMs: 180, level: "warn" },
  { ping: null, rttMs: 300, level: "poor" },
  { ping: 10, packetLossPct: 2, level: "warn" },
  { ping: 10, packetLossPct: 5, level: "poor" },
  { ping: 10, jitterMs: 25, level: "warn" },
  { ping: 10, jitterMs: 40, level: "poor" },
])("$ping $rttMs $packetLossPct $jitterMs is $level", ({ ping, level, ...measured }) => {
  // Measures that a row leaves out become null, so rows without rttMs are judged by ping.
  const nothing = { rttMs: null, packetLossPct: null, jitterMs: null };
  const stats = { ...nothing, ...measured, iceType: null, iceProtocol: null };
  expect(qualityLevel({ ping, stats })).toBe(level);
});
