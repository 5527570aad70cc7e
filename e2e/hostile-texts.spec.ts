/*
 * Puts very long texts before the page and bounds the work its main thread spends on each.
 * Messages go straight into the service, which runs in the same process as the test, and the page
 * then has to show, open or change them. A counter taken from the browser's own protocol is asked
 * after each text and starts anew with every question, so one slow text cannot hide behind quick
 * ones. Reader and writer are found in the service's world by name.
 */
import type { Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import { postMessage } from "../service/guilds/messages";
import { aReader } from "./reader";
import { expect, test } from "./service";

/** Each of them held a page for seconds, and some for minutes. */
const TEXTS: readonly (readonly [name: string, text: string])[] = [
  ["a long line", "да ну ".repeat(50_000)],
  ["contextual forms", "(a)".repeat(100_000)],
  ["accents", `a${"\u0301".repeat(100_000)}`],
  ["line feeds", `a${"\n".repeat(900_000)}b`],
  ["links", "http://a.ru ".repeat(80_000)],
  ["one link", `http://a.ru/${"x".repeat(900_000)}`],
];

/**
 * Seconds for all that the page does, the test's own questions included. Slow machines take several times
 * as long as others.
 */
const MOST_WORK = 3;

test("a text without end holds up neither the channel nor who reads it whole", async ({
  page,
  service: running,
}) => {
  const { service } = running;
  const { channel, open } = await aReader(page, running);
  await open();
  await expect(page.locator(".composer textarea")).toBeVisible();
  const writer = users(service.world).find(({ username }) => username === "Писатель")!;
  // Taken once the channel is drawn, so that loading the page does not count against the first
  // text.
  const workSince = await workOf(page);
  for (const [name, text] of TEXTS) {
    const { id } = postMessage(service, channel, writer.id, { content: text });
    const message = page.locator(`#message-${id}`);
    await message.getByRole("button", { name: "Показать полностью" }).click();
    const whole = page.getByRole("dialog", { name: "Весь текст" });
    await expect(whole.locator("p").first()).toBeVisible();
    // Jumps to the end of the text, so that the last lines have to be drawn too and not just the
    // first.
    await whole.locator("> div").press("End");
    await page.keyboard.press("Escape");
    // Waiting for the window to go keeps the next round from finding this one, since both bear the
    // same name.
    await expect(whole).toHaveCount(0);
    expect(await workSince(), name).toBeLessThan(MOST_WORK);
  }
});

test("a text without end is changed at its beginning, and the rest stays", async ({
  page,
  service: running,
}) => {
  const { service } = running;
  const { channel, open } = await aReader(page, running);
  await open();
  const field = page.getByLabel("Новое сообщение");
  await expect(page.locator(".composer textarea")).toBeVisible();
  const reader = users(service.world).find(({ username }) => username === "Читатель")!;
  const workSince = await workOf(page);
  for (const [name, text] of TEXTS) {
    // Posted in the reader's own name, because the page is his and he is the one who changes it.
    const message = postMessage(service, channel, reader.id, { content: text });
    await page
      .locator(`#message-${message.id}`)
      .click({ button: "right", position: { x: 99, y: 9 } });
    await page.getByRole("menuitem", { name: "Редактировать" }).click();
    await expect(field).toBeFocused();
    await field.press("ControlOrMeta+Home");
    await page.keyboard.type("Ой, ");
    await page.keyboard.press("Enter");
    // Reads the record that was posted, which the service changes in place. Trimming matters for
    // texts that end in a space, such as the long line and the links. Comparing to a plain true
    // keeps texts of up to 900,000 characters out of a failure's report.
    await expect.poll(() => message.content === `Ой, ${text}`.trim()).toBe(true);
    expect(await workSince(), name).toBeLessThan(MOST_WORK);
  }
});

/** Tells how long the page's thread has worked since the last question, however busy the machine is. */
async function workOf(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  // Thread ticks count the time the thread really ran, so waiting for a busy processor adds
  // nothing. It has to be chosen before the first metrics are read.
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  let before = 0;
  const workSince = async (): Promise<number> => {
    const { metrics } = await session.send("Performance.getMetrics");
    const worked = metrics.find(({ name }) => name === "TaskDuration")!.value;
    // The counter only grows, so the work since the last question is a difference: readings of 1.2
    // and then 3.0 seconds give 1.8.
    const since = worked - before;
    before = worked;
    return since;
  };
  // The first answer holds all the work done so far. It is thrown away, and only its reading is
  // kept as the start.
  await workSince();
  return workSince;
}
