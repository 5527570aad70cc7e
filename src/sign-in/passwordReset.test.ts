/*
 * Runs the password reset against mocked account calls: the check of a new password, saving it,
 * and asking for the letter. Each test makes its own form, while the mocks are shared.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { requestPasswordReset, resetPassword } from "../core/api/account";
import { aRefusal, noAnswer } from "../core/session/aSession.testing";
import { createPasswordReset } from "./passwordReset";

vi.mock("../core/api/account");

beforeEach(() => {
  // Earlier calls are forgotten here, so the counts below belong to a single test.
  vi.clearAllMocks();
  vi.mocked(requestPasswordReset).mockResolvedValue();
  vi.mocked(resetPassword).mockResolvedValue();
});

// The first row has two faults, and the length is reported because it is checked first. Nothing is
// trimmed: a trailing space makes the passwords differ, and eight spaces are accepted.
test.each([
  ["1234567", "other", "Пароль должен быть не короче 8 символов."],
  ["12345678", "12345678 ", "Пароли не совпадают."],
  [" ".repeat(8), " ".repeat(8), undefined],
])("the new password %j, repeated as %j", async (password, confirm, fault) => {
  const { store, savePassword } = createPasswordReset();
  store.setState({ password, confirm });
  await savePassword("secret");
  expect(store.getState()).toMatchObject({ done: !fault, error: fault ? { text: fault } : null });
  // With a fault no request goes out; otherwise exactly one does, carrying the token and the
  // password as typed.
  expect(vi.mocked(resetPassword).mock.calls).toEqual(fault ? [] : [["secret", password]]);
});

test("a saved password is saved once", async () => {
  const { store, savePassword } = createPasswordReset();
  store.setState({ password: "12345678", confirm: "12345678" });
  // A refusal leaves `done` false, so the next attempt is let through.
  vi.mocked(resetPassword).mockRejectedValueOnce(aRefusal(400, "Ссылка устарела."));
  await savePassword("secret");
  expect(store.getState()).toMatchObject({ done: false, error: "Ссылка устарела." });

  // The first of the pair sets `busy`, which stops the second; the call after them is stopped by
  // `done`. Together with the refused attempt that makes two requests.
  await Promise.all([savePassword("secret"), savePassword("secret")]);
  await savePassword("secret");
  expect(resetPassword).toHaveBeenCalledTimes(2);
  expect(store.getState()).toMatchObject({ done: true, error: null });
});

test("asking for the letter again clears the last line", async () => {
  const { store, requestLink } = createPasswordReset();
  store.setState({ email: "a@b.test" });
  await requestLink();
  expect(store.getState().message).toMatch(/^Если email существует/);
  // The message of the first request has to be gone by now, or it would stand beside the error.
  vi.mocked(requestPasswordReset).mockRejectedValueOnce(noAnswer);
  await requestLink();
  expect(store.getState()).toMatchObject({
    message: null,
    error: "Сервис не отвечает. Попробуйте ещё раз.",
  });
});
