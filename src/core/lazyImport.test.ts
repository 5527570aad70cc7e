// @vitest-environment node
// A page that really reloads would end the test: here the page is what the module asks of it.
import { beforeEach, expect, test, vi } from "vitest";
import { holdPage, lazyImportWithRecovery, recoverFromChunkLoadError } from "./lazyImport";

const reload = vi.fn<() => void>();
/**
 * Stands behind the stubbed sessionStorage. A missing key is answered with null, as a real storage
 * does, so that the module falls back to its own defaults.
 */
const tabStorage = new Map<string, string>();
const missingPart = new TypeError("Failed to fetch dynamically imported module: /assets/a1.js");

// Each test begins with an empty storage, a line and a service that answers. What the module
// itself holds, such as the count of holders and the errors handed on, stays from test to test.
beforeEach(() => {
  reload.mockReset();
  tabStorage.clear();
  vi.stubGlobal("window", {
    location: { reload, href: "/guilds/1" },
    sessionStorage: {
      getItem: (key: string) => tabStorage.get(key) ?? null,
      setItem: (key: string, value: string) => tabStorage.set(key, value),
      removeItem: (key: string) => tabStorage.delete(key),
    },
  });
  vi.stubGlobal("navigator", { onLine: true });
  vi.stubGlobal("fetch", async () => ({ ok: true }));
  vi.spyOn(console, "warn").mockReturnValue();
});

/**
 * Tells a reload from a failure: after a reload the promise stays open for ever, so the timer wins
 * after 5 ms and the outcome is "waiting". A rejection becomes a plain value, which the tests can
 * compare by identity.
 */
async function outcome(load: Promise<unknown>): Promise<unknown> {
  const waiting = new Promise((done) => setTimeout(done, 5, "waiting"));
  return Promise.race([load.catch((error: unknown) => error), waiting]);
}

test("a part that a new deployment removed reloads the page once in 30 seconds", async () => {
  // The default is evaluated anew for each call, so every `load()` without an argument gets its
  // own rejected promise.
  const load = (part = Promise.reject<string>(missingPart)) =>
    lazyImportWithRecovery(() => part, "store-route");
  expect(await outcome(load())).toBe("waiting");
  expect(reload).toHaveBeenCalledTimes(1);

  // Other parts that load don't show that this one can be had.
  await lazyImportWithRecovery(async () => "page", "homepage-route");
  // The mark is only moments old and the stored name is still "store-route", since loading
  // "homepage-route" does not match it. So the second failure goes to the caller.
  expect(await outcome(load())).toBe(missingPart);
  expect(reload).toHaveBeenCalledTimes(1);

  // This time the part with the stored name loads, which removes both the name and the time. The
  // next failure may therefore reload at once, without waiting out the 30 seconds.
  expect(await load(Promise.resolve("part"))).toBe("part");
  expect(await outcome(load())).toBe("waiting");
  expect(reload).toHaveBeenCalledTimes(2);
});

test("a call is not ended for a missing part", async () => {
  const load = () => lazyImportWithRecovery(() => Promise.reject(missingPart));
  // The count of holders belongs to the module: without `letGo` the later tests would never see a
  // reload.
  const letGo = holdPage();
  expect(await outcome(load())).toBe(missingPart);
  letGo();
  expect(await outcome(load())).toBe("waiting");
  expect(reload).toHaveBeenCalledTimes(1);
});

test.each([
  ["offline", { navigator: { onLine: false } }],
  ["while the service is down", { fetch: () => Promise.reject(new TypeError("refused")) }],
])("a part that can't be fetched %s leaves the page as it is", async (_, conditions) => {
  const load = () => lazyImportWithRecovery(() => Promise.reject(missingPart));
  // Kept before the conditions are stubbed and put back before the report. There a reload would be
  // possible again, so `false` can only come from the error having been handed on.
  const usual = { navigator, fetch };
  Object.entries(conditions).forEach(([name, value]) => vi.stubGlobal(name, value));
  expect(await outcome(load())).toBe(missingPart);
  Object.entries(usual).forEach(([name, value]) => vi.stubGlobal(name, value));
  expect(recoverFromChunkLoadError(missingPart), "its report changes nothing").toBe(false);
  expect(reload).not.toHaveBeenCalled();

  // The failure above stopped before any mark was written, so the same part may still reload the
  // page.
  expect(await outcome(load())).toBe("waiting");
});

test("a failure inside a part is the caller's", async () => {
  const failure = new Error("part is broken");
  expect(await outcome(lazyImportWithRecovery(() => Promise.reject(failure)))).toBe(failure);
  expect(reload).not.toHaveBeenCalled();
});

test("a part that the host answers with the page itself is a missing one", async () => {
  // Browsers write this with capitals; it is found because the module compares in lower case.
  const answer = new TypeError("'text/html' is not a valid JavaScript MIME type.");
  expect(await outcome(lazyImportWithRecovery(() => Promise.reject(answer)))).toBe("waiting");
  expect(reload).toHaveBeenCalledTimes(1);
});

test("a browser that keeps no mark of the last reload does not reload at all", async () => {
  // Every `setItem` now fails. The time just written can't be read back, and the module takes that
  // as the sign not to reload.
  const storage = vi.spyOn(tabStorage, "set").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  expect(await outcome(lazyImportWithRecovery(() => Promise.reject(missingPart)))).toBe(
    missingPart,
  );
  expect(reload).not.toHaveBeenCalled();
  storage.mockRestore();
});

test("an unreadable mark of the last reload allows another", async () => {
  // As a number this is NaN, which must not count as a recent reload. The reload then replaces it
  // with a real time.
  tabStorage.set("__vl_chunk_reload_at", "yesterday");
  expect(await outcome(lazyImportWithRecovery(() => Promise.reject(missingPart)))).toBe("waiting");
  expect(Number(tabStorage.get("__vl_chunk_reload_at"))).toBeGreaterThan(0);
});
