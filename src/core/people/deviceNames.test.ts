/*
 * Runs each user agent through both namings: the user's own, which leaves out what it can't tell,
 * and the staff's, which fills the gaps with "Unknown OS" and "Browser".
 */
import { expect, test } from "vitest";
import { describeUserAgent, formatUserAgent } from "./deviceNames";

const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) Version/17.0 Safari/604.1";
const MAC = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Chrome/124.0 Safari/537.36";
/**
 * The rows add Edge's, Opera's and the desktop client's tokens to this one, which already contains
 * "Chrome", so they fail if Chrome is looked for too early.
 */
const WINDOWS = "Mozilla/5.0 (Windows NT 10.0; Win64) Chrome/124.0 Safari/537.36";
const ANDROID = "Mozilla/5.0 (Linux; Android 14) Gecko/124.0 Firefox/124.0";

test.each([
  [IPHONE, "Safari · iOS", "iOS · Safari"],
  [MAC, "Chrome · macOS", "macOS · Chrome"],
  [`${WINDOWS} Edg/124.0`, "Edge · Windows", "Windows · Edge"],
  [`${WINDOWS} OPR/109.0`, "Opera · Windows", "Windows · Opera"],
  [ANDROID, "Firefox · Android", "Android · Firefox"],
  [`${WINDOWS} VelmoraDesktop/2.1.0`, "Velmora Desktop 2.1.0 · Windows", "Windows · Chrome"],
  ["VelmoraDesktop", "Velmora Desktop", "Unknown OS · Browser"],
  ["X11; Linux", "Linux", "Linux · Browser"],
  ["curl/8.5", "curl/8.5", "Unknown OS · Browser"],
  ["", "Неизвестное устройство", "Неизвестно"],
])("%s", (userAgent, forItsUser, forStaff) => {
  // Without a system or a client, the user sees the raw text, as with "curl/8.5".
  expect(describeUserAgent(userAgent)).toBe(forItsUser);
  expect(formatUserAgent(userAgent)).toBe(forStaff);
});
