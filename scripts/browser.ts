import { spawnSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { chromium } from "@playwright/test";

/** The headless shell comes first: it starts twice as fast as the full browser. */
const NAMES = ["chromium-headless-shell", "chromium", "chromium-browser", "google-chrome"];

/** The browser of the tests: the setting CHROMIUM, one on the PATH, or Playwright's own. */
export function findBrowser(): string | null {
  const found = process.env.CHROMIUM || findProgram(NAMES);
  if (found) return found;
  const own = chromium.executablePath();
  return own && existsSync(own) ? own : null;
}

/** The first of the names that is on the PATH. */
export function findProgram(names: readonly string[]): string | null {
  for (const name of names) {
    for (const folder of (process.env.PATH ?? "").split(delimiter)) {
      const path = join(folder, name);
      if (isExecutable(path)) return path;
    }
  }
  return null;
}

/** Installs a browser where that is possible; null when it isn't. */
export function ensureBrowser(): string | null {
  const found = findBrowser();
  if (found) return found;
  console.log("No Chromium found, installing one.");
  if (process.getuid?.() === 0 && spawnSync("apt-get", ["--version"]).status === 0) {
    run("apt-get", ["update", "-qq"]);
    run("apt-get", ["install", "-y", "-qq", "chromium-headless-shell"]);
  }
  if (!findBrowser()) run("npx", ["playwright", "install", "chromium-headless-shell"]);
  return findBrowser();
}

export const HOW_TO_INSTALL =
  "The browser tests need Chromium. Install it (Debian: `apt-get install chromium-headless-shell`, " +
  "elsewhere: `npx playwright install chromium`) or name an installed one in the setting CHROMIUM.";

function run(command: string, args: string[]): void {
  spawnSync(command, args, { stdio: ["ignore", "ignore", "inherit"], timeout: 180_000 });
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
