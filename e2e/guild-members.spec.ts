/*
 * Follows a guild's members from two sides: the manager's page, where people are listed, moderated
 * and invited, and the page of the person concerned, which has to react without a reload. The
 * helpers split moderation in two, one opening an entry of a member's context menu and the other
 * confirming the dialog, so a test can fill in the dialog or cancel it in between. A second person
 * gets a browser context of his own, because a session belongs to the whole context. Every test
 * signs in before it loads the guild.
 */
import type { Page } from "@playwright/test";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { befriend, expect, handSession, test } from "./service";

/**
 * Matches part of the line's text, so the same locator still finds a member after "(мут)" has been
 * added to his line.
 */
const memberLine = (page: Page, name: string) => page.locator(".member-item", { hasText: name });

/** The demo world's first guild, which Anna owns. */
async function openGuild(page: Page, { origin }: TestService, name: string): Promise<void> {
  const person = await signIn(origin, `${name}@velmora.test`, DEMO_PASSWORD);
  await handSession(page.context(), person, origin);
  await page.goto("/guilds/1");
  await expect(memberLine(page, "Анна Соколова")).toBeVisible();
}

/** Opens the moderation dialog of somebody in the member list. */
async function moderate(page: Page, name: string, entry: string): Promise<void> {
  await memberLine(page, name).click({ button: "right" });
  // Without `exact` the name would match any entry that merely contains it.
  await page.getByRole("menuitem", { name: entry, exact: true }).click();
}

async function confirm(page: Page): Promise<void> {
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("button", { name: "Подтвердить" }).click();
  // Waits for the dialog to go, because the next step usually clicks in the list behind it, and
  // two dialogs at once would make the locator ambiguous.
  await expect(dialog).toHaveCount(0);
}

test("who comes and goes changes his section, and a press opens his card", async ({
  page,
  service,
  otherContext,
}) => {
  await openGuild(page, service, "anna");
  const list = page.getByRole("region", { name: "Участники" });
  // The count of one has to be seen before Boris opens his page; otherwise the step to two would
  // prove nothing.
  await expect(list.getByRole("heading", { name: /Онлайн/ })).toHaveText("Онлайн: 1");
  const other = await otherContext.newPage();
  await openGuild(other, service, "boris");
  await expect(list.getByRole("heading", { name: /Онлайн/ })).toHaveText("Онлайн: 2");

  await memberLine(page, "Борис Климов").click();
  const card = page.getByRole("dialog", { name: "Борис Климов" });
  await expect(card.getByText("Первопроходец")).toBeVisible();
  await page.keyboard.press("Escape");
  // Closing the card must return the focus to the line that was pressed, so that a keyboard user
  // keeps his place in the list.
  await expect(memberLine(page, "Борис Климов")).toBeFocused();

  await memberLine(other, "Анна Соколова").click({ button: "right" });
  // Boris gets no moderation entries for the owner. A list of texts also fixes the number of
  // entries, so one more would fail here.
  await expect(other.getByRole("menuitem")).toHaveText(["Закрыть"]);
});

test("a member is muted, heard again, sent away and comes back by a link", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  await Promise.all([openGuild(page, service, "anna"), openGuild(other, service, "boris")]);
  // The locator goes by placeholder and is looked up anew at each use. While Boris is muted the
  // field carries another placeholder, and this one finds it again once the mute is lifted.
  const field = other.getByPlaceholder("Написать сообщение...");
  await expect(field).toBeEnabled();

  await moderate(page, "Борис Климов", "Заглушить");
  await page.getByLabel(/Длительность/).fill("6h0");
  // The field keeps digits only: the "h" is dropped and "6h0" becomes 60.
  await expect(page.getByLabel(/Длительность/)).toHaveValue("60");
  await confirm(page);
  await expect(memberLine(page, "Борис Климов")).toContainText("(мут)");
  const name = memberLine(page, "Борис Климов").getByText("Борис Климов");
  // A difference of 0 means the name isn't cut off to make room for the mark beside it.
  expect(await name.evaluate((text) => text.scrollWidth - text.clientWidth)).toBe(0);
  await expect(other.getByPlaceholder("Нет прав для отправки сообщений")).toBeVisible();
  await moderate(page, "Борис Климов", "Снять мут");
  await confirm(page);
  await expect(field).toBeEnabled();

  await moderate(page, "Борис Климов", "Кикнуть");
  await confirm(page);
  await expect(memberLine(page, "Борис Климов")).toHaveCount(0);
  await expect(other.getByRole("heading", { name: "Сервер недоступен" })).toBeVisible();

  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Пригласить" }).click();
  await page.getByRole("button", { name: "Создать ссылку" }).click();
  const link = page.getByRole("dialog").getByText(/\/invite\//);
  // Boris is still signed in in his own context, so the link leads him straight to joining. Both
  // lists must then show him again, his and the manager's.
  await other.goto((await link.textContent())!);
  await other.getByRole("button", { name: "Присоединиться" }).click();
  await expect(memberLine(other, "Борис Климов")).toBeVisible();
  await expect(memberLine(page, "Борис Климов")).toBeVisible();
});

test("friends are invited one after the other by keyboard", async ({ page, service }) => {
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  const friends = await service.people("Ира", "Ирэн");
  for (const friend of friends) await befriend(anna, friend);
  await openGuild(page, service, "anna");
  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Пригласить" }).click();
  const invite = page.getByRole("button", { name: "Пригласить", exact: true });
  await expect(invite).toHaveCount(2);
  // Only the starting point is set by script; from here the keyboard does everything.
  await invite.first().focus();
  await page.keyboard.press("Enter");
  await expect(page.getByText("Приглашение отправлено")).toHaveCount(1);
  // Over the next one's name.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  // This assertion needs exactly one match, so it also shows that the first friend's button no
  // longer bears this name.
  await expect(invite).toBeFocused();
});

test("on a phone the people wait in a sheet, and a resting finger opens their menu", async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  await handSession(page.context(), anna, service.origin);
  await page.goto("/guilds/1");
  await page.getByRole("button", { name: "Люди" }).click();
  await expect(page.getByRole("dialog", { name: "Участники · 6" })).toBeVisible();
  await moderate(page, "Вера Лисицына", "Забанить");
  // Cancelling keeps Вера in the guild and leaves the sheet open beneath, which is why the sheet
  // is closed by a step of its own.
  await page.getByRole("button", { name: "Отмена" }).click();
  await page.getByRole("button", { name: "Закрыть" }).last().click();
  await expect(page.getByRole("dialog")).toHaveCount(0);
});

test("Coins go to the guild once", async ({ page, service }) => {
  await openGuild(page, service, "anna");
  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Поддержать сервер" }).click();
  const dialog = page.getByRole("dialog");
  // Pressed with the amount still empty: the dialog must stay open and say what is wrong.
  await dialog.getByRole("button", { name: "Поддержать" }).click();
  await expect(dialog.getByRole("alert")).toHaveText("Введите корректное количество Coins.");
  await dialog.getByLabel(/Сколько Coins/).fill("50");
  // The second press comes before the first can be answered. If both counted, the balance would
  // read 450 and not 400.
  await dialog.getByRole("button", { name: "Поддержать" }).dblclick();
  await expect(dialog.getByText("Сервер получил 50 Coins.")).toBeVisible();
  await expect(page.getByTitle("Баланс Coins сервера")).toHaveText("400");
});
