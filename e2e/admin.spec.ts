/*
 * Works the staff panel from the side of a member of staff and checks what becomes of the people
 * concerned. Each test prepares its people and rows through the service, hands a session to the
 * browser and then opens a tab by address or with `openTab`. Results are read from the cards and
 * often from a second person's requests or page as well. Two tests leave this pattern: one opens
 * the panel as an outsider, the other walks through it on a phone.
 */
import type { Page } from "@playwright/test";
import { reportMessage } from "../service/admin/reports";
import { writeLog } from "../service/admin/systemLog";
import { dms } from "../service/dialogs/rows";
import { aGuild, aPicture } from "../service/aService.testing";
import type { Dialog, RecognizedGame } from "../src/core/records";
import { takeNotice } from "./hand";
import { expect, handSession, test } from "./service";

/**
 * The text is matched as a substring and looked up anew at each use, so one constant can follow a
 * card that vanishes and comes back.
 */
const cardOf = (page: Page, text: string) => page.locator(".admin-card", { hasText: text });

/** Opens a tab by its button, behind which it may be one of several. */
async function openTab(page: Page, name: string, group?: string): Promise<void> {
  const menu = page.getByRole("navigation", { name: "Разделы панели" });
  // Hovering unfolds the group, and the tab's button can be pressed only after that.
  if (group) await menu.getByRole("button", { name: group }).hover();
  await menu.getByRole("button", { name }).click();
}

test("staff find a person and block him, and he is thrown out", async ({
  page,
  context,
  otherContext,
  service,
}) => {
  const [noah] = await service.people("Ной");
  const ada = await service.person("Ада", { staff: true });
  await handSession(context, ada, service.origin);
  await handSession(otherContext, noah, service.origin);
  // His page is open and loaded before the block, so being sent to the login page is the effect of
  // the block on a running session.
  const his = await otherContext.newPage();
  await his.goto("/homepage");
  await expect(his.getByRole("button", { name: "Уведомления" })).toBeVisible();

  await page.goto("/apanel");
  // Typed in small letters, while the name begins with a capital: the search must not mind the
  // case.
  await page.getByLabel("Поиск по имени или email").fill("ной");
  const card = cardOf(page, "Ной");
  await card.getByLabel("Coins").fill("25");
  // A double press must still give the coins once. The card has to read 25 and not 50.
  await card.getByRole("button", { name: "Выдать Coins" }).dblclick();
  await expect(card).toContainText("Coins: 25");
  await card.getByLabel("Причина блокировки").fill("Спам");
  await card.getByRole("button", { name: "Заблокировать" }).click();
  await expect(card).toContainText(/Заблокирован до .* · Причина: Спам/);
  await his.waitForURL("**/login");
  await takeNotice(page);
  await card.getByRole("button", { name: "Снять блок" }).click();
  await expect(card.getByRole("button", { name: "Заблокировать" })).toBeVisible();
});

test("a reported message is read and settled, and its note is kept as typed", async ({
  page,
  context,
  service,
}) => {
  const [dina, egor] = await service.people("Дина", "Егор");
  const ada = await service.person("Ада", { staff: true });
  const { id: dialogId } = await dina.post<Dialog>(`/dm/dialog/${egor.id}`);
  const gateway = await egor.connect();
  // As long as a message can be, and full of what looks like links.
  const content = `Купи слона ${"www.a.ru/[x](".repeat(20_000)}`;
  // The repeated piece has 13 characters, so 20,000 of them after the 11 at the start make
  // 260,011.
  gateway.emit("dm.send", { dialogId, content, attachmentIds: [] });
  // The row is looked up in the service right after this, so the gateway has to be done with the
  // message first.
  await gateway.settled();
  const message = dms(service.service).find((dm) => dm.dialogId === dialogId)!;
  reportMessage(service.service, message, dina.id, { reason: "spam", description: "Опять" });
  await handSession(context, ada, service.origin);

  await page.goto("/apanel");
  await openTab(page, "Чаты");
  await expect(page.locator(".row", { hasText: "Купи слона" })).toBeVisible();
  await openTab(page, "Репорты", "Обратная связь");
  const card = cardOf(page, "Купи слона");
  // Typing key by key passes through every unfinished state of the note, and the ban follows at
  // once. The whole text must survive, both in the settled report and in the reason that Егор is
  // given.
  await card.getByLabel("Заметка модератора").pressSequentially("Слон продан");
  await card.getByRole("button", { name: "Бан 1 день" }).click();
  // A settled report leaves the list that is shown at first. It is found again under the filter
  // for solved ones.
  await expect(card).toHaveCount(0);
  await page.getByLabel("Фильтр").selectOption("Решённые");
  await expect(card.getByLabel("Заметка модератора")).toHaveValue("Слон продан");
  await expect(egor.get("/guilds")).rejects.toThrow("Слон продан");
});

test("an approved game is known to everybody, a renamed pack and a deleted server as well", async ({
  page,
  context,
  service,
}) => {
  const boris = await service.person("Борис");
  const ada = await service.person("Ада", { staff: true });
  await boris.post("/games/requests", { name: "Северный сад" });
  await ada.post("/stickers/packs", { name: "Ноч" });
  await ada.upload("/stickers", aPicture(), { name: "Луна", packName: "Ноч" });
  const guild = await aGuild(boris);
  await handSession(context, ada, service.origin);

  await page.goto("/apanel?tab=games-moderation");
  const request = cardOf(page, "Северный сад");
  // The first press is made without a process name and must be refused, leaving the request where
  // it is.
  await request.getByRole("button", { name: "Одобрить" }).click();
  await expect(page.getByRole("alert")).toContainText("Укажите имя процесса");
  await request.getByLabel("process.exe").fill("garden.exe");
  await request.getByRole("button", { name: "Одобрить" }).click();
  await expect(request).toHaveCount(0);
  // Asked as Борис, who is not on the staff, to show that the approved game is open to ordinary
  // users.
  expect(await boris.get<RecognizedGame[]>("/games")).toContainEqual(
    expect.objectContaining({ name: "Северный сад", exe: "garden.exe" }),
  );

  await openTab(page, "Стикеры");
  // The exact match matters because "Ноч" is also the beginning of "Ночь".
  const pack = page.getByRole("region", { name: "Ноч", exact: true });
  await pack.getByRole("button", { name: "Переименовать" }).click();
  await page.getByLabel("Новое название пака").fill("Ночь");
  await page.getByLabel("Новое название пака").press("Enter");
  await expect(page.getByRole("region", { name: "Ночь" })).toContainText("Луна");

  await openTab(page, "Серверы");
  const card = cardOf(page, `#${guild.id}`).filter({ hasText: "Сад" });
  // Serves both answers. After "Отмена" the card must still stand, and after "Удалить" it must go,
  // for the owner's list as well.
  const press = async (answer: string) => {
    await card.getByRole("button", { name: "Удалить сервер" }).click();
    await expect(page.getByRole("dialog")).toContainText("Удалить сервер “Сад”?");
    await page.getByRole("dialog").getByRole("button", { name: answer }).click();
  };
  await press("Отмена");
  await expect(card).toBeVisible();
  await press("Удалить");
  await expect(card).toHaveCount(0);
  expect(await boris.get("/guilds")).toEqual([]);
});

test("the log and the figures show what happens, and keep the reader's place", async ({
  page,
  context,
  service,
}) => {
  const ada = await service.person("Ада", { staff: true });
  await handSession(context, ada, service.origin);
  // The clock is replaced before the page loads, so that its timers run on it and the test can
  // move them on without waiting.
  await page.clock.install();
  // A failing service says nothing about who is a member of staff.
  await page.route("**/api/admin/status", (route) => route.abort(), { times: 1 });
  // The wait is set up before the visit, as the failure may come while the page loads. The route
  // lets just one status request fail; later ones reach the service.
  const silence = page.waitForEvent("requestfailed");
  await page.goto("/apanel?tab=logs");
  await silence;
  // Runs three seconds of the page's time, so that a timer can ask for the status again before the
  // log is looked at.
  await page.clock.runFor(3000);
  const log = page.locator(".admin-log");
  const entry = { level: "error", source: "ui", message: "Новая беда" } as const;
  // The entry is written in the service after the tab was opened. The button for refreshing has to
  // bring it in.
  writeLog(service.service, { ...entry, context: { place: "сад" } });
  await page.getByRole("button", { name: "Обновить" }).click();
  await expect(log.first()).toContainText("Новая беда");
  await log.first().getByText("Контекст").click();
  await expect(log.first()).toContainText('"place": "сад"');

  await openTab(page, "Метрики", "Системные");
  const figures = page.locator(".admin-scroll");
  await expect(figures).toContainText("GET /guilds");
  await figures.evaluate((element) => element.scrollTo(0, 200));
  // Makes a new line for the figures, so that their next refresh can be recognised. The scroll
  // position set just before must be the same after it.
  await ada.get("/payments/history");
  await page.clock.runFor(15_000);
  await expect(figures).toContainText("GET /payments/history");
  expect(await figures.evaluate((element) => element.scrollTop)).toBe(200);
});

test("who is no member of staff sees nothing, and nothing is asked for him", async ({
  page,
  context,
  service,
}) => {
  await handSession(context, await service.person("Борис"), service.origin);
  const asked: string[] = [];
  // Listening begins before the visit, so the requests of the first load are noted too.
  page.on("request", (request) => asked.push(new URL(request.url()).pathname));
  await page.goto("/apanel?tab=reports");
  await expect(page.getByText("Нет доступа.")).toBeVisible();
  const forStaff = asked.filter((path) => /^\/api\/(admin|reports|support)/.test(path));
  // Compared as sets, since the status may be asked for more than once. Any other address of the
  // staff would make them differ.
  expect(new Set(forStaff)).toEqual(new Set(["/api/admin/status"]));
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

  test("every tab can be reached, and Back leaves the panel", async ({
    page,
    context,
    service,
  }) => {
    await handSession(context, await service.person("Ада", { staff: true }), service.origin);
    // Gives the history a page before the panel. One step back after three changes of tab must
    // land there, so the tabs may not add entries of their own.
    await page.goto("/homepage");
    await page.goto("/apanel");
    for (const name of ["Репорты", "Список игр", "Метрики"]) {
      await page.getByRole("button", { name: "Разделы" }).tap();
      await page.getByRole("button", { name, exact: true }).tap();
      await expect(page.getByRole("heading", { name, level: 2 })).toBeVisible();
    }
    await page.goBack();
    await expect(page).toHaveURL(/homepage$/);

    // Without room for the form and the list, one scrolls to the other.
    await page.setViewportSize({ width: 360, height: 480 });
    await page.goto("/apanel?tab=games-list");
    const remove = page.getByRole("button", { name: "Удалить" }).first();
    await remove.tap();
    await expect(page.getByRole("dialog")).toBeVisible();
  });
});
