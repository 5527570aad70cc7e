import { act, render, screen } from "@testing-library/react";
import { StrictMode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import * as account from "../api/account";
import { connectSocket, disconnectSocket, socket } from "../gateway/socket";
import { AuthProvider, useAuth } from "./AuthProvider";
import { aUser } from "./aSession.testing";

vi.mock("../api/account");
vi.mock("../gateway/socket");

beforeEach(() => {
  vi.mocked(account.getMe).mockResolvedValue(aUser());
});

test("strict mode loads the user once and stays connected; a lost session ends it", async () => {
  const draws = vi.fn<() => void>();
  function Name() {
    draws();
    return <p>{useAuth((auth) => auth.user?.username ?? "никого")}</p>;
  }
  render(
    <StrictMode>
      <AuthProvider>
        <Name />
      </AuthProvider>
    </StrictMode>,
  );
  await screen.findByText("Ира");
  expect(account.getMe).toHaveBeenCalledTimes(1);
  expect(vi.mocked(connectSocket).mock.invocationCallOrder.at(-1)).toBeGreaterThan(
    vi.mocked(disconnectSocket).mock.invocationCallOrder.at(-1) ?? 0,
  );
  expect(socket.connected).toBe(false);

  act(() => void window.dispatchEvent(new Event("auth:logout")));
  expect(screen.getByText("никого")).toBeDefined();
});

test("outside the provider there is no session", () => {
  function Whole() {
    return <p>{useAuth() === null ? "нет" : "есть"}</p>;
  }
  render(<Whole />);
  expect(screen.getByText("нет")).toBeDefined();
});
