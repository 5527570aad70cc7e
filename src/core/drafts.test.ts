/*
 * Checks that a form's written fields outlive the form itself, for their author only, and vanish
 * when emptied or forgotten. Each `aForm()` stands for a page opened anew: it shares nothing with
 * the earlier ones but the storage.
 */
import { afterEach, expect, test } from "vitest";
import { createStore } from "zustand/vanilla";
import { forgetDrafts, keepDraft } from "./drafts";

afterEach(() => window.sessionStorage.clear());

/** As a page makes it each time that it opens. */
function aForm(userId: number | null = 7) {
  const store = createStore(() => ({
    text: "",
    title: "Без названия",
    password: "",
    busy: false,
  }));
  keepDraft(store, { userId, name: "form", fields: ["text", "title"] });
  return store;
}

test("what was written waits for its author alone, and goes when it is sent or he signs out", () => {
  aForm().setState({ text: "Половина слова", password: "secret" });
  expect(aForm().getState()).toMatchObject({ text: "Половина слова", title: "Без названия" });
  expect(aForm().getState().password).toBe("");
  expect(aForm(8).getState().text).toBe("");

  // The draft is compared with the form's state before it was filled, so an empty text counts as
  // untouched and the record is removed.
  aForm().setState({ text: "" });
  expect(window.sessionStorage).toHaveLength(0);

  aForm().setState({ text: "Ещё" });
  // 70 begins with 7: forgetting one user must not take the other's drafts.
  aForm(70).setState({ text: "Чужое" });
  forgetDrafts(7);
  expect([aForm().getState().text, aForm(70).getState().text]).toEqual(["", "Чужое"]);
});

test("in a shell it waits through a restart of the program", () => {
  window.velmoraDesktop = {};
  aForm().setState({ text: "слово" });
  window.sessionStorage.clear();
  expect(aForm().getState().text).toBe("слово");
  // Must come before the shell is taken away, since `forgetDrafts` then looks in the session
  // storage instead.
  forgetDrafts(7);
  expect(aForm().getState().text).toBe("");
  delete window.velmoraDesktop;
});

test("what a hand or another version has left does no harm", () => {
  aForm().setState({ text: "слово" });
  const [key] = Object.keys(window.sessionStorage);
  for (const stored of ['{"text":5,"title":"","busy":true,"other":1}', "[", '"x"', "null"]) {
    window.sessionStorage.setItem(key!, stored);
    expect(aForm().getState()).toMatchObject({ text: "", busy: false });
  }
});
