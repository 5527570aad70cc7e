/*
 * Checks buying from the profile shop against a fake service, and which levels are put in the
 * spotlight. aStore signs in, loads a first snapshot and hands out the stores with accessors for
 * their current state; tests then change the service's answers to steer what a purchase and the
 * reading after it bring. Most interest lies in replies that are late, empty or absent, where what
 * the user owns must still come out right.
 */
import { expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { ProgressionSnapshot } from "../../core/records";
import { aSignedInSession } from "../../core/session/aSession.testing";
import { progressionOf, setsOf } from "./profileSets";
import type { ProfileSet } from "./profileSets";
import { spotlightLevels } from "./spotlightLevels";

/**
 * These strings are the keys of the fake service's answers and also what it records in asked, so
 * they must match the requests exactly.
 */
const BUY = "POST /users/me/store/purchase";
const READ = "GET /users/me/progression";

/**
 * The set is unowned unless fields say otherwise. There is no summary, since setsOf needs only the
 * store's items.
 */
function aSnapshot(fields: Partial<ProfileSet> = {}): ProgressionSnapshot {
  const item = { itemKey: "orbit", effectKey: "midnightOrbit", owned: false, active: false };
  return { levels: [], achievements: [], store: { items: [{ ...item, ...fields } as ProfileSet] } };
}

async function aStore(answers: Record<string, unknown>) {
  const service = fakeService({ [READ]: aSnapshot(), ...answers });
  const stores = progressionOf((await aSignedInSession()).session);
  await stores.progression.getState().load();
  // Forgets the first load, so that asked holds only what the test itself causes.
  service.asked.length = 0;
  // A function, because each purchase can put a new snapshot in the store; an item held from
  // before would still say owned: false.
  const item = () => setsOf(stores.progression.getState().value)[0]!;
  return { ...stores, service, item, now: stores.sets.getState };
}

test.each([
  ["in a field", { progression: aSnapshot({ owned: true }) }],
  ["bare", aSnapshot({ owned: true })],
])("a purchase answered %s runs once", async (_how, answer) => {
  const { service, item, now } = await aStore({ [BUY]: answer });
  // The second call starts while the first is under way. A single BUY in asked shows that it was
  // ignored, and that no READ followed a reply which already carried the snapshot.
  await Promise.all([now().buy(item()), now().buy(item())]);
  expect(service.asked).toEqual([BUY]);
  expect([item().owned, now().running.size, now().error]).toEqual([true, 0, null]);
});

test("an answer that comes late takes back nothing of a newer one", async () => {
  const snapshot = (...owned: string[]): ProgressionSnapshot => {
    const items = ["orbit", "ember"].map((itemKey) => ({
      itemKey,
      owned: owned.includes(itemKey),
    }));
    return { levels: [], achievements: [], store: { items: items as ProfileSet[] } };
  };
  // Keeps each purchase open until the test answers it, in an order of its own choosing.
  const waiting: ((reply: unknown) => void)[] = [];
  const { service, now, progression } = await aStore({
    [BUY]: () => new Promise((resolve) => waiting.push(resolve)),
  });
  const buying = setsOf(snapshot()).map((set) => now().buy(set));
  // Both requests must have reached the service by now, or waiting[1] would not exist yet.
  await settled();
  service.answers[READ] = snapshot("orbit", "ember");
  // The later purchase is answered first, with both sets owned. The older reply then knows only
  // "orbit", and taking it as it is would lose "ember".
  waiting[1]!({ progression: snapshot("orbit", "ember") });
  waiting[0]!({ progression: snapshot("orbit") });
  await Promise.all(buying);
  expect(setsOf(progression.getState().value).map(({ owned }) => owned)).toEqual([true, true]);
});

test("what was bought stays bought when the list after it can't be read", async () => {
  // An undefined reply carries no snapshot, so the list has to be read again, and that reading is
  // then refused.
  const { service, item, now, progression } = await aStore({ [BUY]: undefined });
  service.answers[READ] = refused(500, "Сервис занят.");
  await now().buy(item());
  // The failure belongs to the reading: it shows in progression, while the purchase itself reports
  // no error.
  expect([item().owned, now().error]).toEqual([true, null]);
  expect(progression.getState().error).toBe("Сервис занят.");
});

test.each([
  ["was made", true, null],
  ["was not made", false, "Не удалось обновить прогрессию."],
])("without an answer the account tells that the purchase %s", async (_what, owned, error) => {
  // A plain Error stands for a broken connection: it doesn't tell whether the purchase went
  // through, so the next READ decides, with owned true or false.
  const { service, item, now } = await aStore({ [BUY]: () => Promise.reject(new Error("cut")) });
  service.answers[READ] = aSnapshot({ owned });
  // Faked before the purchase starts, so that its waits use the fake clock. Only setTimeout is
  // replaced; 5000 ms are then passed at once.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const buying = now().buy(item());
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await buying;
  expect([item().owned, now().error]).toEqual([owned, error]);
});

// Up to five levels, beginning one below the current: level 3 gives 2 to 6. Level 1 has none below
// and starts with itself, still showing five; near the top the row gets shorter, down to 99 and
// 100.
test.each([
  [1, [1, 2, 3, 4, 5]],
  [3, [2, 3, 4, 5, 6]],
  [99, [98, 99, 100]],
  [100, [99, 100]],
])("level %s stands among %s", (level, shown) => {
  const levels = Array.from({ length: 100 }, (_, index) => ({ level: index + 1 }));
  expect(spotlightLevels(levels, level).map((one) => one.level)).toEqual(shown);
});
