/*
 * Runs `attempt` with requests that succeed, are refused with a text, or get no answer, and checks
 * what the page is told. States and answers land in one shared list, so their order is checked
 * along with their content.
 */
import { expect, test, vi } from "vitest";
import { aRefusal, noAnswer } from "../session/aSession.testing";
import { attempt } from "./attempt";
import type { AttemptState } from "./attempt";

const failure = "Не удалось сохранить.";

test("the page is busy, then shows the answer or the reason, in the service's words if it has any", async () => {
  const shown: (AttemptState | string)[] = [];
  const page = { failure, show: (state: AttemptState) => shown.push(state) };
  const take = (answer: string) => shown.push(answer);
  expect(await attempt(async () => "Имя", { ...page, take })).toBe(true);
  expect(await attempt(() => Promise.reject(aRefusal(409, "Имя занято.")), page)).toBe(false);
  expect(await attempt(() => Promise.reject(noAnswer), page)).toBe(false);
  // The answer stands before the state that ends the busy time, because `attempt` calls `take`
  // first and `show` last.
  expect(shown).toEqual([
    { busy: true, error: null },
    "Имя",
    { busy: false, error: null },
    { busy: true, error: null },
    { busy: false, error: "Имя занято." },
    { busy: true, error: null },
    { busy: false, error: failure },
  ]);
});

test("a page that is about something else by then hears nothing of it", async () => {
  const show = vi.fn<(state: AttemptState) => void>();
  const take = vi.fn<() => void>();
  for (const request of [async () => undefined, () => Promise.reject(noAnswer)]) {
    await attempt(request, { show, take, failure, isCurrent: () => false });
  }
  // Both requests still report busy, since `isCurrent` is asked only after the request has
  // settled; the closing state and the answer are what get dropped.
  expect(show.mock.calls).toEqual([[{ busy: true, error: null }], [{ busy: true, error: null }]]);
  expect(take).not.toHaveBeenCalled();
});
