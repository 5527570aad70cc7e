/*
 * Checks the banner against a desktop shell that the test plays itself: it collects the subscribed
 * callbacks and reports statuses through them. What counts is which statuses draw something, which
 * buttons they offer and that no subscription outlives the component.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { StrictMode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { DesktopShell, DesktopUpdateStatus } from "../../core/desktopShell";
import { UpdateBanner } from "./UpdateBanner";

afterEach(() => {
  cleanup();
  delete window.velmoraDesktop;
});

/**
 * StrictMode mounts effects twice in development, so a subscription that isn't undone by its
 * cleanup would be left in the set at the end.
 */
function show() {
  const { container } = render(
    <StrictMode>
      <UpdateBanner />
    </StrictMode>,
  );
  return container;
}

test("the desktop shell's updates: a failure can be closed, a ready one waits for the restart", async () => {
  const reports = new Set<(status: DesktopUpdateStatus | null) => void>();
  const shell = {
    isDesktop: true,
    onUpdateStatus: (callback: (status: DesktopUpdateStatus | null) => void) => {
      reports.add(callback);
      return () => void reports.delete(callback);
    },
    checkForUpdates: vi.fn<NonNullable<DesktopShell["checkForUpdates"]>>(async () => undefined),
    installUpdate: vi.fn<NonNullable<DesktopShell["installUpdate"]>>(async () => {
      // The restart fails, and the ready banner has to stay so that it can be tried again.
      throw new Error("busy");
    }),
  };
  window.velmoraDesktop = shell;
  const report = (status: DesktopUpdateStatus) =>
    act(() => reports.forEach((callback) => callback(status)));

  const container = show();
  // A running download on the desktop draws nothing.
  report({ status: "downloading", version: "2.0" });
  expect(container.childElementCount).toBe(0);

  report({ status: "error", version: "2.0" });
  await userEvent.click(screen.getByRole("button", { name: "Повторить" }));
  expect(shell.checkForUpdates).toHaveBeenCalled();
  await userEvent.click(screen.getByRole("button", { name: "Закрыть" }));
  // The same failure of the same version was closed just before, so it must not come back.
  report({ status: "error", version: "2.0" });
  expect(container.childElementCount).toBe(0);

  // Here the version stands inside info, not beside the status as above.
  report({ status: "ready", info: { version: "2.1" } });
  expect(screen.getByText("v2.1")).toBeDefined();
  const buttons = screen.getAllByRole("button");
  expect(buttons.map((button) => button.textContent)).toEqual(["Перезапустить"]);
  await userEvent.click(buttons[0]!);
  expect(shell.installUpdate).toHaveBeenCalled();
  expect(screen.getByText("v2.1")).toBeDefined();

  cleanup();
  expect(reports.size).toBe(0);
});

test("a browser shows nothing and asks nobody", () => {
  const getUpdateStatus = vi.fn<NonNullable<DesktopShell["getUpdateStatus"]>>();
  // A shell object without isDesktop is treated as a browser, even though it could be asked.
  window.velmoraDesktop = { getUpdateStatus };
  expect(show().childElementCount).toBe(0);
  expect(getUpdateStatus).not.toHaveBeenCalled();
});
