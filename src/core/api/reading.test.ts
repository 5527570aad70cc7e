import { expect, test } from "vitest";
import { settled } from "../aClock.testing";
import { createReading } from "./reading";

/** A list that the test answers for, request by request. */
function aReading() {
  const answers: { resolve: (value: string[]) => void; reject: (error: Error) => void }[] = [];
  const reading = createReading<readonly string[]>({
    initial: [],
    read: () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
    failure: "Не удалось загрузить.",
  });
  return { answers, state: reading.getState, ...reading.getState() };
}

test("an empty list goes on saying so while events read it again; who presses “again” sees it work", async () => {
  const { answers, state, load, reload } = aReading();
  reload();
  expect([state().loading, answers.length], "nobody wants it yet").toEqual([true, 0]);
  void load();
  answers[0]!.resolve([]);
  await settled();
  reload();
  expect(state()).toMatchObject({ loading: false, error: null });
  answers[1]!.reject(new Error("cut"));
  await settled();
  reload();
  expect(state()).toMatchObject({ loading: true, error: "Не удалось загрузить." });
});

test("events wait for the answer that is on its way, a reader and a change made here don't", async () => {
  const { answers, state, load, loadOnce, reload, change } = aReading();
  const loaded = [load(), loadOnce()];
  reload();
  reload();
  answers[0]!.resolve(["a"]);
  await settled();
  expect([state().value, answers.length]).toEqual([["a"], 2]);
  change((value) => [...value, "b"]);
  answers[1]!.resolve(["a"]);
  await settled();
  expect([state().value, answers.length], "older than the change").toEqual([["a", "b"], 3]);
  loaded.push(load());
  answers[2]!.reject(new Error("cut"));
  answers[3]!.resolve(["b"]);
  expect(await Promise.all(loaded)).toEqual([true, true, true]);
  expect(state()).toMatchObject({ value: ["b"], loading: false, error: null });
});
