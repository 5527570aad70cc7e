/*
 * Plays people at the home page of a running service, with each test starting from accounts made
 * for it alone. A test first builds the world through the service's requests and gateway, then
 * hands a session to the browser context and only after that opens the page, which so comes up
 * signed in. What happens next is read from roles, visible texts and boxes on the screen. Several
 * tests measure a box once and later press or compare at those numbers, so the order of measuring
 * and acting matters.
 */
import type { Page } from "@playwright/test";
import { aGuild } from "../service/aService.testing";
import type { Channel, Dialog } from "../src/core/records";
import { takeNotice, tap, turnWheel } from "./hand";
import { befriend, expect, handSession, test } from "./service";

/**
 * A section matches when the heading lies anywhere inside it, so one that wraps another matches
 * too. Outer elements come first in the document, and the last match is therefore the innermost.
 * The exact title keeps out headings that merely contain it.
 */
const part = (page: Page, title: string) =>
  page
    .locator("section")
    .filter({ has: page.getByRole("heading", { name: title, exact: true }) })
    .last();

// The page is opened once and not loaded again, so whatever appears later has to reach it while it
// stands open.
test("the home page shows each change by itself", async ({ context, page, service }) => {
  const [ira, boris, vera] = await service.people("Ира", "Борис", "Вера");
  await befriend(boris, ira);
  await handSession(context, ira, service.origin);
  await page.goto("/homepage");
  await expect(page.getByText("Ты онлайн • 0 друзей в сети")).toBeVisible();
  await expect(part(page, "Недавние контакты").getByText("Борис")).toBeVisible();
  await expect(part(page, "Сервера").getByText(/не являетесь участником/)).toBeVisible();
  await expect(part(page, "Активность сейчас").getByText(/тихо/)).toBeVisible();

  // The count of 0 was awaited before this, so the 1 below can only come from this connection.
  const gateway = await boris.connect();
  await expect(page.getByText("Ты онлайн • 1 друзей в сети")).toBeVisible();

  const guild = await aGuild(boris, ira);
  await expect(part(page, "Сервера").getByText("Сад")).toBeVisible();
  const voice = (await boris.get<Channel[]>(`/channels/${guild.id}`)).find(
    ({ type }) => type === "voice",
  );
  // Joining needs the id of a voice channel. Should the guild have none, the test ends here with
  // an error.
  await gateway.ask("voice.join", { channelId: voice!.id, preferredNodeIds: [] });
  await expect(page.getByText("Борис обсуждает что-то важное")).toBeVisible();

  const dialog = await vera.post<Dialog>(`/dm/dialog/${ira.id}`);
  const verasGateway = await vera.connect();
  // The message travels over the gateway but names its dialog by id, so the dialog has to be made
  // first.
  verasGateway.emit("dm.send", { dialogId: dialog.id, content: "Привет!", attachmentIds: [] });
  await expect(part(page, "Недавние контакты").getByText("Вера")).toBeVisible();
  await page.getByRole("button", { name: "Открыть чат: Вера" }).click();
  await page.waitForURL(`**/dm/${dialog.id}`);
});

test("a mood is kept when the page is left at once, and others see it", async ({
  context,
  page,
  service,
  otherContext,
}) => {
  const [ira, boris] = await service.people("Ира", "Борис");
  await befriend(boris, ira);
  await handSession(context, ira, service.origin);
  await handSession(otherContext, boris, service.origin);
  await page.goto("/homepage");
  await page.getByRole("button", { name: "Настроен побеждать" }).click();
  await page.getByPlaceholder("Напишите свой статус...").fill("Пеку пироги");
  // There is no wait between typing and this full page load. A pause would give a delayed save
  // time to finish, and the test would no longer show that leaving at once loses nothing.
  await page.goto("/store");

  // The other context has a session of its own, so both people are signed in side by side and
  // Борис sees what the service kept, not what Ира's page remembers.
  const his = await otherContext.newPage();
  await his.goto("/homepage");
  await his.getByRole("button", { name: "Ира", exact: true }).click();
  await expect(his.getByRole("dialog", { name: "Ира" }).getByText("Пеку пироги")).toBeVisible();

  await page.getByRole("button", { name: "Ира", exact: true }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Пеку пироги" }).click();
  await page.getByRole("button", { name: "Хочу пострелять" }).click();
  await page.keyboard.press("Escape");
  // This time the way home is a link within the page, pressed after the mood was changed in the
  // dialog, so the button there has to show the new mood and not the one typed earlier.
  await page.getByRole("link", { name: "Главная" }).click();
  await expect(page.getByRole("button", { name: "Хочу пострелять" })).toBeVisible();
});

test("a plain wheel reaches the last of many contacts, and only then moves the page", async ({
  context,
  page,
  service,
}) => {
  const ira = await service.person("Ира");
  for (let number = 1; number <= 14; number += 1) {
    await befriend(await service.person(`Друг ${number}`), ira);
  }
  await handSession(context, ira, service.origin);
  await page.setViewportSize({ width: 1000, height: 760 });
  await page.goto("/homepage");
  const friend = page.getByRole("button", { name: "Открыть чат: Друг 14" });
  await friend.scrollIntoViewIfNeeded();
  // The corner serves twice: the mouse rests on it, and its y is the mark by which a move of the
  // page is noticed later.
  const { x, y } = (await friend.boundingBox())!;
  await page.mouse.move(x, y);
  const last = part(page, "Недавние контакты").getByRole("link", { name: "Пригласить друга" });
  // All steps at once: a busy machine would tear them apart, and each be a turn of its own.
  await Promise.all(Array.from({ length: 150 }, () => page.mouse.wheel(0, 10)));
  await expect(last).toBeInViewport({ ratio: 1 });
  // A box is measured from the top of the window, so an equal y means that the page has not
  // scrolled down, although 150 steps of 10 px, 1500 px in all, were turned. Only y is compared; x
  // may have changed.
  expect((await friend.boundingBox())!.y).toBe(y);
  // A new turn.
  await page.waitForTimeout(300);
  // 100 px become ten steps of 10 px, one a frame. Now the contact has to rise, and the position
  // is polled because scrolling may lag behind the wheel.
  await turnWheel(page, { y: 100 });
  await expect.poll(async () => (await friend.boundingBox())!.y).toBeLessThan(y);
});

test("a press beside the open menu of moods only closes it", async ({ context, page, service }) => {
  await handSession(context, await service.person("Ира"), service.origin);
  await page.goto("/homepage");
  const mood = page.getByRole("button", { name: "Настроен побеждать" });
  await mood.click();
  // Measured while the menu is open, and pressed by coordinates: a click on the button itself
  // would first wait until nothing covers it, and here the press has to land whatever is on top.
  const { x, y, width } = (await page.getByRole("button", { name: "Найти друзей" }).boundingBox())!;
  await page.mouse.click(x + width / 2, y + 10);
  await expect(mood).toHaveAttribute("aria-expanded", "false");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await takeNotice(page);
  // The very same point as before. The first press was spent on closing the menu, this one reaches
  // the button.
  await page.mouse.click(x + width / 2, y + 10);
  const dialog = page.getByRole("dialog", { name: "Добавить друга" });
  await expect(dialog).toBeVisible();
  // No field is clicked first, so these keys arrive only if the dialog has put the focus into its
  // field by itself.
  await page.keyboard.type("Никто");
  await page.keyboard.press("Enter");
  await expect(dialog.getByRole("alert")).toHaveText("Пользователь не найден.");
});

test("on a phone the choice of servers shows whole, and a long mood stays in its card", async ({
  context,
  page,
  service,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  const [ira, boris] = await service.people("Ира", "Борис");
  await befriend(boris, ira);
  for (let count = 1; count <= 9; count += 1) await ira.post("/guilds", { name: `Сад ${count}` });
  // A hundred letters without a space give the line no ordinary place to break, which is the
  // hardest case for the width of the card.
  await boris.patch("/users/me", { mood: { id: "custom", emoji: "🌙", label: "ы".repeat(100) } });
  await handSession(context, ira, service.origin);
  await page.goto("/homepage");
  const choose = page.getByRole("button", { name: "Выбрать сервера" });
  await choose.click();
  const { y, height } = (await page.locator(".home-choice").boundingBox())!;
  const bar = (await page.getByRole("navigation").boundingBox())!;
  expect(y).toBeGreaterThan(0);
  // The lower edge of the choice has to end above the bar, and the check before keeps its upper
  // edge inside the window. Together they leave no part cut off at top or bottom.
  expect(y + height).toBeLessThan(bar.y);

  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Борис", exact: true }).click();
  const card = page.getByRole("dialog", { name: "Борис" });
  await expect(card.getByText("ыы")).toBeVisible();
  // The difference is what sticks out sideways: content 400 px wide in a card of 390 would give
  // 10. Zero means that the long mood was wrapped or cut within the card.
  expect(await card.evaluate((sheet) => sheet.scrollWidth - sheet.clientWidth)).toBe(0);
});

test("on a phone held sideways the answer to a friend request stands between its keyboard and the title", async ({
  browser,
  service,
}) => {
  const viewport = { width: 844, height: 390 };
  // Touch can only be chosen when a context is made, so this test makes its own and has to close
  // it at the end.
  const context = await browser.newContext({ baseURL: service.origin, viewport, hasTouch: true });
  await handSession(context, await service.person("Ира"), service.origin);
  const page = await context.newPage();
  await page.goto("/homepage");
  await page.getByRole("button", { name: "Найти друзей" }).click();
  const dialog = page.getByRole("dialog");
  await tap(page, dialog.getByRole("textbox"));
  await page.keyboard.type("Никто");
  // Stands in for the keyboard of the phone, which takes 200 of the 390 px in height. It comes
  // after typing and before the press, so the answer appears in the small window.
  await page.setViewportSize({ ...viewport, height: 190 });
  await tap(page, dialog.getByRole("button", { name: "Добавить" }));
  const answer = (await dialog.getByRole("alert").boundingBox())!;
  const buttons = (await dialog.locator(".modal-actions").boundingBox())!;
  // Both boxes are measured from the top of the window. The answer may touch the row of buttons
  // but not reach into it.
  expect(answer.y + answer.height).toBeLessThanOrEqual(buttons.y);
  expect(answer.y).toBeGreaterThan(48);
  await context.close();
});

test("who founds a server on a phone sees it", async ({ context, page, service }) => {
  await handSession(context, await service.person("Ира"), service.origin);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto("/homepage");
  await page.getByRole("button", { name: "Создать сервер" }).first().click();
  // Inside the dialog the name is matched by its beginning only, as more text may follow it in the
  // same button.
  await page
    .getByRole("dialog")
    .getByRole("button", { name: /^Создать сервер/ })
    .click();
  await page.getByLabel("Название сервера").fill("Сад");
  await page.getByRole("button", { name: "Создать", exact: true }).click();
  const card = page.locator(".home-own");
  await expect(card.getByText("Сад")).toBeInViewport({ ratio: 1 });
  // The cast drops the null that stands for an element without a box. If one is missing, taking it
  // apart or reading its y throws, and the test fails.
  const [{ y, height }, bar] = (await Promise.all(
    [card, page.locator(".mobile-nav")].map((one) => one.boundingBox()),
  )) as [DOMRect, DOMRect];
  expect(y + height, "above the bar").toBeLessThanOrEqual(bar.y);
});
