/*
 * Plays out meetings between two people in separate browser contexts and checks on one screen what
 * was done on the other: a friendship with its first message, a sticker pack handed on by link,
 * and a referral list. In the two-person tests `page` is the first person and a page from
 * `otherContext` the second, so each keeps a session of their own. People come from
 * `service.people` with `handSession`, from `signIn` with an address and a password, or by
 * registering on screen. The last test needs a single person and looks at what browser history
 * does to an open dialog.
 */
import { expect, handSession, signIn, test } from "./service";

test("two people become friends and write to each other", async ({
  context,
  page,
  otherContext,
  service,
}) => {
  const [anna, boris] = await service.people("Анна", "Борис");
  await handSession(context, anna, service.origin);
  await handSession(otherContext, boris, service.origin);
  const his = await otherContext.newPage();
  await Promise.all([page.goto("/dm"), his.goto("/dm")]);

  // An unknown name goes first, so the second attempt also shows that the form still works after a
  // refusal.
  await page.getByPlaceholder("Имя пользователя").fill("Никто");
  await page.getByRole("button", { name: "Отправить" }).click();
  await expect(page.getByRole("alert")).toHaveText("Пользователь не найден.");
  await page.getByPlaceholder("Имя пользователя").fill("Борис");
  await page.getByRole("button", { name: "Отправить" }).click();
  // The emptied field tells that the request went through; changing tabs before that could leave
  // the form with the request still under way.
  await expect(page.getByPlaceholder("Имя пользователя")).toHaveValue("");
  await page.getByRole("tab", { name: "Заявки" }).click();
  await expect(page.getByText("Ожидает ответа")).toBeVisible();

  // His page was loaded before the request was sent and isn't reloaded, so the 1 in the link's
  // name has to arrive while the page is open.
  await his.getByRole("link", { name: "Заявки в друзья 1" }).click();
  await his.getByRole("button", { name: "Принять: Анна" }).click();
  await expect(his.getByText("Новых запросов нет")).toBeVisible();
  // She is still on the requests tab, and his acceptance alone empties her list.
  await expect(page.getByText("Ничего не отправлено")).toBeVisible();

  await his.getByRole("tab", { name: "Друзья" }).click();
  await his.getByRole("tabpanel").getByRole("button", { name: "Анна" }).click();
  // The address ends in the dialog's number once it is open; filling the composer earlier could
  // hit a page about to change.
  await his.waitForURL(/\/dm\/\d+$/);
  await his.locator(".composer textarea").fill("Здравствуй!");
  await his.keyboard.press("Enter");
  // She never opened this dialog herself: the click waits until his message has brought the row
  // into her sidebar.
  await page.locator(".dm-sidebar .dm-row", { hasText: "Борис" }).click();
  await expect(page.locator(".message")).toContainText("Здравствуй!");
});

test("a pack made by one is added by another from its link, and sent by both", async ({
  page,
  otherContext,
}) => {
  await signIn(page, "anna@velmora.test", "velmora-demo");
  await page.goto("/dm?view=stickers");
  await page.getByPlaceholder("Название набора").fill("Чайные");
  // Names match by substring unless `exact` is set, so a longer name containing this word would
  // match too.
  await page.getByRole("button", { name: "Создать", exact: true }).click();
  const pack = page.getByRole("region", { name: "Чайные" });
  await expect(pack).toContainText("В паке пока нет стикеров.");

  await page.getByRole("button", { name: "Emoji для стикера" }).click();
  await page.getByRole("button", { name: "😀" }).first().click();
  await page.getByRole("combobox", { name: "Стикер-пак" }).selectOption("Чайные");
  // The wait begins before the click and is awaited after it; the other way round the event could
  // fire with nobody listening.
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Выбрать файл" }).click();
  // A 64 by 64 pixel corner of the page becomes the PNG to upload, so the test needs no image
  // file.
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 64, height: 64 } });
  await (await chooser).setFiles({ name: "чай.png", mimeType: "image/png", buffer });
  await page.getByRole("button", { name: "Добавить", exact: true }).click();
  await expect(pack.getByRole("img")).toHaveCount(1);

  await pack.getByRole("button", { name: "Просмотр" }).click();
  await expect(page.getByRole("dialog", { name: "Чайные" })).toBeVisible();
  // The open preview has an address of its own. It must be read before Escape, which takes the
  // page back to `view=stickers`.
  const link = page.url();
  await page.keyboard.press("Escape");
  await expect(page).toHaveURL(/view=stickers$/);

  const his = await otherContext.newPage();
  await signIn(his, "boris@velmora.test", "velmora-demo");
  await his.goto(link);
  await his.getByRole("button", { name: "Добавить пак" }).click();
  await expect(his.getByRole("button", { name: "Убрать пак" })).toBeVisible();
  await his.keyboard.press("Escape");
  await expect(his.getByRole("region", { name: "Чайные" })).toContainText("installed");

  await his.locator(".dm-sidebar .dm-row", { hasText: "Анна" }).click();
  await page.locator(".dm-sidebar .dm-row", { hasText: "Борис" }).click();
  for (const sender of [his, page]) {
    await sender.getByTitle("Эмодзи / Стикеры").click();
    await sender.getByRole("tab", { name: "Стикеры" }).click();
    // The title joins the pack's name and the emoji chosen at upload.
    await sender.getByTitle("Чайные • 😀").click();
  }
  // Each screen must show two stickers: one sent from it and one received.
  await expect(page.locator(".message").getByRole("img", { name: "😀" })).toHaveCount(2);
  await expect(his.locator(".message").getByRole("img", { name: "😀" })).toHaveCount(2);
});

test("whoever comes by the referral link is listed beside it", async ({
  context,
  page,
  otherContext,
  service,
}) => {
  const [anna] = await service.people("Анна");
  await handSession(context, anna, service.origin);
  await page.goto("/dm?view=referrals");
  await expect(page.getByText("Пока никто не зарегистрировался")).toBeVisible();
  const link = await page.getByLabel("Реферальная ссылка").inputValue();

  const his = await otherContext.newPage();
  await his.goto(link);
  await his.getByRole("link", { name: "Открыть web-версию" }).click();
  await his.getByLabel("Email").fill("new@velmora.test");
  await his.getByLabel("Имя пользователя").fill("Новенький");
  await his.getByLabel("Пароль", { exact: true }).fill("velmora-demo");
  await his.getByRole("checkbox").check();
  await his.keyboard.press("Enter");
  await his.waitForURL("**/verify-email?sent=1");
  // The list was empty when this page was loaded; after the reload it holds one newcomer, hence
  // the 1 in the region's name.
  await page.reload();
  await expect(page.getByRole("region", { name: "Приглашённые 1" })).toContainText("Новенький");
});

test("a question that somebody has left by going back doesn't ask again", async ({
  page,
  service,
}) => {
  const [anna] = await service.people("Анна");
  await anna!.post("/stickers/packs", { name: "Чайные" });
  await handSession(page.context(), anna!, service.origin);
  await page.goto("/dm?view=friends");
  const stickers = page.getByRole("tab", { name: "Стикеры" });
  await stickers.click();
  await page.getByRole("button", { name: "Удалить", exact: true }).click();
  await expect(page.getByRole("dialog")).toBeVisible();
  // Going back leaves the stickers tab with the question unanswered, so the tab has to be clicked
  // again.
  await page.goBack();
  await stickers.click();
  // The pack has to be seen first: it proves that nothing was deleted and that the tab is drawn,
  // without which finding no dialog would mean little.
  await expect(page.getByRole("region", { name: "Чайные" })).toBeVisible();
  await expect(page.getByRole("dialog")).toHaveCount(0);
});
