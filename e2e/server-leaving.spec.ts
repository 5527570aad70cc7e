/*
 * Follows a guild's ownership through two browsers: its owner names a successor and leaves, and
 * the successor then deletes it. The leaving page's reply is held back by delayReply until the
 * successor has opened the settings, so news over the gateway overtakes it. Only when the test
 * calls the returned function may the page finish leaving.
 */
import type { Page } from "@playwright/test";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { expect, handSession, test } from "./service";

async function openGuild(page: Page, { origin }: TestService, name: string): Promise<void> {
  const person = await signIn(origin, `${name}@velmora.test`, DEMO_PASSWORD);
  await handSession(page.context(), person, origin);
  await page.goto("/guilds/1");
}

/** The news of it reaches the page before the reply. */
async function delayReply(page: Page, address: string): Promise<() => void> {
  // The promise runs its function at once, so give is already the real resolver when it is
  // returned.
  let give = (): void => {};
  const wanted = new Promise<void>((resolve) => (give = resolve));
  await page.route(address, async (route) => {
    if (route.request().method() === "GET") return route.continue();
    // The request is carried out by the service right away; only its reply waits. Delaying the
    // request itself would delay the news too.
    const response = await route.fetch();
    await wanted;
    return route.fulfill({ response });
  });
  return give;
}

test("an owner hands his server over and leaves it, and the new one ends it", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  await Promise.all([openGuild(page, service, "anna"), openGuild(other, service, "boris")]);
  const give = await delayReply(page, "**/api/guilds/1/leave*");
  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Покинуть сервер" }).click();
  const question = page.getByRole("dialog", { name: "Покинуть сервер" });
  await question.getByRole("button", { name: /Новый владелец/ }).click();
  await page.getByRole("option", { name: "Борис Климов" }).click();
  await question.getByRole("button", { name: "Покинуть" }).click();

  // The new owner has heard of it by now, and so has the page that is being left.
  await other.getByRole("button", { name: "Server menu" }).click();
  await other.getByRole("menuitem", { name: "Настройки" }).click();
  // Although the news has come, the question stays open and busy until its own reply arrives.
  await expect(question.getByRole("button", { name: "Выходим..." })).toBeVisible();
  give();
  await page.waitForURL("**/guilds");

  await other.getByRole("button", { name: "Удалить сервер" }).click();
  const end = other.getByRole("dialog", { name: "Удалить сервер" });
  const confirm = end.getByRole("button", { name: "Удалить", exact: true });
  // The name must match in its letters' case, while the spaces around it in the second try do no
  // harm.
  await end.getByPlaceholder("Полуночники").fill("полуночники");
  await expect(confirm).toBeDisabled();
  await end.getByPlaceholder("Полуночники").fill(" Полуночники ");
  await confirm.click();
  await other.waitForURL("**/guilds");
});
