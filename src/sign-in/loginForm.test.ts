/*
 * Drives the sign-in form without rendering it: the store is filled, `submit` runs with a mocked
 * session, and the state left behind is compared. The cases separate refusals of what was typed
 * from failures of the service, and cover blocked accounts, the values passed to `login` and
 * overlapping attempts.
 */
import { describe, expect, test, vi } from "vitest";
import { aRefusal, noAnswer } from "../core/session/aSession.testing";
import { createLoginForm } from "./loginForm";
import type { LoginSession } from "./loginForm";

/**
 * The spaces around the email and the password show in later checks that neither is trimmed on its
 * way out.
 */
function aFilledForm() {
  const form = createLoginForm();
  form.store.setState({ email: "ira@velmora.test ", password: " secret " });
  const session = {
    login: vi.fn<LoginSession["login"]>(async () => undefined),
    setBlockInfo: vi.fn<LoginSession["setBlockInfo"]>(),
  };
  return { ...form, session, state: form.store.getState };
}

describe("a refused sign-in", () => {
  const fallback = "Не удалось войти. Проверьте email и пароль.";
  // Codes are compared exactly, case included: "OTP_INVALID" asks for a code, while "otp_invalid"
  // is shown as ordinary text. A refusal without a message gets the form's own line.
  test.each([
    ["OTP_REQUIRED", true, "Введите код из Google Authenticator."],
    ["OTP_INVALID", true, "Неверный код. Проверьте приложение и повторите ввод."],
    ["otp_invalid", false, "otp_invalid"],
    ["Слишком много попыток.", false, "Слишком много попыток."],
    [undefined, false, fallback],
  ])("%s", async (message, requireOtp, text) => {
    const { submit, session, state } = aFilledForm();
    session.login.mockRejectedValue(aRefusal(400, message));
    expect(await submit(session)).toBe(false);
    expect(state()).toMatchObject({
      requireOtp,
      busy: false,
      password: " secret ",
      error: { text },
    });
  });

  const silence = "Сервис не отвечает. Попробуйте ещё раз.";
  // These errors are plain strings rather than objects with a `field`, so no input is blamed, and
  // `requireOtp` keeps its value. A text sent along with a 500 is still shown in place of the
  // general line.
  test.each([
    [noAnswer, silence],
    [aRefusal(502), silence],
    [aRefusal(500, "Внутренняя ошибка."), "Внутренняя ошибка."],
  ])("for no fault of the user's blames nothing: %s", async (failure, error) => {
    const { store, submit, session, state } = aFilledForm();
    store.setState({ requireOtp: true });
    session.login.mockRejectedValue(failure);
    await submit(session);
    expect(state()).toMatchObject({ requireOtp: true, error, busy: false });
  });

  test("of a blocked account opens its dialog and leaves the step as it was", async () => {
    const { store, submit, session, state } = aFilledForm();
    store.setState({ requireOtp: true });
    // The form looks for a fragment in the lower-cased message, so capitals match too. The text
    // goes to `setBlockInfo` and only `busy` is stored, which is why `requireOtp` stays true.
    session.login.mockRejectedValue(aRefusal(403, "Учётная запись ЗАБЛОКИРОВАНА."));
    await submit(session);
    expect(session.setBlockInfo).toHaveBeenCalledWith("Учётная запись ЗАБЛОКИРОВАНА.");
    expect(state()).toMatchObject({ requireOtp: true, error: null, busy: false });
  });
});

test("what is typed goes out as it is, the code without its spaces and only when there is one", async () => {
  const { store, submit, session, state } = aFilledForm();
  // Inner whitespace goes as well, tabs included: " 12 34\t56" is sent as "123456".
  store.setState({ otp: " 12 34\t56", requireOtp: true });
  expect(await submit(session)).toBe(true);
  expect(session.login).toHaveBeenLastCalledWith("ira@velmora.test ", " secret ", "123456");
  expect(state()).toMatchObject({ otp: "", requireOtp: false });

  // Nothing is left of a code made of spaces, so `login` gets undefined instead of an empty code.
  store.setState({ otp: "  " });
  await submit(session);
  expect(session.login).toHaveBeenLastCalledWith("ira@velmora.test ", " secret ", undefined);
});

test("one attempt runs at a time", async () => {
  const { submit, session } = aFilledForm();
  // Not awaited: the second call is turned away only if `busy` is already set when the first one
  // hands back its promise.
  const first = submit(session);
  expect(await submit(session)).toBe(false);
  expect(await first).toBe(true);
  expect(session.login).toHaveBeenCalledTimes(1);
});
