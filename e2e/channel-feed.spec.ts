/*
 * Drives one reader's message list through lost connections, long scrolling, failing history
 * requests and a change of channel with an unsent file. aReader gives each test its page and
 * channels, and write fills a channel with numbered lines, so that a text such as "Строка 70 из
 * 70" names one exact message. Two tests break the line with cutOff, write meanwhile, and call its
 * result to let the page back.
 */
import type { Page } from "@playwright/test";
import type { Id } from "../src/core/records";
import { aReader } from "./reader";
import { expect, test } from "./service";

test.use({
  // Chromium then supplies a made-up microphone and grants it without asking, which the voice
  // recording below needs. Other launch options are kept, but args is replaced as a whole.
  launchOptions: async ({ launchOptions }, provide) => {
    const args = ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"];
    await provide({ ...launchOptions, args });
  },
});

/** Ends every connection of the page, and refuses each new one until the result is called. */
async function cutOff(page: Page): Promise<() => Promise<void>> {
  const context = page.context();
  let refused = 0;
  page.on("websocket", (connection) => connection.on("socketerror", () => (refused += 1)));
  await context.setOffline(true);
  return async () => {
    // Two refusals show that the page has already tried again in vain, so it comes back from
    // repeated failure and not from a short gap.
    await expect.poll(() => refused, { timeout: 15_000 }).toBeGreaterThan(1);
    await context.setOffline(false);
  };
}

/** Scrolls up from the list's end until so many messages have come by, and gives their ids from the top. */
async function readUpwards(page: Page, count: number): Promise<Id[]> {
  const seen: Id[] = [];
  const list = page.locator(".message-list-scroller > div");
  // The wheel turns whatever lies under the mouse, so the pointer must be over the list first.
  await list.hover();
  await expect
    .poll(
      async () => {
        // The ids come in the order of the page, from the top; slice(8) cuts off "message-".
        const drawn = await list.evaluate((element) =>
          [...element.querySelectorAll("[id^=message-]")].map(({ id }) => Number(id.slice(8))),
        );
        // New ids go in front: with 51 to 70 seen and 45 to 60 drawn, 45 to 50 are put before 51.
        // A message that turns up late in the middle lands at the front too, and the caller's
        // comparison of the order then fails.
        seen.unshift(...drawn.filter((id) => !seen.includes(id)));
        await page.mouse.wheel(0, -400);
        return seen.length;
      },
      { intervals: [20], timeout: 20_000 },
    )
    .toBe(count);
  return seen;
}

test("what others write while the connection is closed and refused is all there afterwards", async ({
  page,
  service,
}) => {
  // Triples the time limit, as the retries and the long scroll take a while.
  test.slow();
  const { open, channel, write, idsIn } = await aReader(page, service);
  write(channel, 70);
  await open();
  await expect(page.getByText("Строка 70 из 70")).toBeInViewport();

  const reconnect = await cutOff(page);
  write(channel, 200);
  await reconnect();
  await expect(page.getByText("Строка 200 из 200")).toBeInViewport({ timeout: 15_000 });
  // Three more after the return show that live delivery works again, and the reading that follows
  // would reveal a gap or a wrong order at either seam.
  write(channel, 3);
  await expect(page.getByText("Строка 3 из 3")).toBeInViewport();
  const ids = idsIn(channel);
  expect(await readUpwards(page, ids.length)).toEqual(ids);
});

test("a reader far up keeps his place when he has missed more than a page", async ({
  page,
  service,
}) => {
  test.slow();
  const { open, channel, write } = await aReader(page, service);
  write(channel, 40);
  await open();
  await expect(page.getByText("Строка 40 из 40")).toBeInViewport();
  const list = page.locator(".message-list-scroller > div");
  await list.press("Home");
  // The browser glides there.
  await expect.poll(() => list.evaluate(({ scrollTop }) => scrollTop)).toBe(0);
  const first = page.getByText("Строка 1 из 40");
  const { y } = (await first.boundingBox())!;

  const reconnect = await cutOff(page);
  write(channel, 120);
  await reconnect();
  const jump = page.getByRole("button", { name: "К последним сообщениям" });
  await expect(jump).toHaveText("120");
  // With 0 digits the two heights may differ by less than half a pixel, so the 120 new messages
  // must not move what he reads.
  expect((await first.boundingBox())!.y).toBeCloseTo(y, 0);
  await jump.click();
  await expect(page.getByText("Строка 120 из 120")).toBeInViewport();
});

test("a reader at the very top gets older messages as soon as the service gives them", async ({
  page,
  service,
}) => {
  const { open, channel, write } = await aReader(page, service);
  write(channel, 120);
  const triedAt: number[] = [];
  // Only requests for older messages carry beforeId, so the first page loads untouched. The first
  // two tries are cut and the third goes through, without the reader scrolling again.
  await page.route("**/messages/history/*beforeId=*", async (route) => {
    triedAt.push(Date.now());
    await (triedAt.length < 3 ? route.abort() : route.continue());
  });
  await open();
  await expect(page.getByText("Строка 120 из 120")).toBeInViewport();
  await page.locator(".message-list-scroller > div").press("Home");
  await expect(page.getByText("Строка 70 из 120")).toBeAttached();
  // The two pauses between three tries must add up to more than three seconds.
  expect(triedAt[2]! - triedAt[0]!, "a failing service is not pressed").toBeGreaterThan(3000);
});

test("a file waits in its channel, and a recorded voice can be heard", async ({
  page,
  service,
}) => {
  const { open, channel, otherChannel, idsIn } = await aReader(page, service);
  await open();
  // Waiting has to begin before the click, and is awaited only after it, or the event would be
  // missed or never come.
  const chooser = page.waitForEvent("filechooser");
  await page.getByTitle("Прикрепить файл").click();
  await (await chooser).setFiles({ name: "чай.txt", mimeType: "text/plain", buffer: Buffer.of(1) });
  const file = page.locator(".composer").getByText("чай.txt");
  await expect(file).toBeVisible();
  await page.getByRole("link", { name: "второй" }).click();
  await expect(file).toHaveCount(0);

  await page.getByTitle("Голосовое сообщение").click();
  await expect(page.locator(".composer-recording")).toContainText("0:01");
  await page.getByTitle("Остановить запись").click();
  // The length may be anything up to nine seconds, since the recording's exact end varies.
  await expect(page.locator(".message .audio-time")).toHaveText(/0:00 \/ 0:0\d/);
  expect(idsIn(otherChannel)).toHaveLength(1);

  await page.getByRole("link", { name: "общий" }).click();
  await expect(file).toBeVisible();
  // The file is back in its field but was never sent, and the voice went to the other channel
  // alone.
  expect(idsIn(channel)).toHaveLength(0);
});
