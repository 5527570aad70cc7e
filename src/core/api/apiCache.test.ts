/*
 * Checks how long the cache keeps an entry, which one it gives up first, and whose answer it
 * stores when requests overlap. The timers are fake in every test, so entries age only when a test
 * moves the time. `aRequest` holds its answer back until the test releases it, which lets a test
 * place that answer before or after an invalidation or a newer request.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createApiCache } from "./apiCache";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A request that ends when the test says so. */
function aRequest() {
  // The promise runs its callback at once, so the real function is in place before `aRequest`
  // returns; the empty one only satisfies the type checker.
  let answer: (data: string) => void = () => {};
  const reply = new Promise<string>((resolve) => (answer = resolve));
  return { fetcher: vi.fn<() => Promise<string>>(() => reply), answer };
}

test("an entry is served for its whole lifetime and not a moment longer", () => {
  const cache = createApiCache<string>({ ttlMs: 15000 });
  cache.set(5, "page");
  vi.advanceTimersByTime(14_999);
  expect(cache.peek(5)).toBe("page");
  vi.advanceTimersByTime(1);
  expect(cache.peek(5)).toBeNull();
  // Nothing sweeps the cache: the `peek` above has itself removed the entry when its age reached
  // 15000.
  expect(cache.size()).toBe(0);

  cache.set(5, "page");
  // The entry now seems to come from an hour ahead. Were its age merely compared with the
  // lifetime, it would stay fresh for that hour and 15 seconds more.
  vi.setSystemTime(Date.now() - 3_600_000);
  expect(cache.peek(5), "after the clock was set back").toBeNull();
});

test("the entry that was not used for longest makes room", async () => {
  const cache = createApiCache<string>({ maxSize: 2 });
  cache.set(1, "a");
  cache.set(2, "b");
  // Being read moves entry 1 behind entry 2, so the third one pushes out 2 although 1 was stored
  // earlier.
  await cache.getOrFetch(1, () => "never asked");
  cache.set(3, "c");
  expect([1, 2, 3].map((key) => cache.peek(key))).toEqual(["a", null, "c"]);
});

describe("requests", () => {
  test("callers share one request, its answer and its failure", async () => {
    const cache = createApiCache<string>();
    const { fetcher, answer } = aRequest();
    const callers = [cache.getOrFetch(1, fetcher), cache.getOrFetch(1, fetcher)];
    answer("page");
    expect(await Promise.all(callers)).toEqual(["page", "page"]);
    expect(fetcher).toHaveBeenCalledTimes(1);

    // Throws instead of returning a rejected promise; the cache calls it inside a `then`, so both
    // callers still get a rejection.
    const failing = vi.fn<() => string>(() => {
      throw new Error("offline");
    });
    const unlucky = [cache.getOrFetch(2, failing), cache.getOrFetch(2, failing)];
    expect((await Promise.allSettled(unlucky)).map(({ status }) => status)).toEqual([
      "rejected",
      "rejected",
    ]);
    expect(failing).toHaveBeenCalledTimes(1);
    // A failure isn't remembered: the next call asks again.
    expect(await cache.getOrFetch(2, () => "back")).toBe("back");
  });

  test("a forced request replaces the entry, but a failed one leaves it", async () => {
    const cache = createApiCache<string>();
    cache.set(1, "old");
    const failure = cache.getOrFetch(1, () => Promise.reject(new Error("offline")), {
      force: true,
    });
    await expect(failure).rejects.toThrow("offline");
    expect(cache.peek(1)).toBe("old");
    await cache.getOrFetch(1, () => "unstored", { skipCache: true });
    expect(cache.peek(1)).toBe("old");
    await cache.getOrFetch(1, () => "new", { force: true });
    expect(cache.peek(1)).toBe("new");
  });

  test.each([{ dropped: 1 }, { dropped: undefined }])(
    "a request begun before its entry was dropped ($dropped) answers its caller only",
    async ({ dropped }) => {
      const cache = createApiCache<string>();
      const early = aRequest();
      const answered = cache.getOrFetch(1, early.fetcher);
      cache.invalidate(dropped);
      const late = aRequest();
      // Doesn't join the early request, because the invalidation has taken that one out of those
      // under way.
      const again = cache.getOrFetch(1, late.fetcher);
      early.answer("before the change");
      expect(await answered).toBe("before the change");
      expect(cache.peek(1)).toBeNull();
      late.answer("after the change");
      await again;
      expect(cache.peek(1)).toBe("after the change");
    },
  );

  test("the answer to the newest request stays, whichever comes last", async () => {
    const cache = createApiCache<string>();
    const early = aRequest();
    const answered = cache.getOrFetch(1, early.fetcher);
    // Starting this request takes from the early one the right to be stored, so the order of the
    // answers no longer matters.
    await cache.getOrFetch(1, () => "after the change", { force: true });
    early.answer("before the change");
    expect(await answered).toBe("before the change");
    expect(cache.peek(1)).toBe("after the change");
  });

  test("dropping one entry leaves the requests of others alone", async () => {
    const cache = createApiCache<string>();
    const other = aRequest();
    const answered = cache.getOrFetch(2, other.fetcher);
    cache.invalidate(1);
    other.answer("page");
    await answered;
    expect(cache.peek(2)).toBe("page");
  });
});
