/*
 * Drives the settings of guild 1 in a browser and checks what purchases, stickers and achievements
 * change there. Each test gets a service of its own from the fixture, so balances and packs don't
 * carry over from one test to the next. openTab brings a person in, opens the wanted tab and
 * returns the service client, which the last test uses to ask the service directly instead of
 * trusting the page.
 */
import type { Page } from "@playwright/test";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { expect, handSession, test } from "./service";

/** The demo world's first guild, which Anna owns. */
async function openTab(page: Page, { origin }: TestService, name: string, tab: string) {
  const person = await signIn(origin, `${name}@velmora.test`, DEMO_PASSWORD);
  // The cookies must be in the context before the page is opened, or it would load without a
  // session.
  await handSession(page.context(), person, origin);
  await page.goto("/guilds/1?settings=1");
  await page.getByRole("button", { name: tab, exact: true }).click();
  return person;
}

test("an owner buys for his server, and everybody sees the frame", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  // Each person has a browser context of his own, so the two sets of cookies don't overwrite each
  // other and both can go in at once.
  await Promise.all([
    openTab(page, service, "anna", "Магазин"),
    openTab(other, service, "boris", "Магазин"),
  ]);
  await expect(other.getByText("Покупать улучшения может только владелец сервера.")).toBeVisible();
  await expect(other.getByRole("button", { name: "Купить: Неоновый пульс" })).toBeDisabled();

  await page.getByRole("button", { name: "Голос 2" }).click();
  // The double click must buy once: 100 Coins are taken and 250 remain, where a second charge
  // would leave 150.
  await page.getByRole("button", { name: "Купить: Голос +10" }).dblclick();
  await expect(page.getByText("Покупка выполнена. Списано 100 Coins.")).toBeVisible();
  await expect(page.getByText("Баланс сервера").locator("..")).toContainText("250 Coins");
  // Only +10 was bought, yet the smaller +5 must count as bought too and can't be paid for
  // afterwards.
  await expect(page.getByRole("button", { name: "Куплено: Голос +5" })).toBeDisabled();
  // A member's screen follows by itself.
  await expect(other.getByText("Голосовой лимит").locator("..")).toContainText("20");

  await page.getByRole("button", { name: "Купить: Неоновый пульс" }).click();
  await page.getByRole("button", { name: "Включить: Неоновый пульс" }).click();
  await expect(page.getByText("Рамка активирована.")).toBeVisible();
  // Boris only closes his settings and never reloads, so the frame has to reach his page by
  // itself.
  await other.getByRole("button", { name: "Закрыть" }).click();
  await expect(other.locator(".guild-header .is-neonPulse")).toBeVisible();
});

test("a sticker goes into a new pack, and out of it", async ({ page, service }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openTab(page, service, "anna", "Стикеры");
  // The spaces around the name are deliberate: the pack must be created, and selected, under the
  // trimmed name.
  await page.getByLabel("Название пака").fill(" Реакции ");
  await page.keyboard.press("Enter");
  await expect(page.getByLabel("Стикер-пак", { exact: true })).toHaveValue("Реакции");

  await page.getByRole("button", { name: "Emoji для стикера" }).click();
  await page.getByRole("button", { name: "😀" }).click();
  // Waiting starts before the click, since a chooser that opened earlier would be missed.
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Выбрать файл" }).click();
  await (await chooser).setFiles("public/logo.png");
  await expect(page.getByRole("img", { name: "Предпросмотр" })).toBeVisible();
  await page.getByRole("button", { name: "Загрузить стикер" }).click();

  // A locator is looked up anew at each use, so the same one finds the sticker now and proves its
  // absence at the end.
  const sticker = page.getByRole("listitem").filter({ has: page.getByRole("img", { name: "😀" }) });
  await expect(sticker).toContainText("Реакции");
  await sticker.getByRole("button", { name: "Удалить: 😀" }).click();
  // A click elsewhere must withdraw the question without deleting, which is why the deletion is
  // asked for again below.
  await page.getByText("Стикеры сервера").click();
  await expect(page.getByText("Удалить стикер?")).toHaveCount(0);
  await sticker.getByRole("button", { name: "Удалить: 😀" }).click();
  // Without exact, the name would also match "Удалить: 😀" in the same item.
  await sticker.getByRole("button", { name: "Удалить", exact: true }).click();
  await expect(sticker).toHaveCount(0);
});

test("a member is honoured, and his honour taken back", async ({ page, service }) => {
  const anna = await openTab(page, service, "anna", "Достижения");
  await page.getByLabel("Название достижения").fill("Хранитель костра");
  await page.keyboard.press("Enter");
  const card = page.getByRole("listitem").filter({ hasText: "Хранитель костра" });
  await card.getByRole("button", { name: /Выберите участника/ }).click();
  await expect(page.getByRole("option").first()).toBeVisible();
  // Part of the name in lower case has to be enough to find Борис.
  await page.getByRole("combobox", { name: "Поиск по никнейму..." }).fill("бор");
  await page.keyboard.press("Enter");
  const awards = async () =>
    (await anna.get<{ achievement: { title: string } }[]>("/guilds/1/achievements/user/2")).map(
      ({ achievement }) => achievement.title,
    );
  await card.getByRole("button", { name: "Выдать" }).click();
  // The click returns before the service has necessarily stored the award, so the list is fetched
  // repeatedly until it fits.
  await expect.poll(awards).toContain("Хранитель костра");
  await card.getByRole("button", { name: "Снять" }).click();
  await expect.poll(awards).not.toContain("Хранитель костра");
});
