import { defineConfig } from "@playwright/test";
import { findBrowser } from "./scripts/browser";

/** Each of these draws several people with cameras: side by side they would starve each other. */
const TALKS = /(voice|call)[\w-]*\.spec\.ts$/;

/**
 * For the installed Firefox, in which Playwright has neither fingers nor a view of the sockets. Only for whoever names
 * it, and in the processes that it starts for him.
 */
const FIREFOX = {
  name: "firefox",
  testMatch:
    /(admin|desktop-shell|directory|friends|home|long-list|outbox|profiles|server-settings|server-shop|support)\.spec\.ts$/,
  grepInvert: /phone|finger/,
  use: {
    browserName: "firefox" as const,
    channel: "moz-firefox",
    launchOptions: { executablePath: "scripts/firefox.ts" },
  },
};
const isFirefoxNamed =
  process.argv.includes("--project=firefox") || process.env.TEST_WORKER_INDEX !== undefined;

export default defineConfig({
  testDir: "e2e",
  fullyParallel: true,
  // A test keeps about two cores busy: its browser, and the service beside it.
  workers: "50%",
  // These only end what hangs: a busy machine may take its time.
  timeout: 60_000,
  expect: { timeout: 15_000 },
  forbidOnly: Boolean(process.env.CI),
  projects: [
    { name: "pages", testIgnore: TALKS },
    {
      name: "talks",
      testMatch: TALKS,
      workers: 2,
      // Made-up cameras and microphones stall now and then where cores are scarce.
      retries: 2,
      // Browsers wait long before they give a connection up, and all that talk at once share one machine.
      timeout: 180_000,
      expect: { timeout: 40_000 },
    },
    ...(isFirefoxNamed ? [FIREFOX] : []),
  ],
  use: {
    locale: "ru-RU",
    timezoneId: "Europe/Moscow",
    viewport: { width: 1440, height: 900 },
    launchOptions: { executablePath: findBrowser() ?? undefined },
    // Boxes are measured where they stay, and no test waits for a movement.
    contextOptions: { reducedMotion: "reduce" },
    // Recording takes a quarter of the time; `npm run e2e -- --trace on` shows what a test did.
    trace: "off",
  },
});
