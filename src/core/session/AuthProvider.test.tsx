/*
 * Drives the provider with a mocked account service and window events dispatched by hand, and
 * reads the outcome from the name that a small consumer shows. A browser sends storage events only
 * to other tabs, so a test that dispatches one plays the other tab. Assertions straight after
 * act() check what must happen at once, while findByText waits for the loaded user.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { StrictMode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import * as account from "../api/account";
import { AuthProvider, useAuth } from "./AuthProvider";
import { aSession, aUser } from "./aSession.testing";

vi.mock("../api/account");
vi.mock("../gateway/socket");

beforeEach(() => {
  vi.mocked(account.getMe).mockResolvedValue(aUser());
});

// Unmounting takes the provider's window listeners away, so that the next test's events reach only
// its own provider.
afterEach(cleanup);

function Name() {
  return <p>{useAuth((auth) => auth.user?.username ?? "никого")}</p>;
}

test("strict mode loads the user once; a lost session ends it", async () => {
  render(
    <StrictMode>
      <AuthProvider>
        <Name />
      </AuthProvider>
    </StrictMode>,
  );
  await screen.findByText("Ира");
  // Strict mode runs the effect, its cleanup and the effect again, so begin() is called twice for
  // this one request.
  expect(account.getMe).toHaveBeenCalledTimes(1);

  act(() => void window.dispatchEvent(new Event("auth:logout")));
  expect(screen.getByText("никого")).toBeDefined();
});

test("what another tab signs out of ends here, and its new sign-in is left alone", async () => {
  const [key, newValue] = ["signOutWished", "1"];
  localStorage.setItem(key, newValue);
  // The request stays unanswered, so its signal can still be aborted below.
  const logout = vi.mocked(account.logout).mockReturnValue(new Promise(() => {}));
  const view = render(
    <AuthProvider>
      <Name />
    </AuthProvider>,
  );
  expect(screen.getByText("никого")).toBeDefined();
  const [signal] = logout.mock.lastCall!;
  expect(signal?.aborted).toBe(false);
  localStorage.removeItem(key);
  act(() => void window.dispatchEvent(new StorageEvent("storage", { key, newValue: null })));
  expect(signal?.aborted, "it would clear the new session's cookies").toBe(true);
  view.unmount();

  render(
    <AuthProvider>
      <Name />
    </AuthProvider>,
  );
  await screen.findByText("Ира");
  act(() => void window.dispatchEvent(new StorageEvent("storage", { key, newValue })));
  expect(screen.getByText("никого")).toBeDefined();
});

test("a sign-in in another tab ends what belonged to the user of before, and shows the new one", async () => {
  render(
    <AuthProvider>
      <Name />
    </AuthProvider>,
  );
  await screen.findByText("Ира");
  const anotherTabSignsIn = (email: string) =>
    act(() => {
      // The mark is written and taken away again, which other tabs hear as two events; the null
      // must not pass for a sign-in.
      for (const newValue of [email, null]) {
        window.dispatchEvent(new StorageEvent("storage", { key: "signedInMark", newValue }));
      }
    });
  const { id, email } = aUser();
  vi.mocked(account.getMe).mockResolvedValue(aUser({ username: "Ирина" }));
  anotherTabSignsIn(` ${email.toUpperCase()}`);
  expect(screen.getByText("Ира"), "she has signed in again, and talks on").toBeDefined();
  await screen.findByText("Ирина");

  vi.mocked(account.getMe).mockResolvedValue(aUser({ id: id + 1, username: "Олег" }));
  anotherTabSignsIn("oleg@velmora.test");
  expect(screen.getByText("никого")).toBeDefined();
  await screen.findByText("Олег");
});

test("what is being written outlives the session, but not the user's own sign-out", async () => {
  sessionStorage.setItem("draft:7:form", "слово");
  render(
    <AuthProvider>
      <Name />
    </AuthProvider>,
  );
  await screen.findByText("Ира");
  act(() => void window.dispatchEvent(new Event("auth:logout")));
  const anotherTabSignsOut = (newValue: string | null) =>
    act(() => {
      window.dispatchEvent(new StorageEvent("storage", { key: "signOutWished", newValue }));
    });
  const other = aSession();
  // logout() has to settle without the service's answer, or the await below would never end.
  other.account.logout.mockReturnValue(new Promise(() => {}));
  await other.value().logout({ farewell: "Войдите снова.", keepsDrafts: true });
  anotherTabSignsOut(localStorage.getItem("signOutWished"));
  // The draft's key carries the id 7, so a wish that names 8 must leave it, and the one that names
  // 7 removes it even though the session has already ended.
  anotherTabSignsOut("draftsOf:8");
  expect(sessionStorage.getItem("draft:7:form"), "somebody else has left").toBe("слово");
  anotherTabSignsOut("draftsOf:7");
  expect(sessionStorage.getItem("draft:7:form")).toBeNull();
});

test("outside the provider there is no session", () => {
  function Whole() {
    return <p>{useAuth() === null ? "нет" : "есть"}</p>;
  }
  render(<Whole />);
  expect(screen.getByText("нет")).toBeDefined();
});
