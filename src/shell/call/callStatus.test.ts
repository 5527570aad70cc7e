/*
 * Checks two readings shown for a call: the level that qualityLevel derives from its figures, and
 * the title that getSonveilStatusModel derives from the requested mode, the effective mode and the
 * reason for a fallback. Both are called with plain data.
 */
import { expect, test } from "vitest";
import { qualityLevel } from "./callQuality";
import { getSonveilStatusModel } from "../../voice/microphone/sonveilStatus";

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
  // The row's figures are spread over these nulls: with ping 80 and rttMs 180 the measured 180
  // counts and gives "warn".
  const nothing = { rttMs: null, packetLossPct: null, jitterMs: null };
  const stats = { ...nothing, ...measured, iceType: null, iceProtocol: null };
  expect(qualityLevel({ ping, stats })).toBe(level);
});

/**
 * Rows that spread this differ only in how the running mode turned out.
 */
const sonveil = { requestedMode: "sonveil", active: true };

test.each([
  [{ requestedMode: "basic", active: true }, undefined],
  [{ requestedMode: "sonveil" }, "Ожидает запуск"],
  [{ ...sonveil, effectiveMode: "sonveil" }, "Активен"],
  [{ ...sonveil, effectiveMode: "basic" }, "Упрощенный режим"],
  [{ ...sonveil, degraded: true, degradedReason: "browser-fallback" }, "Упрощенный режим"],
  [{ ...sonveil, degraded: true, degradedReason: "capture-track-missing" }, "Недоступен"],
  [{ ...sonveil, degraded: true, degradedReason: "constructor" }, "Упрощенный режим"],
])("the full mode with %o: %s", (facts, title) => {
  // The optional chaining lets the "basic" row expect undefined, whether the model or just its
  // title is absent.
  expect(getSonveilStatusModel(facts)?.title).toBe(title);
});
