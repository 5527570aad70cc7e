/*
 * Checks what the confirmation page does with a token, with a refusal and with a request for
 * another letter. The account requests are mocked, and each test moves the session along by
 * writing to its store, since the page waits for the session before it sends anything. The page
 * remembers tokens beyond one rendering, so tests that reused one would affect each other.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { StrictMode } from "react";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import * as account from "../core/api/account";
import { AuthContext } from "../core/session/AuthProvider";
import { aRefusal, aSession, aUser, noAnswer } from "../core/session/aSession.testing";
import { VerifyEmailPage } from "./VerifyEmailPage";

// Vitest lifts this above the imports, so the page gets the mocked functions too.
vi.mock("../core/api/account");

const verifyEmail = vi.mocked(account.verifyEmail);

// Takes the rendered page away, so that the next test's queries don't find two of them.
afterEach(cleanup);

beforeEach(() => {
  vi.clearAllMocks();
  // Clearing forgets the calls; the answers are set anew here because tests below replace them.
  verifyEmail.mockResolvedValue();
  // By default the server knows nobody, so a refused token can't pass as already confirmed.
  vi.mocked(account.getMe).mockRejectedValue(aRefusal(401, "Unauthorized"));
});

/** Each test needs a token of its own, since a page never sends the same one twice. */
function open(address: string) {
  // The session starts out loading; a test ends that itself when it wants the token to go out.
  const signedIn = aSession();
  const store = signedIn.session;
  // Strict Mode runs effects twice on mounting, so a page that sent the token from an unguarded
  // effect would fail the count of one call.
  const view = render(
    <StrictMode>
      <AuthContext value={store}>
        <MemoryRouter initialEntries={[address]}>
          <VerifyEmailPage />
        </MemoryRouter>
      </AuthContext>
    </StrictMode>,
  );
  return { ...signedIn, ...view, store };
}

test("the token is sent once, when the session is known, and the user is loaded again", async () => {
  const { store, account: requests } = open("/verify-email?token=once");
  requests.getMe.mockResolvedValue(aUser({ emailVerifiedAt: "2026-01-01T00:00:00Z" }));
  expect(screen.getByText("Подождите...")).toBeDefined();
  // Checked before the session is known: sending now would be too early.
  expect(verifyEmail).not.toHaveBeenCalled();

  act(() => store.setState({ loading: false, user: aUser() }));
  await screen.findByText("Email подтвержден. Теперь можно пользоваться Velmora.");
  expect(store.getState().user?.emailVerifiedAt).toBeTruthy();
  // Looks the link up anew on each call, since its target changes with the user.
  const signInLeadsTo = () => screen.getByRole("link", { name: "Войти" }).getAttribute("href");
  expect(signInLeadsTo(), "nobody signs in twice").toBe("/homepage");

  // Signing out changes the session once more; the message has to stay and the token must not go
  // out again.
  act(() => store.setState({ user: null }));
  await screen.findByText("Email подтвержден. Теперь можно пользоваться Velmora.");
  expect(signInLeadsTo()).toBe("/login");
  // Compares the whole list of calls, which proves both the token and that it was sent once.
  expect(verifyEmail.mock.calls).toEqual([["once"]]);
});

test("a refused token counts as confirmed when the address is, else the refusal shows", async () => {
  verifyEmail.mockRejectedValue(aRefusal(400, "Ссылка устарела."));
  const { store } = open("/verify-email?token=old");
  act(() => store.setState({ loading: false }));
  await screen.findByText("Ссылка устарела.");

  // From here the server reports a confirmed address. When the user appears, the refusal gives way
  // to the good news, yet the token is still sent only once.
  vi.mocked(account.getMe).mockResolvedValue(aUser({ emailVerifiedAt: "2026-01-01T00:00:00Z" }));
  act(() => store.setState({ user: aUser() }));
  await screen.findByText("Email уже подтвержден. Можно пользоваться Velmora.");
  expect(verifyEmail).toHaveBeenCalledTimes(1);
});

test("a token that never arrived may be sent again", async () => {
  // Only the first call fails; the second falls back to the success set before each test.
  verifyEmail.mockRejectedValueOnce(noAnswer);
  const first = open("/verify-email?token=offline");
  act(() => first.store.setState({ loading: false }));
  await screen.findByText("Не удалось подтвердить email.");
  // The second page has to start afresh, so what is tested is the memory that outlives a page.
  first.unmount();

  const second = open("/verify-email?token=offline");
  act(() => second.store.setState({ loading: false }));
  await screen.findByText("Email подтвержден. Теперь можно пользоваться Velmora.");
  // Two calls for one token: a request without an answer doesn't use it up, unlike the refusal
  // above.
  expect(verifyEmail).toHaveBeenCalledTimes(2);
});

// The address fills %s in the test's name. The middle row shows that "sent" counts only when it is
// 1.
test.each([
  ["/verify-email", "Ссылка недействительна. Проверьте письмо еще раз."],
  ["/verify-email?sent=true", "Ссылка недействительна. Проверьте письмо еще раз."],
  [
    "/verify-email?sent=1",
    "Мы отправили письмо с подтверждением. Проверьте почту и нажмите кнопку в письме.",
  ],
])("%s sends nothing", (address, message) => {
  open(address);
  // Found without waiting and with the session still loading, so these messages don't depend on
  // who is signed in.
  expect(screen.getByText(message)).toBeDefined();
  expect(verifyEmail).not.toHaveBeenCalled();
});

test("the letter is sent again to whoever is signed in", async () => {
  const { store } = open("/verify-email?sent=1");
  const again = screen.getByRole("button", { name: "Отправить письмо еще раз" });
  await userEvent.click(again);
  expect(screen.getByText("Сначала войдите в аккаунт.")).toBeDefined();
  // The click without a user ends in a message and no request.
  expect(account.resendEmailVerification).not.toHaveBeenCalled();

  act(() => store.setState({ user: aUser() }));
  await userEvent.click(again);
  // The mocked resend has no answer of its own and returns undefined, which the page takes as
  // success.
  expect(await screen.findByText("Письмо отправлено повторно. Проверьте почту.")).toBeDefined();
});
