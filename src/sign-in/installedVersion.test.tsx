/*
 * Renders the hook in a small component and checks the badge for pairs of user agent and shell
 * answer.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { useInstalledVersionInfo } from "./installedVersion";

afterEach(() => {
  cleanup();
  // The shell hangs on `window`, which outlives a test, and would go on answering in the next one.
  delete window.velmoraDesktop;
});

function Badge() {
  return <p>{useInstalledVersionInfo().badge}</p>;
}

test.each([
  ["Mozilla/5.0 Safari", undefined, "WEB CLIENT"],
  ["Mozilla/5.0 VelmoraDesktop/2.1.0-beta Safari", undefined, "DESKTOP v2.1.0-beta"],
  ["Mozilla/5.0 VelmoraDesktop/2.1.0-beta Safari", "  ", "DESKTOP v2.1.0-beta"],
  ["Mozilla/5.0 VelmoraDesktop/2.1.0-beta Safari", "2.1.1 ", "DESKTOP v2.1.1"],
])("%s with a shell that answers %j", async (userAgent, answer, badge) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  if (answer !== undefined) {
    window.velmoraDesktop = { getAppVersion: async () => answer };
  }
  render(<Badge />);
  // The lookup waits, as the shell answers after the first render: the last row starts as
  // v2.1.0-beta and becomes v2.1.1.
  expect(await screen.findByText(badge)).toBeDefined();
});
