/*
 * Measures how long a dialog of 10,000 messages takes to open from another dialog, then how it
 * scrolls and takes typing. The service is filled first, and the page is opened after that, so the
 * messages arrive as history and not as live events. The last round leaves the long dialog open,
 * which is what measureChannel and the count of rows then work on.
 */
import type { Browser, Page } from "@playwright/test";
import { startTestService } from "../service/aService.testing";
import { fillDialog } from "../service/world/crowds";
import type { Dialog } from "../src/core/records";
import { frameFigures } from "./frameFigures";
import type * as Channel from "./measureChannel";
import { moduleInPage } from "./moduleInPage";

const MESSAGES = 10_000;
const ROUNDS = 5;

/** A dialog of many messages and pictures beside the list of dialogs, as lines to print. */
export async function benchDialog(browser: Browser): Promise<string[]> {
  const running = await startTestService({ world: "demo" });
  const viewport = { width: 1440, height: 900 };
  const context = await browser.newContext({ baseURL: running.origin, viewport });
  try {
    const { email, password } = running.accounts.find((one) => one.email.startsWith("anna"))!;
    await context.request.post("/api/auth/login", { data: { email, password } });
    const { items } = (await (await context.request.get("/api/dm")).json()) as { items: Dialog[] };
    // Two dialogs between two people are needed: the first is filled and measured, the second is
    // just the place from which it is opened.
    const [dialog, other] = items.filter(({ isGroup }) => !isGroup);
    await fillDialog(running.service, dialog!.id, MESSAGES);

    const page = await context.newPage();
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      // Loading the page anew drops what the client held in memory, so a later round does not find
      // the long dialog already read.
      await page.goto(`/dm/${other!.id}`);
      await page.locator(".message").first().waitFor();
      times.push(await timeToOpen(page, dialog!.id));
    }
    const measure = await moduleInPage<typeof Channel>(page, "measureChannel.ts");
    const { scrolling, typing } = await measure.evaluate((module) => module.measureChannel());
    const rows = await page.locator(".message").count();
    return [
      `a dialog of ${MESSAGES} messages opens in ${Math.min(...times).toFixed(0)} ms`,
      `scrolling up through older pages: ${frameFigures(scrolling)}; ${rows} messages in the page`,
      `typing there: ${frameFigures(typing)}`,
    ];
  } finally {
    await context.close();
    await running.close();
  }
}

/** From the press to the newest message in view, in milliseconds. */
async function timeToOpen(page: Page, dialogId: number): Promise<number> {
  return page.evaluate(
    async ([path, last]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(`a[href="${path}"]`)!.click();
      // The last row must hold "10000. ", so this relies on fillDialog numbering its messages in
      // that way. Rows of the other dialog do not end the wait unless they hold the same text.
      while (![...document.querySelectorAll(".message")].at(-1)?.textContent?.includes(last!)) {
        await new Promise(requestAnimationFrame);
      }
      return performance.now() - start;
    },
    [`/dm/${dialogId}`, `${MESSAGES}. `],
  );
}
