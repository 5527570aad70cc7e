import { expect, test } from "vitest";
import { createServiceList, readingOf } from "./serviceList";

test("an empty list goes on saying so while events read it again; who presses “again” sees it work", async () => {
  let answer: () => Promise<readonly string[]> = async () => [];
  const list = createServiceList(() => answer(), "Не удалось загрузить.");
  const shown = () => readingOf(list.getState());
  const first = list.getState().load();
  expect(shown()).toMatchObject({ loading: true, error: null });
  await first;
  answer = () => Promise.reject(new Error("cut"));
  const second = list.getState().load({ force: true });
  expect(shown()).toMatchObject({ loading: false, error: null });
  await second;
  shown().onRetry();
  expect(shown()).toMatchObject({ loading: true, error: "Не удалось загрузить." });
});
