/*
 * Follows one group chat from its making to the departure of two members, with Анна acting on
 * `page` and Борис and Вера watching in contexts of their own. Глеб has no browser and is there to
 * be added. The steps build on each other: the group's path, its member count and its system
 * messages carry over from one to the next. Some changes are made straight through the service, to
 * see how an open page takes them.
 */
import type { Page } from "@playwright/test";
import { befriend, expect, handSession, test } from "./service";

const lines = (page: Page) => page.locator(".system-message");
const group = (page: Page) => page.getByRole("heading", { level: 1 });

test("a group is made, renamed, extended, left and taken apart before everybody's eyes", async ({
  page,
  browser,
  baseURL,
  service,
}) => {
  const [anna, boris, vera, gleb] = await service.people("Анна", "Борис", "Вера", "Глеб");
  for (const friend of [boris!, vera!, gleb!]) await befriend(anna!, friend);
  await handSession(page.context(), anna!, service.origin);
  // The names merely set how many contexts are made; the order matters below, where index 0 gets
  // the session of Борис and index 1 that of Вера.
  const contexts = await Promise.all([boris, vera].map(() => browser.newContext({ baseURL })));
  await handSession(contexts[0]!, boris!, service.origin);
  await handSession(contexts[1]!, vera!, service.origin);
  const [borisPage, veraPage] = await Promise.all(contexts.map((context) => context.newPage()));

  await page.goto("/dm?view=friends");
  await page.getByTitle("Создать групповой чат").click();
  await page.getByRole("dialog").getByRole("button", { name: "Вера" }).click();
  await page.getByRole("button", { name: "Личные сообщения" }).click();
  await page.waitForURL(/dm\/\d+$/);
  await expect(page.getByRole("dialog"), "it makes way for the dialog").toHaveCount(0);
  await page.getByTitle("Создать групповой чат").click();
  // The whole row chooses.
  await page.locator(".people-choice", { hasText: "Борис" }).click();
  await page.getByRole("checkbox", { name: "Вера" }).check();
  await page.getByRole("button", { name: "Создать", exact: true }).focus();
  // The key is pressed and not released, so the second `down` below counts as auto-repeat. With
  // the focus back on the opening button, a held Enter must not open the window again.
  await page.keyboard.down("Enter");
  await expect(group(page)).toHaveText("Анна, Борис, Вера");
  // The focus is back on the button that opens the window.
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  // A path such as `/dm/7` serves three ends: opening the group elsewhere, checking that somebody
  // has left it, and building the service's address.
  const path = new URL(page.url()).pathname;
  await Promise.all([borisPage!.goto(path), veraPage!.goto(path)]);
  await expect(group(borisPage!)).toHaveText("Анна, Борис, Вера");
  await expect(group(veraPage!)).toHaveText("Анна, Борис, Вера");
  await expect(borisPage!.getByTitle("Добавить участников")).toHaveCount(0);

  await page.getByTitle("Изменить название").click();
  // Selecting the text first makes the typing replace the old name instead of adding to it.
  await page.keyboard.press("ControlOrMeta+a");
  await page.keyboard.type("Поход");
  // What others do meanwhile leaves the editor alone.
  await boris!.post(`/dm/dialog/${vera!.id}`);
  await page.getByRole("checkbox", { name: "Разрешить другим участникам" }).check();
  await page.getByRole("button", { name: "Сохранить" }).click();
  await expect(group(borisPage!)).toHaveText("Поход");

  await page.getByTitle("Добавить участников").click();
  // Of her three friends two are already in the group, which leaves one to offer.
  await expect(page.getByRole("checkbox")).toHaveCount(1);
  await page.getByRole("checkbox", { name: "Глеб" }).check();
  await page.getByRole("button", { name: "Добавить", exact: true }).click();
  for (const one of [page, borisPage!, veraPage!]) {
    // An array asks for exactly as many lines as it has items, so this also shows that renaming
    // left no line.
    await expect(lines(one)).toHaveText([/^Анна добавил\(а\) в группу Глеб — /]);
  }
  // Борис lacked this button when the group was new; it is here after Анна saved with the box
  // ticked.
  await expect(borisPage!.getByTitle("Добавить участников")).toBeVisible();

  // For a group at `/dm/7` this patches `/dm/dialog/7`.
  const allowRenaming = (allowRenameByParticipants: boolean) =>
    anna!.patch(path.replace("/dm/", "/dm/dialog/"), { allowRenameByParticipants });
  const editor = borisPage!.getByRole("dialog", { name: "Название группового чата" });
  await allowRenaming(true);
  await borisPage!.getByTitle("Изменить название").click();
  await expect(editor).toBeVisible();
  await allowRenaming(false);
  await expect(editor).toHaveCount(0);
  await allowRenaming(true);
  // The returning button shows that the new permission has reached the page; checked sooner, the
  // missing editor would prove nothing.
  await expect(borisPage!.getByTitle("Изменить название")).toBeVisible();
  await expect(editor, "it doesn't come back by itself").toHaveCount(0);

  await page.getByRole("button", { name: "Участники" }).click();
  const members = page.getByRole("region", { name: "Участники" });
  await expect(members.getByRole("listitem")).toHaveCount(4);
  await members.getByRole("listitem").filter({ hasText: "Вера" }).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Исключить из группы" }).click();
  await page.getByRole("button", { name: "Исключить" }).click();
  await expect(members.getByRole("listitem")).toHaveCount(3);
  // Вера does nothing herself: being removed takes her page away from the group.
  await expect(veraPage!).not.toHaveURL(new RegExp(`${path}$`));
  await expect(lines(borisPage!).last()).toHaveText(/^Анна исключил\(а\) Вера из группы — /);

  await borisPage!.getByRole("link", { name: "Поход" }).click({ button: "right" });
  await borisPage!.getByRole("menuitem", { name: /Выйти/ }).click();
  await borisPage!.getByRole("dialog").getByRole("button", { name: "Выйти" }).click();
  await expect(borisPage!).not.toHaveURL(new RegExp(`${path}$`));
  await expect(lines(page).last()).toHaveText(/^Борис покинул\(а\) группу — /);
  // One line each for the adding, the removal and the leaving. The reload then shows that they
  // don't live in the open page alone.
  await expect(lines(page)).toHaveCount(3);
  await page.reload();
  await expect(lines(page), "they are kept").toHaveCount(3);

  // The group is there no more for who has left it.
  await borisPage!.goto(path);
  await expect(borisPage!.getByRole("heading", { name: "Диалог недоступен" })).toBeVisible();
  await expect(borisPage!.locator(".composer")).toHaveCount(0);
  // Contexts made by hand from `browser` are closed here, while Playwright looks after the one
  // behind `page`.
  await Promise.all(contexts.map((context) => context.close()));
});
