/*
 * Draws ListState with one set of flags per row and compares the whole text that comes out, so a
 * piece too many fails as surely as a missing one. A retry handler is passed in, hence the
 * button's label after a failure's text.
 */
import { cleanup, render } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";
import { ListState } from "./ListState";

afterEach(cleanup);

const FAILED = "Не удалось загрузить.";

it.each([
  ["is being read", { isEmpty: true, loading: true }, "Загрузка..."],
  ["is empty", { isEmpty: true }, "Пусто"],
  ["could not be read", { isEmpty: true, error: FAILED }, `${FAILED}Повторить`],
  ["is read again", { isEmpty: false, loading: true }, "Анна"],
  ["could not be read again", { isEmpty: false, error: FAILED }, `${FAILED}ПовторитьАнна`],
  ["is not for the viewer", { isEmpty: false, error: FAILED, forbidden: "Нет прав" }, "Нет прав"],
])("a list that %s", (_, state, text) => {
  const { container } = render(
    <ListState {...state} empty="Пусто" onRetry={() => {}}>
      Анна
    </ListState>,
  );
  expect(container.textContent).toBe(text);
});
