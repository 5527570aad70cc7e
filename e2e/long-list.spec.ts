/*
 * Checks in a real browser that long lists draw few rows, keep the reader's place and lay their
 * rows out without overlap. The first test loads a small script into a plain page and drives the
 * list through functions left on the window; the second goes through a real message and its
 * dialog. Both judge by boxes on the screen, measured only after the rows or the animation have
 * settled.
 */
import type { Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import { postMessage } from "../service/guilds/messages";
import { aReader } from "./reader";
import { expect, test } from "./service";
import type * as list from "./list/peopleList";
import { pageScript } from "./voice/pageScript";

declare global {
  interface Window {
    list: typeof list;
    show: ReturnType<typeof list.openPeopleList>;
  }
}

const people = Array.from({ length: 1000 }, (_, index) => index);
const person = (page: Page, id: number) => page.getByText(`Person ${id}`, { exact: true });
const show = (page: Page, ids: readonly number[]) => page.evaluate((all) => window.show(all), ids);

test("a list of people opens at its top and keeps the reader's place while they are sorted anew", async ({
  page,
}) => {
  await page.goto("/terms/");
  // A browser has no process object, and the script may look at its env while loading, so this
  // comes before the script.
  await page.evaluate(() => Object.assign(window, { process: { env: {} } }));
  await page.addScriptTag({ content: await pageScript("e2e/list/peopleList.tsx", "list") });
  await page.evaluate((ids) => void (window.show = window.list.openPeopleList(ids)), people);
  await expect(person(page, 0)).toBeInViewport({ ratio: 1 });
  // Being absent from the document, not merely out of view, shows that far rows are not drawn.
  await expect(person(page, 999)).not.toBeAttached();

  // Who comes in front is seen at once, and who leaves takes nobody along.
  await show(page, [2000, ...people]);
  await expect(person(page, 2000)).toBeInViewport({ ratio: 1 });
  await show(page, [...people, 2000]);
  await expect(person(page, 0)).toBeInViewport({ ratio: 1 });

  const scroller = page.locator(".people");
  await scroller.press("End");
  await expect(person(page, 2000)).toBeInViewport({ ratio: 0.9 });
  await scroller.evaluate((element) => element.scrollTo(0, 8000));
  const names = scroller.getByText("Person");
  // Until the rows there are drawn, nobody is in view.
  const firstInView = () =>
    names.evaluateAll((rows) => {
      const view = document.querySelector(".people")!.getBoundingClientRect();
      const row = rows.find((one) => {
        const { top, bottom } = one.getBoundingClientRect();
        return bottom > view.top + 1 && top < view.bottom;
      });
      // With no row in view this gives NaN, which is not greater than 100, so the poll goes on.
      // Rows of 30, 40 and 50 px average 40, which puts 8000 px near row 200, or near 266 where
      // the estimate of 30 still counts.
      return Number(row?.textContent?.split(" ")[1]);
    });
  await expect.poll(firstInView).toBeGreaterThan(100);
  const inView = await firstInView();
  // The row below the first visible one is watched, since the first itself is about to be sent to
  // the end.
  const next = person(page, inView + 1);
  const before = (await next.boundingBox())!.y;
  const others = people.filter((id) => id !== inView);
  // Three people come in front and the topmost visible one leaves for the end, yet the watched row
  // may shift by no more than a pixel.
  await show(page, [3000, 3001, 3002, ...others, inView]);
  await expect(next).toBeInViewport();
  expect(Math.abs((await next.boundingBox())!.y - before)).toBeLessThanOrEqual(1);
  // The list now holds 1003 people: three new ones, 999 others and the one moved.
  expect(await names.count()).toBeLessThan(60);
});

test("the parts of a long text stand below each other while its window still grows", async ({
  page,
  service,
}) => {
  await page.emulateMedia({ reducedMotion: "no-preference" });
  const { open, channel } = await aReader(page, service);
  await open();
  const [writer] = users(service.service.world).filter(({ username }) => username === "Писатель");
  const text = Array.from({ length: 2000 }, (_, line) => `Строка ${line}`).join("\n");
  postMessage(service.service, channel, writer!.id, { content: text });
  await page.getByRole("button", { name: "Показать полностью" }).click();
  const parts = page.getByRole("dialog", { name: "Весь текст" }).locator("p");
  await expect(parts.first()).toBeVisible();
  const overlaps = await parts.first().evaluate(async (first) => {
    const list = first.parentElement!.parentElement!;
    // An opening animation can change the measured boxes, so they are read only when it has
    // finished.
    await Promise.all(
      first
        .closest("dialog")!
        .getAnimations()
        .map(({ finished }) => finished),
    );
    const rows = [...list.children].map((row) => row.getBoundingClientRect());
    // Cutting off the first row shifts the index, so each row meets the one before it. A bottom at
    // 120 and a next top at 100 give an overlap of 20, and a gap gives a negative number.
    return rows.slice(1).map((row, place) => Math.round(rows[place]!.bottom - row.top));
  });
  // With fewer than two rows there would be nothing to compare, and the largest of no numbers is
  // minus infinity, which would pass below.
  expect(overlaps.length).toBeGreaterThan(0);
  expect(Math.max(...overlaps)).toBeLessThanOrEqual(1);
});
