/*
 * Fills purses and spends from them in the store and in a guild's settings, checking what is left.
 * The first test follows a single purse through a top-up and two purchases, so each sum builds on
 * the one before. The tests made from the table hold purchases back on their way, load the page
 * anew, buy again and then let both requests through to see that the price was taken once.
 */
import type { Page, Route } from "@playwright/test";
import { aGuild } from "../service/aService.testing";
import type { AuthUser, Guild } from "../src/core/records";
import { expect, handSession, test } from "./service";

test("the purse is filled at the provider's, and buys Premium and then PRO", async ({
  page,
  service,
}) => {
  const ira = await service.person("Ира");
  await page.setViewportSize({ width: 390, height: 844 });
  await handSession(page.context(), ira, service.origin);
  await page.goto("/store");
  await page.getByRole("button", { name: "Подключить Premium" }).click();
  await expect(page.getByText("Недостаточно средств. Нужно 299 ₽.")).toBeVisible();

  const dialog = page.getByRole("dialog", { name: "Пополнение кошелька" });
  const pay = dialog.getByRole("button", { name: "Перейти к оплате" });
  await page.getByRole("button", { name: "Пополнить" }).first().click();
  await dialog.getByLabel("Сумма (₽)").fill("12.5");
  await pay.click();
  await expect(dialog.getByText("Сумма должна быть целым числом.")).toBeVisible();
  await dialog.getByRole("button", { name: "1000 ₽" }).click();
  await pay.click();
  await page.waitForURL("**/pay/*");

  // Whoever thinks better of it finds a dialog that works.
  await page.goBack();
  await page.getByRole("button", { name: "Пополнить" }).first().click();
  // The rule about whole numbers concerns the value and not the spelling: 900,0 counts as 900. The
  // 1000 of the payment left before must not be added, as the balance checked below is 900.
  await dialog.getByLabel("Сумма (₽)").fill("900,0");
  await pay.click();
  await page.waitForURL("**/pay/*");
  await page.getByRole("button", { name: "Оплатить" }).click();
  await expect(page.getByText(/^Платеж успешно выполнен · Заказ/)).toBeVisible();
  await expect(page.getByText("900 ₽").first()).toBeVisible();
  await page.getByRole("button", { name: "Закрыть" }).click();
  await expect(page).toHaveURL(/\/store$/);
  // A top-up that is settled must leave no note of itself in the browser.
  expect(await page.evaluate(() => localStorage.getItem("wallet.pendingTopup"))).toBeNull();

  await page.getByRole("button", { name: "Подключить Premium" }).click();
  await expect(
    page.getByText("Статус Premium продлён на 1 месяц. Начислено 50 Coins."),
  ).toBeVisible();
  // The second press of a double one, when the first has been paid for already.
  await page.getByRole("button", { name: "Продлить Premium" }).hover();
  // With a click count of 2 the browser reports this as the second click of a double one, which
  // the button has to ignore. The purse then stays at 900 - 299 = 601; another month would bring
  // it down to 302.
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await expect(page.getByText("601 ₽").first()).toBeVisible();
  await page.getByRole("button", { name: "Апгрейд до PRO" }).first().click();
  await expect(page.getByText("Статус PRO продлён на 1 месяц. Начислено 100 Coins.")).toBeVisible();
  // PRO took 300 of the 601.
  await expect(page.getByText("301 ₽").first()).toBeVisible();
  await expect(page.getByRole("button", { name: "Premium недоступен" })).toBeDisabled();
});

// Each row names the purse that pays, the price, the page and the presses that buy. The purse is a
// field of the person, used both to fill it and to read it back.
for (const { what, purse, price, path, press } of [
  {
    what: "Premium",
    purse: "walletBalance",
    price: 299,
    path: () => "/store",
    press: (page: Page) => page.getByRole("button", { name: "Подключить Premium" }).click(),
  },
  {
    what: "a server's PRO",
    purse: "coinsBalance",
    price: 5000,
    path: ({ id }: Guild) => `/guilds/${id}?settings=1`,
    press: async (page: Page) => {
      await page.getByRole("button", { name: "Сделать сервер PRO" }).click();
      await page.getByRole("button", { name: "Подтвердить" }).click();
    },
  },
] as const) {
  test(`${what} is paid once by who loads the page anew and presses again`, async ({
    page,
    service,
  }) => {
    // Enough to pay either price twice, so a double charge would go through and show in the
    // balance instead of being refused for lack of money.
    const ira = await service.person("Ира", { [purse]: 20_000 });
    await handSession(page.context(), ira, service.origin);
    const address = path(await aGuild(ira));
    await page.goto(address);
    const onTheirWay: Route[] = [];
    // The routes are kept without being answered, so the purchases hang and the page learns
    // nothing about their outcome.
    await page.route(/\/(subscribe|pro)\?/, (route) => void onTheirWay.push(route));
    // Playwright dismisses native dialogs when nobody listens for them, which would answer no to
    // whatever is asked.
    page.on("dialog", (question) => void question.accept());
    await press(page);
    await expect.poll(() => onTheirWay.length).toBe(1);
    await page.goto(address);
    await press(page);
    await expect.poll(() => onTheirWay.length).toBe(2);
    // Both requests reach the service now, one after the other, although the page that made the
    // first is gone. The service has to recognise them as one purchase: the guild's PRO must leave
    // 15000 of 20000, not 10000.
    for (const purchase of onTheirWay) await purchase.fetch();
    expect((await ira.get<AuthUser>("/auth/me"))[purse]).toBe(20_000 - price);
  });
}
