/*
 * Measures the list of dialogs for 5 and for 200 friends: how soon it appears, how it scrolls, and
 * what a stream of new messages costs the page. Each size gets a service and a browser context of
 * its own, so the friends of one run do not add to the next. The openings come first, then the
 * talk, and the scroll is measured after the talk has ended.
 */
import type { Browser, Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import { startTestService } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { dialogsOf } from "../service/dialogs/dialogs";
import { sendDm } from "../service/dialogs/dms";
import { participantIds } from "../service/dialogs/rows";
import { fillDialogList } from "../service/world/crowds";
import { frameFigures } from "./frameFigures";
import { scrollWork } from "./scrollWork";
import { watchPage } from "./watchPage";

const SIZES = [5, 200];
const ROUNDS = 5;
const MESSAGES_A_SECOND = 10;

/** The list of dialogs of somebody with a few friends and with many, as lines to print. */
export async function benchDialogList(browser: Browser): Promise<string[]> {
  const lines: string[] = [];
  for (const size of SIZES) {
    const running = await startTestService({ world: "demo" });
    const { email, password } = running.accounts.find((one) => one.email.startsWith("anna"))!;
    const { id } = users(running.service.world).find((user) => user.email === email)!;
    fillDialogList(running.service, id, size);
    const viewport = { width: 1440, height: 900 };
    const context = await browser.newContext({ baseURL: running.origin, viewport });
    await context.request.post("/api/auth/login", { data: { email, password } });
    const page = await context.newPage();
    const openings: Opening[] = [];
    for (let round = 0; round < ROUNDS; round += 1) openings.push(await openList(page));
    // Both printed figures come from the one fastest round, so the longest frame belongs to the
    // opening whose time stands beside it.
    const [best] = openings.toSorted((left, right) => left.time - right.time);
    const watch = await watchPage(page);
    // The talk must already run when the watch begins and must end before the service is closed,
    // because its timer writes straight into that service.
    const endTalk = letAllTalk(running, id);
    const { busy, frames } = await watch();
    endTalk();
    lines.push(
      `${size} friends: the list is there after ${best!.time.toFixed(0)} ms, its longest frame ` +
        `took ${best!.longestFrame.toFixed(0)} ms`,
      `a scroll through it: ${frameFigures(await scrollWork(page, ".dm-list"))}`,
      `${MESSAGES_A_SECOND} messages a second: the page's thread is busy ${busy} % of the time, ` +
        `${frames} frames a second`,
    );
    await context.close();
    await running.close();
  }
  return lines;
}

interface Opening {
  time: number;
  longestFrame: number;
}

/** From another page of the client until the first friend can be pressed. */
async function openList(page: Page): Promise<Opening> {
  await page.goto("/guilds");
  await page.waitForLoadState("networkidle");
  return page.evaluate(async () => {
    const start = performance.now();
    // pushState alone fires no popstate event, so it is sent by hand to tell the client that the
    // address has changed. The page is not loaded again, and the time is that of a move within the
    // client.
    window.history.pushState({}, "", "/dm?view=add");
    window.dispatchEvent(new PopStateEvent("popstate"));
    let last = start;
    let longestFrame = 0;
    while (document.querySelectorAll(".dm-row").length < 2) {
      await new Promise(requestAnimationFrame);
      // The gap since the last look, so work that blocks the thread shows up here. Looks at 0, 16,
      // 90 and 106 ms give a longest frame of 74.
      longestFrame = Math.max(longestFrame, performance.now() - last);
      last = performance.now();
    }
    return { time: last - start, longestFrame };
  });
}

/** Friend after friend writes, until the result is called. */
function letAllTalk({ service }: TestService, userId: number): () => void {
  const dialogs = dialogsOf(service, userId);
  let count = 0;
  const timer = setInterval(() => {
    // Steps of 7 spread the messages over the list: five dialogs are taken in the order 0, 2, 4,
    // 1, 3. Every dialog gets its turn as long as their number is not a multiple of 7.
    const dialog = dialogs[(count * 7) % dialogs.length]!;
    // The writer is somebody other than the user whose page is watched, so the messages come in as
    // other people's.
    const writer = participantIds(dialog).find((id) => id !== userId)!;
    count += 1;
    sendDm(service, dialog, writer, { content: `Ещё одно, ${count}-е.` });
  }, 1000 / MESSAGES_A_SECOND);
  return () => clearInterval(timer);
}
