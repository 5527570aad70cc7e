/*
 * Measures a guild's page with 50 and with 5000 added members: when messages and people appear,
 * and how the list of members scrolls while statuses change. Each size has its own service, filled
 * before the page is opened. The openings are timed in quiet; the changes start after them and
 * last as long as the scroll.
 */
import type { Browser, BrowserContext, Page } from "@playwright/test";
import { startTestService } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { changeStatuses, fillGuild } from "../service/world/crowds";
import { frameFigures } from "./frameFigures";
import { scrollWork } from "./scrollWork";

const SIZES = [50, 5000];
const ROUNDS = 5;
const CHANGES_A_SECOND = 200;

interface Opening {
  messages: number;
  people: number;
}

/** A guild's page with few and with thousands of members, as lines to print. */
export async function benchMembers(browser: Browser): Promise<string[]> {
  const lines: string[] = [];
  for (const size of SIZES) {
    const running = await startTestService({ world: "demo" });
    const context = await signedIn(browser, running);
    const people = fillGuild(running.service, 1, size);
    const page = await context.newPage();
    const openings: Opening[] = [];
    for (let round = 0; round < ROUNDS; round += 1) openings.push(await openGuild(page));
    const endChanges = changeStatuses(running.service, people, CHANGES_A_SECOND);
    const work = await scrollWork(page, ".member-list");
    // The changes are made in this process and go on by themselves, so they are ended before the
    // service is closed.
    endChanges();
    lines.push(
      `${size} members: messages are there after ${best(openings, "messages")} ms, people after ` +
        `${best(openings, "people")} ms`,
      `${size} members, ${CHANGES_A_SECOND} changes of status a second, a scroll through the list: ` +
        frameFigures(work),
    );
    await context.close();
    await running.close();
  }
  return lines;
}

/**
 * A context's own requests share their cookies with its pages, so pages opened in it later are
 * signed in.
 */
async function signedIn(
  browser: Browser,
  { origin, accounts }: TestService,
): Promise<BrowserContext> {
  const viewport = { width: 1440, height: 900 };
  const context = await browser.newContext({ baseURL: origin, viewport });
  const { email, password } = accounts.find((one) => one.email.startsWith("boris"))!;
  await context.request.post("/api/auth/login", { data: { email, password } });
  return context;
}

/**
 * Each figure is the least of its own column, so the two may come from different rounds: {120,
 * 200} and {140, 180} give 120 for messages and 180 for people.
 */
function best(openings: readonly Opening[], what: keyof Opening): string {
  return Math.min(...openings.map((opening) => opening[what])).toFixed(0);
}

/** How long it takes from another page of the client until the channel and its members can be read. */
async function openGuild(page: Page): Promise<Opening> {
  await page.goto("/guilds");
  await page.waitForLoadState("networkidle");
  return page.evaluate(async () => {
    const start = performance.now();
    // Zero stands for "not seen yet". The ||= below therefore keeps the first time at which
    // something was seen, and the loop goes on until both are there, in whichever order they come.
    const opening = { messages: 0, people: 0 };
    window.history.pushState({}, "", "/guilds/1");
    window.dispatchEvent(new PopStateEvent("popstate"));
    while (!opening.messages || !opening.people) {
      await new Promise(requestAnimationFrame);
      const now = performance.now() - start;
      if (document.querySelector(".message")) opening.messages ||= now;
      if (document.querySelector(".member-item")) opening.people ||= now;
    }
    return opening;
  });
}
