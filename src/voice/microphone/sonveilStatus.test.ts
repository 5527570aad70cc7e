/*
 * Checks the title for each mix of requested mode, running call and degradation, and that there is
 * none without the full mode.
 */
import { expect, test } from "vitest";
import { getSonveilStatusModel } from "./sonveilStatus";

const sonveil = { requestedMode: "sonveil", active: true };

// "constructor" is a name that plain objects inherit; it has to get the general text.
test.each([
  [{ requestedMode: "basic", active: true }, undefined],
  [{ requestedMode: "sonveil" }, "Ожидает запуск"],
  [{ ...sonveil, effectiveMode: "sonveil" }, "Активен"],
  [{ ...sonveil, effectiveMode: "basic" }, "Упрощенный режим"],
  [{ ...sonveil, degraded: true, degradedReason: "browser-fallback" }, "Упрощенный режим"],
  [{ ...sonveil, degraded: true, degradedReason: "capture-track-missing" }, "Недоступен"],
  [{ ...sonveil, degraded: true, degradedReason: "constructor" }, "Упрощенный режим"],
])("the full mode with %o: %s", (facts, title) => {
  expect(getSonveilStatusModel(facts)?.title).toBe(title);
});
