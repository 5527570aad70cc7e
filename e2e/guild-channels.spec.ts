/*
 * Checks a guild's channel tree as seen by two people at once: Анна changes channels and moves
 * people, while Борис has the same guild open and must see the outcome without a reload.
 * `openGuild` brings a person to the loaded tree, and the `channel` and `dialog` locators find
 * things by name on whichever page they are given. The middle test has one person and a faked
 * refusal from the service.
 */
import type { Page } from "@playwright/test";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { takeNotice } from "./hand";
import { expect, handSession, test } from "./service";
import { control } from "./voice/guildPage";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

const channel = (page: Page, name: string) => page.getByRole("link", { name, exact: true });
const dialog = (page: Page, name: string) => page.getByRole("dialog", { name });

async function openGuild(page: Page, { origin }: TestService, name: string): Promise<void> {
  const person = await signIn(origin, `${name}@velmora.test`, DEMO_PASSWORD);
  await handSession(page.context(), person, origin);
  await page.goto("/guilds/1");
  await expect(channel(page, "общий")).toBeVisible();
}

test("a channel is made, closed to others and deleted while somebody reads it", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  await Promise.all([openGuild(page, service, "anna"), openGuild(other, service, "boris")]);
  await expect(other.getByTitle("Создать канал")).toHaveCount(0);

  await page.getByRole("button", { name: "Создать канал: Игры" }).click();
  const creation = dialog(page, "Создать канал");
  // Capitals and spaces at the ends don't make it a new name: it is refused as already present in
  // the category.
  await creation.getByLabel("Название").fill(" КООПЕРАТИВ ");
  await creation.getByRole("button", { name: "Создать" }).click();
  await expect(creation.getByRole("alert")).toHaveText("Такой канал в этой категории уже есть.");
  await creation.getByLabel("Название").fill("шахматы");
  await creation.getByRole("button", { name: "Создать" }).click();
  await expect(creation).toHaveCount(0);
  // Making a channel also opens it for its maker.
  await expect(channel(page, "шахматы")).toHaveAttribute("aria-current", "page");

  await channel(other, "шахматы").click();
  await expect(channel(other, "шахматы")).toHaveAttribute("aria-current", "page");
  await page.getByRole("button", { name: "Настройки канала: шахматы" }).click();
  const settings = dialog(page, "Настройки канала");
  const privacy = settings.getByRole("switch", { name: "Приватный канал" });
  // A locator is looked up anew at each use, so after he is moved to another channel it means the
  // composer there.
  const field = other.getByPlaceholder("Написать сообщение...");
  // He is stopped in mid-sentence: the channel closes to him after "Только для", and " своих" is
  // typed when he is already in "общий".
  await field.pressSequentially("Только для");
  await privacy.click();
  await expect(privacy).toBeChecked();
  await expect(channel(other, "шахматы")).toHaveCount(0);
  await expect(channel(other, "общий")).toHaveAttribute("aria-current", "page");
  // These keys go to whatever has the focus, which is how a person typing on would notice nothing.
  await other.keyboard.type(" своих");
  await expect(field, "the rest of the words is not for other readers").toHaveValue("");
  await takeNotice(page);
  await privacy.click();
  await channel(other, "шахматы").click();
  // The first half has waited as a draft of its channel, without the words typed after he was
  // moved.
  await expect(field).toHaveValue("Только для");

  await settings.getByRole("button", { name: "Удалить канал" }).click();
  const question = dialog(page, "Удалить канал");
  await expect(question).toContainText("Удалить канал «шахматы»?");
  await question.getByRole("button", { name: "Удалить канал" }).click();
  await expect(page.getByRole("dialog")).toHaveCount(0);
  // The button that opened the settings bore the deleted channel's name and is gone with it, so
  // the focus has to land on the channel list.
  await expect(page.getByRole("navigation", { name: "Каналы" })).toBeFocused();
  for (const screen of [page, other]) {
    await expect(channel(screen, "шахматы")).toHaveCount(0);
    await expect(channel(screen, "общий")).toHaveAttribute("aria-current", "page");
  }
});

test("a refused change is told above the page, which stays", async ({ page, service }) => {
  await openGuild(page, service, "anna");
  // The answer is given in the browser and the request never reaches the service. The route must
  // stand before the key press that sends it; the last star lets a query string through.
  await page.route("**/api/channels/*/reorder*", (route) =>
    route.fulfill({ status: 409, json: { message: "Сейчас нельзя." } }),
  );
  await channel(page, "Голосовой").press("Alt+ArrowUp");
  const line = page.getByRole("alert").filter({ hasText: "Сейчас нельзя." });
  await expect(line).toBeVisible();
  await expect(channel(page, "общий")).toBeVisible();
  await line.getByRole("button", { name: "Закрыть" }).click();
  await expect(line).toHaveCount(0);
});

test("people in voice are seen in the tree, moved by a drag and silenced for oneself", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  await Promise.all([openGuild(page, service, "anna"), openGuild(other, service, "boris")]);
  await channel(other, "Голосовой").click();
  // Who is still on his way in can't be sent on.
  await expect(control(other, "Выключить микрофон")).toBeEnabled();
  // The locator names the person and no channel, so it still finds him after the move; `raid`
  // below tells where he is.
  const boris = page.locator(".voice-occupant", { hasText: "Борис Климов" });
  await expect(boris).toBeVisible();

  await boris.dragTo(channel(page, "Рейд"));
  const raid = page.locator(".channel-entry", { has: channel(page, "Рейд") });
  await expect(raid.locator(".voice-occupant")).toContainText("Борис Климов");
  // His own page follows him into the new channel, though the drag was done on hers.
  await expect(channel(other, "Рейд")).toHaveAttribute("aria-current", "page");

  await boris.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Заглушить" }).click();
  await expect(boris.getByLabel("Звук отключен")).toBeVisible();
  // Enter opens the same menu as the right click, so the keyboard way is tried as well.
  await boris.press("Enter");
  await page.getByRole("menuitem", { name: "Снять заглушение" }).click();
  await expect(boris.getByLabel("Звук отключен")).toHaveCount(0);

  await boris.press("Enter");
  await page.getByRole("menuitem", { name: "Упомянуть" }).click();
  // The mention ends in a space, ready for the next word.
  await expect(page.getByPlaceholder("Написать сообщение...")).toHaveValue("@Борис Климов ");
});
