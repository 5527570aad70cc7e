/*
 * Measures how long a short and a long channel of a guild take to open, and how smoothly the long
 * one scrolls and takes typing. The messages are posted straight into a demo service in this same
 * process, then a signed-in page reads them over HTTP. What fillChannels writes and what
 * timeToOpen waits for must agree: a channel counts as open once its last row holds the text that
 * was posted last.
 */
import type { Browser, Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import { postMessage } from "../service/guilds/messages";
import { channels } from "../service/guilds/rows";
import { startService } from "../service/start";
import type { RunningService } from "../service/start";
import { frameFigures } from "./frameFigures";
import type * as Channel from "./measureChannel";
import { moduleInPage } from "./moduleInPage";

/** By the names of channels. */
const LENGTHS: Record<string, number> = { фото: 50, кооператив: 10_000 };
const ROUNDS = 5;

/** The client itself, with a guild's long channel and a short one, as lines to print. */
export async function benchChannel(browser: Browser): Promise<string[]> {
  const running = await startService({ world: "demo" });
  const context = await browser.newContext({
    baseURL: running.origin,
    viewport: { width: 1440, height: 900 },
  });
  try {
    const guildId = fillChannels(running);
    const { email, password } = running.accounts.find((account) =>
      account.email.startsWith("boris"),
    )!;
    await context.request.post("/api/auth/login", { data: { email, password } });
    const page = await context.newPage();
    // The keys keep the order of LENGTHS, so a round ends in the long channel, and measureChannel
    // below works on whatever is open then. With the order turned round it would scroll through 50
    // messages.
    const opening = Object.keys(LENGTHS).map((name) => ({ name, times: [] as number[] }));
    for (let round = 0; round < ROUNDS; round += 1) {
      // A new page, since the client keeps what it has read for a while.
      await page.goto(`/guilds/${guildId}`);
      await page.locator(".message").first().waitFor();
      for (const { name, times } of opening) times.push(await timeToOpen(page, name));
    }
    const channel = await moduleInPage<typeof Channel>(page, "measureChannel.ts");
    const { scrolling, typing } = await channel.evaluate((module) => module.measureChannel());
    const rows = await page.locator(".message").count();
    return [
      ...opening.map(
        ({ name, times }) =>
          `a channel of ${LENGTHS[name]} messages opens in ${Math.min(...times).toFixed(0)} ms`,
      ),
      `scrolling up through older pages: ${frameFigures(scrolling)}; ${rows} messages in the page`,
      `typing there: ${frameFigures(typing)}`,
    ];
  } finally {
    await context.close();
    await running.close();
  }
}

function fillChannels({ service }: RunningService): number {
  const people = users(service.world).all();
  let guildId = 0;
  for (const [name, count] of Object.entries(LENGTHS)) {
    const channel = channels(service.world).find((one) => one.name === name)!;
    guildId = channel.guildId;
    // Numbers begin at 1, so the last message bears the channel's length. The repeated sentence
    // makes rows of different heights: place 49 is written by people[1] and holds it 49 * 7 % 12 =
    // 7 times.
    for (let place = 0; place < count; place += 1) {
      postMessage(service, channel, people[place % 3]!.id, {
        content: `${name} ${place + 1}. ${"Тихо шуршат листья. ".repeat((place * 7) % 12)}`,
      });
    }
  }
  return guildId;
}

/** From the press to the newest message in view, in milliseconds. */
async function timeToOpen(page: Page, name: string): Promise<number> {
  return page.evaluate(
    async ([name, last]) => {
      const links = [...document.querySelectorAll<HTMLElement>(".channel-row")];
      const start = performance.now();
      links.find((link) => link.textContent?.includes(name!))!.click();
      // The rows of the channel left behind may still stand here, so the text has the name in it
      // and not just the number. Looking once a frame makes the result exact to about a frame.
      while (![...document.querySelectorAll(".message")].at(-1)?.textContent?.includes(last!)) {
        await new Promise(requestAnimationFrame);
      }
      return performance.now() - start;
    },
    [name, `${name} ${LENGTHS[name]}.`],
  );
}
