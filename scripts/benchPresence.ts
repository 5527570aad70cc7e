/*
 * Measures how much of the page's thread goes into the changing statuses of 2000 people, on three
 * pages of the client. Each page is first watched in quiet and then with 200 changes a second, so
 * the second figure can be read against the first. One watch serves for all three, across the
 * loads between them.
 */
import type { Browser } from "@playwright/test";
import { startTestService } from "../service/aService.testing";
import { changeStatuses, fillGuild } from "../service/world/crowds";
import { watchPage } from "./watchPage";

const PEOPLE = 2000;
const CHANGES_A_SECOND = 200;

/** Open pages while many people come, go and change their status, as lines to print. */
export async function benchPresence(browser: Browser): Promise<string[]> {
  const running = await startTestService({ world: "demo" });
  const context = await browser.newContext({
    baseURL: running.origin,
    viewport: { width: 1440, height: 900 },
  });
  try {
    const { email, password } = running.accounts.find((one) => one.email.startsWith("boris"))!;
    await context.request.post("/api/auth/login", { data: { email, password } });
    const people = fillGuild(running.service, 1, PEOPLE);
    const page = await context.newPage();
    const watch = await watchPage(page);

    const lines = [`${CHANGES_A_SECOND} changes a second among ${PEOPLE} people:`];
    for (const path of ["/homepage", "/dm", "/guilds/1"]) {
      await page.goto(path);
      // The quiet figure is what the lively one is compared with, so the page's loading must be
      // over before it is taken.
      await page.waitForLoadState("networkidle");
      const quiet = await watch();
      const endChanges = changeStatuses(running.service, people, CHANGES_A_SECOND);
      const lively = await watch();
      // Ended before the next page is opened, or its quiet figure would have these changes in it.
      endChanges();
      lines.push(
        `${path}: the page's thread is busy ${lively.busy} % of the time (without them ${quiet.busy} %), ` +
          `${lively.frames} frames a second (${quiet.frames})`,
      );
    }
    return lines;
  } finally {
    await context.close();
    await running.close();
  }
}
