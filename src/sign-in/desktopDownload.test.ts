/*
 * Pins how the installer's path is read from the manifest and where the reader is sent when that
 * fails. `fetch` is a mock whose queued answers are used up one per call.
 */
import { expect, test, vi } from "vitest";
import { DEFAULT_APP_ORIGIN } from "../core/api/baseAddresses";
import { findDesktopDownload, parseLatestPath } from "./desktopDownload";

// In the third row the value stands on the next line, which `\s*` reaches across the break. In the
// last the key is indented, so `^path` doesn't match.
test.each([
  ['version: 1.2.3\npath: "Setup-1.2.3.exe"\nsha512: x', "Setup-1.2.3.exe"],
  ["path:   Setup 1.exe'  \r\n", "Setup 1.exe"],
  ["path:\n  Setup.exe\nsize: 1", "Setup.exe"],
  ["files:\n  - url: a\n    path: nested.exe\n", null],
])("the installer of %j", (manifest, path) => {
  expect(parseLatestPath(manifest)).toBe(path);
});

test("without a usable manifest the reader gets to the download page", async () => {
  const answer = vi.fn<typeof fetch>();
  vi.stubGlobal("fetch", answer);
  answer.mockResolvedValueOnce(new Response("path: Setup.exe"));
  expect(await findDesktopDownload()).toBe(`${DEFAULT_APP_ORIGIN}/downloads/desktop/Setup.exe`);

  // Three failures in turn: a bad status despite a usable body, an empty value, and a rejected
  // request.
  answer.mockResolvedValueOnce(new Response("path: Setup.exe", { status: 404 }));
  answer.mockResolvedValueOnce(new Response("path:"));
  answer.mockRejectedValueOnce(new TypeError("offline"));
  for (let attempt = 0; attempt < 3; attempt += 1) {
    expect(await findDesktopDownload()).toBe(`${DEFAULT_APP_ORIGIN}/download/`);
  }
});
