/*
 * Tests the registration form through its store and `submit`, with `register` and `login` mocked.
 * The referral code goes through the real `localStorage`, and a second form made within a test
 * stands for a later visit or a reload. The cases follow the code, the checks before sending, the
 * draft, and an account opened without an answer.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { endSignInSignal } from "../core/api/signInSignal";
import { aRefusal, noAnswer } from "../core/session/aSession.testing";
import { createRegisterForm } from "./registerForm";
import type { RegisterSession } from "./registerForm";

// A code or a draft left by one test would otherwise fill the form of the next.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/**
 * Without `ref` the form takes the stored code, so a test that needs one must store it before
 * calling this.
 */
function aFilledForm(ref: string | null = null) {
  const form = createRegisterForm(ref);
  form.store.setState({ email: "a@b.test", username: "Аня", password: "p", termsAccepted: true });
  const register = vi.fn<RegisterSession["register"]>(async () => undefined);
  const login = vi.fn<RegisterSession["login"]>(async () => undefined);
  const submit = () => form.submit({ register, login });
  return { ...form, submit, register, login, state: form.store.getState };
}

test("the code comes from the address, else from an earlier visit, in upper case", () => {
  // The empty `ref` counts as no code, so the stored one is used, and "  old  " is normalized to
  // "OLD" as it is read.
  localStorage.setItem("referralCode", "  old  ");
  expect(createRegisterForm("").store.getState().referralCode).toBe("OLD");

  const { takeReferral, store } = createRegisterForm(" abc ");
  expect(store.getState().referralCode).toBe("ABC");
  takeReferral(" abc ");
  expect(localStorage.getItem("referralCode")).toBe("ABC");
  // An empty value doesn't erase the code taken before.
  takeReferral("");
  expect(store.getState().referralCode).toBe("ABC");

  // Spaces alone normalize to null, even when they come from storage.
  localStorage.setItem("referralCode", "   ");
  expect(createRegisterForm(null).store.getState().referralCode).toBeNull();
});

test("the code stays until a registration succeeds", async () => {
  localStorage.setItem("referralCode", "ABC");
  const { submit, register, state } = aFilledForm();
  // Only the first call is refused; the second falls back to the mock's default and succeeds. The
  // stored code must survive in between, because the retry sends it.
  register.mockRejectedValueOnce(aRefusal(409, "Этот email уже занят."));
  expect(await submit()).toBe(false);
  expect(state()).toMatchObject({ busy: false, error: "Этот email уже занят." });
  expect(localStorage.getItem("referralCode")).toBe("ABC");

  expect(await submit()).toBe(true);
  expect(register).toHaveBeenLastCalledWith("a@b.test", "Аня", "p", "ABC");
  expect(localStorage.getItem("referralCode")).toBeNull();
});

test("the agreement is asked for first, then a name; neither fault sends anything", async () => {
  const { store, submit, register, state } = aFilledForm();
  // Both faults are present at once, and only the agreement is reported. Once it is given, the
  // name of three spaces counts as missing.
  store.setState({ username: "   ", termsAccepted: false });
  await submit();
  expect(state().error).toMatchObject({ field: "terms" });
  store.setState({ termsAccepted: true });
  await submit();
  expect(state()).toMatchObject({ busy: false, error: { text: "Укажите имя пользователя." } });
  expect(register).not.toHaveBeenCalled();
});

test("a name is cut to its limit first and trimmed then", async () => {
  const { changeUsername, submit, register } = aFilledForm();
  // The cut falls after the thirty letters and before the next word, and trimming removes the
  // spaces left at the end. Trimming before the cut could leave some there.
  changeUsername(`${"я".repeat(30)}    и ещё`);
  await submit();
  expect(register.mock.lastCall?.[1]).toBe("я".repeat(30));
});

test("what is typed waits for a reload, but for the password, and goes with the registration", async () => {
  const { submit } = aFilledForm();
  // The second form is made before anything is sent, so its email and name can only come from the
  // draft.
  const again = createRegisterForm(null).store.getState();
  expect(again).toMatchObject({ email: "a@b.test", username: "Аня", password: "" });
  await submit();
  expect(createRegisterForm(null).store.getState().email).toBe("");
});

test("an account that was opened without an answer lets its owner in", async () => {
  const { submit, register, login } = aFilledForm();
  // The request fails without an answer although the account exists. `submit` then signs in with
  // the same email and password, and that success counts as the registration.
  register.mockImplementationOnce(async () => {
    // As every sign-in does.
    endSignInSignal();
    throw noAnswer;
  });
  expect(await submit()).toBe(true);
  expect(login).toHaveBeenCalledWith("a@b.test", "p");
});
