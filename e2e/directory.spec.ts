/*
 * Goes the ways by which somebody comes into a server: by founding one, by a friend's invitation,
 * from the list of the top ones and by a link. It also visits addresses that lead nowhere. Servers
 * made in a test come from the service's clients or from the page's own form, while "Полуночники"
 * is there beforehand as server 1.
 */
import type { Guild } from "../src/core/records";
import { takeNotice } from "./hand";
import { befriend, expect, handSession, test } from "./service";

// Ira begins without a server and gathers them one by one on the same page, so the empty list has
// to be seen first and each later card is news.
test("servers are founded, found and entered, and invitations answered", async ({
  context,
  page,
  service,
}) => {
  const [ira, boris] = await service.people("Ира", "Борис");
  await handSession(context, ira, service.origin);
  const cards = page.locator(".server-card");
  await page.goto("/guilds?tab=elsewhere");
  await expect(page.getByText("Вы пока не состоите в серверах.")).toBeVisible();

  await page.getByRole("button", { name: "+ Создать сервер" }).click();
  // The sign before the first button's name keeps it from matching here, as this name has to begin
  // with the word itself.
  await page.getByRole("button", { name: /^Создать сервер/ }).click();
  await page.getByLabel("Название сервера").fill("Оранжерея");
  // Puts a refusal in place of the service's answer, so that the form can be seen failing without
  // a second server of that name.
  await page.route("**/api/guilds?*", (route) =>
    route.fulfill({ status: 409, json: { message: "Такой сервер уже есть." } }),
  );
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Такой сервер уже есть.");
  // After the refusal the name must still stand, since the next attempt is made by Enter alone and
  // nothing is typed again.
  await expect(page.getByLabel("Название сервера")).toHaveValue("Оранжерея");
  // Has to come before the second attempt, which is meant to reach the service.
  await page.unroute("**/api/guilds?*");
  await takeNotice(page);
  await page.keyboard.press("Enter");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await expect(cards.filter({ hasText: "Оранжерея" })).toBeVisible();

  // The invitation below is one to a friend, so the friendship is made first.
  await befriend(boris, ira);
  const guild = await boris.post<Guild>("/guilds", { name: "Парк" });
  await boris.post(`/invites/${guild.id}/invite-friend`, { friendId: ira.id });
  await page.getByRole("button", { name: "Приглашения" }).click();
  await page.getByRole("button", { name: "Принять" }).click();
  // The accepted invitation must leave the list, and the server it was for then has to stand among
  // her own.
  await expect(page.getByText("Новых приглашений нет.")).toBeVisible();
  await page.getByRole("button", { name: "Мои сервера" }).click();
  await expect(cards.filter({ hasText: "Парк" })).toBeVisible();

  await page.getByRole("button", { name: "Топ серверов" }).click();
  await cards.filter({ hasText: "Полуночники" }).click();
  await page.waitForURL("**/guilds/1");
});

// A wrong code is tried before a good one, both with the same session, so the failure shown for
// the first must not linger on the second.
test("a link of invitation leads into its server", async ({ context, page, service }) => {
  await handSession(context, await service.person("Ира"), service.origin);
  await page.goto("/invite/no-such-code");
  await expect(page.getByRole("alert")).toHaveText("Приглашение недействительно.");
  await page.goto("/invite/polunochniki");
  await expect(page.getByText("Полуночники")).toBeVisible();
  await page.getByRole("button", { name: "Присоединиться" }).click();
  await page.waitForURL("**/guilds/1");
});

// The addresses include numbers that name nothing, words where a number belongs, and a path
// without a page.
test("every dead end has a heading and a way on", async ({ context, page, service }) => {
  await handSession(context, await service.person("Ира"), service.origin);
  for (const address of [
    "/guilds/999",
    "/guilds/none",
    "/dm/999",
    "/dm/none",
    "/invite/none",
    "/apanel",
    "/nowhere",
  ]) {
    await page.goto(address);
    const main = page.getByRole("main");
    // Searched only in the main part, as the links of the frame around it would satisfy this
    // everywhere. The address is given along so that a failure says which one it was.
    await expect(main.getByRole("heading", { level: 1 }).first(), address).toBeVisible();
    await expect(main.getByRole("link").first(), address).toBeVisible();
  }
});
