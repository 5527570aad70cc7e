/*
 * Tests of a long message list in a real browser: where it stands after wheel, keys, pins and new
 * messages, and what becomes of focus and selection when rows scroll away. aDialog fills a private
 * dialog and opens it at its end, while aReader supplies a guild channel. Messages that arrive
 * during a test are written straight into the service, and the page learns of them over its
 * gateway.
 */
import type { Page } from "@playwright/test";
import type { TestService } from "../service/aService.testing";
import { sendDm } from "../service/dialogs/dms";
import { dialogs, dms } from "../service/dialogs/rows";
import { fillDialog } from "../service/world/crowds";
import type { Dialog } from "../src/core/records";
import { press, turnWheel, WITH_MOTION } from "./hand";
import { aReader } from "./reader";
import { expect, handSession, test } from "./service";

test.use(WITH_MOTION);

/**
 * The element that scrolls is the child of the scroller, so positions are read from it.
 */
const LIST = ".message-list-scroller > *";
/**
 * Any message containing the text matches: "6. " would find number 36 too. Callers therefore pass
 * a text that fits one message only.
 */
const said = (page: Page, text: string) => page.locator(".message", { hasText: text });

/** In pixels. */
const toEnd = (page: Page) =>
  page
    .locator(LIST)
    .evaluate((list) => Math.round(list.scrollHeight - list.clientHeight - list.scrollTop));

/**
 * Goes with the default count of 60 in aDialog: the eighteenth from the end is 60 - 17 = 43.
 * Changing one means changing the other.
 */
const PINNED = "43. ";

/** A dialog of so many messages, whose reader stands at its end; the result writes one more to him. */
async function aDialog(page: Page, running: TestService, count = 60) {
  const { service, origin } = running;
  const [reader, writer] = await running.people("Читатель", "Писатель");
  const { id } = await reader.post<Dialog>(`/dm/dialog/${writer.id}`);
  await fillDialog(service, id, count);
  const pinned = dms(service)
    .filter(({ dialogId }) => dialogId === id)
    .at(-18)!;
  // Set in the stored row before the page loads, so the pin is there from the start and needs no
  // event.
  pinned.pinnedAt = pinned.createdAt;
  await handSession(page.context(), reader, origin);
  await page.goto(`/dm/${id}`);
  // The writer has no connection here, so a size of one means that the reader's page is up.
  await expect.poll(() => service.gateway.connectedUserIds().size).toBe(1);
  // The list must have settled at its end first, since the tests measure their movements from
  // there.
  await expect(said(page, `${count}. `)).toBeInViewport();
  return (content: string) => sendDm(service, dialogs(service).get(id)!, writer.id, { content });
}

test("small steps of a wheel lead away from the end, and whoever is there stays there", async ({
  page,
  service,
}) => {
  const write = await aDialog(page, service);
  // Where rows begin to be drawn depends on the height.
  for (const height of [860, 800, 740, 620]) {
    await page.setViewportSize({ width: 1440, height });
    await expect.poll(() => toEnd(page), "a lower window hides nothing").toBe(0);
    await page.locator(LIST).hover();
    // The message comes between two steps of 60 pixels. If it pulled the list back to the end,
    // only the second step would remain. If the reader stays, both steps and the new row's height
    // add up to more than 120.
    await turnWheel(page, { y: -60 });
    write(`Новость ${height}.`);
    await turnWheel(page, { y: -60 });
    await expect(said(page, `Новость ${height}.`)).toBeAttached();
    expect(await toEnd(page)).toBeGreaterThan(120);
    // Enough to cover the 120 pixels and the new row, so the reader is at the end again and the
    // next message must come into view.
    await turnWheel(page, { y: 300 });
    write(`Ещё одна ${height}.`);
    await expect(said(page, `Ещё одна ${height}.`)).toBeInViewport({ ratio: 0.99 });
  }
});

test("Home leads to the very top, also whoever is writing, and past messages that were never drawn", async ({
  page,
  service,
}) => {
  await aDialog(page, service, 36);
  await page.locator(".composer textarea").pressSequentially("Но");
  await press(page, said(page, "36. "));
  await page.keyboard.press("Home");
  // Anchored at the start, because "1. " alone is also a part of "11. " and "21. ".
  await expect(page.getByText(/^1\. /)).toBeInViewport({ ratio: 0.99 });
  expect(await page.locator(LIST).evaluate(({ scrollTop }) => scrollTop)).toBe(0);
});

test("a press on a pinned message just above the view leads there, whatever comes meanwhile", async ({
  page,
  service,
}) => {
  const write = await aDialog(page, service);
  const pinned = said(page, PINNED);
  // If the pinned message were already in view, the press would prove nothing.
  await expect(pinned).not.toBeInViewport();
  await press(page, page.locator(".pinned-message"));
  // Written without waiting for the list to arrive, so the news falls into the movement towards
  // the pinned message.
  write("Новость.");
  await expect(pinned).toBeInViewport({ ratio: 0.99 });
  await expect(page.getByRole("button", { name: "К последним сообщениям" })).toBeVisible();
  // Asked a second time after the button has appeared, to catch a list that arrives and is then
  // drawn to the end.
  await expect(pinned).toBeInViewport({ ratio: 0.99 });
});

test("what is under edit keeps the keyboard, and a long selection its beginning", async ({
  page,
  service,
}) => {
  const { open, channel, write } = await aReader(page, service);
  write(channel, 50);
  await open();
  const list = page.locator(LIST);
  const last = page.getByText("Строка 50 из 50");
  const { x, y, width } = (await last.boundingBox())!;
  // One pixel inside the right edge, so the selection starts behind the last letters and takes in
  // the whole line.
  await page.mouse.move(x + width - 1, y + 5);
  await page.mouse.down();
  await page.mouse.move(x + 5, y - 200, { steps: 5 });
  // The wheel turns with the mouse button held, which carries the selection's beginning far out of
  // view. The small move after it extends the selection to what lies under the pointer now.
  await turnWheel(page, { y: -800 });
  await page.mouse.move(x + 5, y - 210);
  await page.mouse.up();
  const selected = () => page.evaluate(() => String(document.getSelection()).match(/Строка \d+/g)!);
  const lines = await selected();
  expect(lines.length).toBeGreaterThan(25);
  expect(lines.at(-1)).toBe("Строка 50");
  // The selected lines must run without a gap up to 50. With 30 of them the first is 51 - 30 + 0 =
  // 21 and the last 51 - 30 + 29 = 50.
  expect(lines).toEqual(lines.map((_, place) => `Строка ${51 - lines.length + place}`));
  await page.keyboard.press("Shift+ArrowUp");
  await page.keyboard.press("Shift+ArrowUp");
  expect((await selected()).length).toBeGreaterThan(lines.length);

  await page.locator(".composer textarea").fill("Черновик");
  await page.keyboard.press("Enter");
  await said(page, "Черновик").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Редактировать" }).click();
  await list.hover();
  // Takes the open editor out of view. It has to stay in the page with its focus, or the typing
  // below would be lost.
  await turnWheel(page, { y: -1200 });
  await expect(page.locator(".message-editor")).not.toBeInViewport();
  await page.keyboard.type(", второй");
  await expect(page.locator(".message-editor textarea")).toHaveValue("Черновик, второй");
});

test("the arrows lead from message to message, also from a name in one", async ({
  page,
  service,
}) => {
  const { open, channel, write } = await aReader(page, service);
  write(channel, 3);
  await open();
  await page.locator(".composer textarea").focus();
  const name = page.locator(".message").getByRole("button", { name: "Писатель" });
  // How many stops lie between the field and the name isn't fixed, so it goes back one at a time.
  // The locator must fit a single button, as evaluate fails on several.
  while (!(await name.evaluate((element) => element === document.activeElement))) {
    await page.keyboard.press("Shift+Tab");
  }
  // Focus is on a button inside the first message, yet the arrow counts from that message and
  // leads to the second.
  await page.keyboard.press("ArrowDown");
  await expect(said(page, "Строка 2 из 3")).toBeFocused();
  await page.keyboard.press("ArrowDown");
  await expect(said(page, "Строка 3 из 3")).toBeFocused();
});
