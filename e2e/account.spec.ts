/*
 * Walks through the account settings as a signed-in user and checks the result in the page, in
 * another person's answers or in the service's own data. `openSettings` puts a session into the
 * browser context before it opens a section by its address, so most tests skip the login form.
 * Where a test signs in by hand, it takes the address from the service with `emailOf`. Some steps
 * change the service directly, and the page then has to learn of it through its gateway.
 */
import type { Page } from "@playwright/test";
import { changeWallet } from "../service/accounts/balances";
import { oneTimeCode } from "../service/accounts/oneTimeCodes";
import { users } from "../service/accounts/users";
import { PASSWORD, aGuild } from "../service/aService.testing";
import type { Client, TestService } from "../service/aService.testing";
import { bringIntoSight, drag, takeNotice, tap } from "./hand";
import { expect, handSession, signIn, test } from "./service";

/** The settings as somebody sees them who has just signed in. */
async function openSettings(page: Page, person: Client, service: TestService, section = "profile") {
  // The session must be in the context before the page is loaded, because the settings are asked
  // for as a signed-in person.
  await handSession(page.context(), person, service.origin);
  await page.goto(`/settings?section=${section}`);
}

/**
 * Reads the row from the running service. The `!` holds for people whom the service has created
 * and not yet deleted.
 */
const emailOf = ({ service }: TestService, { id }: Client): string => users(service).get(id)!.email;

/** A picture of one colour, drawn by the browser itself. */
async function aPicture(page: Page, color: string): Promise<Buffer> {
  // The canvas exists in the page, so the picture comes back as a data URL. What follows the comma
  // is the base64 text that the buffer is made from.
  const address = await page.evaluate((fill) => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 64, height: 64 });
    const context = canvas.getContext("2d")!;
    context.fillStyle = fill;
    context.fillRect(0, 0, 64, 64);
    return canvas.toDataURL("image/png");
  }, color);
  return Buffer.from(address.split(",")[1]!, "base64");
}

test("a new name, address and pictures are seen by others", async ({ page, service }) => {
  const [ira, lev] = await service.people("Ира", "Лев");
  await openSettings(page, ira, service);
  const name = page.getByLabel("Nickname");
  await expect(name).toHaveValue("Ира");
  // Saving an untouched form must say that there are no changes.
  await page.getByRole("button", { name: "Сохранить" }).click();
  await expect(page.getByText("Нет изменений")).toBeVisible();

  const pick = async (button: string, color: string): Promise<void> => {
    // The wait starts before the click, since a chooser that opens earlier would be missed. It is
    // awaited further down, once the picture has been drawn.
    const chooser = page.waitForEvent("filechooser");
    await page.getByRole("button", { name: button }).click();
    const buffer = await aPicture(page, color);
    await (await chooser).setFiles({ name: `${color}.png`, mimeType: "image/png", buffer });
  };
  await pick("Загрузить аватар", "red");
  await pick("Загрузить обложку", "blue");
  // The blanks around the name are on purpose: Лев must later read it as "Ирина", without them.
  await name.fill("  Ирина  ");
  await page.getByLabel("Email").fill("irina@velmora.test");
  await page.keyboard.press("Enter");
  await expect(
    page.getByText("Аватар обновлен. Обложка обновлена. Данные сохранены"),
  ).toBeVisible();
  await expect(page.getByText("Почта не подтверждена")).toBeVisible();

  const seen = await lev.get<{ username: string; avatar: string; cover: string }>(
    `/users/${ira.id}`,
  );
  expect(seen.username).toBe("Ирина");
  for (const path of [seen.avatar, seen.cover]) {
    // The addresses of the pictures are fetched as Лев, which shows that another person can load
    // them and that they arrive as PNG.
    expect((await lev.fetch(path)).headers.get("content-type")).toBe("image/png");
  }
  await page.getByRole("button", { name: "Отправить письмо" }).click();
  await expect(page.getByText("Письмо отправлено. Проверьте почту.")).toBeVisible();
});

test("a new password signs the user out and lets back in", async ({ page, service }) => {
  const ira = await service.person("Ира");
  await openSettings(page, ira, service);
  const [current, next] = [page.getByLabel("Текущий пароль"), page.getByLabel("Новый пароль")];
  await current.fill("wrong");
  // Unlike a name, a password keeps its outer blanks. The same text, blanks included, has to open
  // the account at the end of the test.
  await next.fill(" with blanks ");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Текущий пароль указан неверно.")).toBeVisible();
  // A look at another section loses nothing.
  await page.getByRole("button", { name: "Безопасность" }).click();
  await page.getByRole("button", { name: "Личная информация" }).click();
  // The refused password must still be in the field after the section was left and opened again,
  // as the second attempt fills in the current password alone.
  await expect(next).toHaveValue(" with blanks ");
  await current.fill(PASSWORD);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/login");
  await expect(page.getByText("Пароль изменен. Войдите снова.")).toBeVisible();
  // Signing in with the new password proves that the change reached the service, beyond the
  // message on the page.
  await signIn(page, emailOf(service, ira), " with blanks ");
});

test("whoever only has a phone can sign out too", async ({ page, service }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openSettings(page, await service.person("Ира"), service);
  await page.getByRole("button", { name: "Выйти", exact: true }).click();
  await page.waitForURL("**/login");
});

test("an authenticator guards the sign-in until it is switched off", async ({ page, service }) => {
  const ira = await service.person("Ира");
  await openSettings(page, ira, service, "security");
  await expect(page.getByText("Текущее", { exact: true })).toBeVisible();

  await page.getByRole("button", { name: "Подключить" }).click();
  await expect(page.getByAltText("QR-код Google Authenticator")).toBeVisible();
  // The page shows the secret as text beside the QR code, so the test can work out the same codes
  // as an authenticator would.
  const secret = await page.locator("code").innerText();
  const code = page.getByLabel("Код из приложения");
  await code.fill("000 000");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Неверный код.")).toBeVisible();
  // A code works once, and the next ones count a little early.
  const next = (step: number) => oneTimeCode(secret, Date.now() + step * 30_000);
  // The steps used are -1, 0 and 1, that is the previous, the present and the coming span of 30
  // seconds. They rise because a used code is spent. The replacement puts a blank after three
  // characters, so 123456 is typed as "123 456" and must be taken all the same.
  await code.fill(next(-1).replace(/^.../, "$& "));
  await page.keyboard.press("Enter");
  await expect(page.getByRole("button", { name: "Отключить" })).toBeVisible();

  await page.getByRole("button", { name: "Выйти" }).click();
  await page.getByLabel("Email").fill(emailOf(service, ira));
  await page.getByLabel("Пароль", { exact: true }).fill(PASSWORD);
  await page.keyboard.press("Enter");
  // The password alone does not finish the sign-in: the home page is reached after the code of the
  // present span.
  await code.fill(next(0));
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");

  await page.goto("/settings?section=security");
  // Switching the guard off asks for a code as well, and the two earlier ones are spent, so this
  // one is taken from the coming span.
  await code.fill(next(1));
  await page.getByRole("button", { name: "Отключить" }).click();
  await expect(page.getByRole("button", { name: "Подключить" })).toBeVisible();
});

test("a profile effect is bought, worn and taken off", async ({ page, service }) => {
  // Of the 700 coins 200 must be left after the purchase, so the set takes 500.
  const ira = await service.person("Ира", { coinsBalance: 700 });
  await openSettings(page, ira, service, "progression");
  await page.getByRole("button", { name: "Купить набор" }).click();
  await expect(page.getByText("200 COINS")).toBeVisible();
  await takeNotice(page);
  await page.getByRole("button", { name: "Активировать эффект" }).click();
  await expect(page.locator(".taskbar .profile-effect--ember-drake")).toBeVisible();
  await takeNotice(page);
  await page.getByRole("button", { name: "Отключить эффект" }).click();
  await expect(page.getByRole("button", { name: "Активировать эффект" })).toBeVisible();
  // The effect has to vanish from the taskbar too, and not just change the button in the section.
  await expect(page.locator(".taskbar .profile-effect--ember-drake")).toHaveCount(0);
});

// Makes one test for each width. The name `window` is here the wording for the title and hides the
// global one, except inside `evaluate`, whose callback runs in the page.
for (const [window, width] of [
  ["on a phone", 390],
  ["in a window of middle width", 800],
] as const)
  test(`${window} every section opens where one looks`, async ({ page, service }) => {
    const ira = await service.person("Ира");
    await page.setViewportSize({ width, height: 844 });
    await openSettings(page, ira, service, "voice");
    await expect(
      page.getByRole("heading", { name: "Голос и видео", exact: true }),
    ).toBeInViewport();
    await page.goto("/settings");
    for (const label of ["Уровни и магазин", "Достижения", "Безопасность", "Голос и видео"]) {
      const entry = page.getByRole("button", { name: label });
      await bringIntoSight(entry);
      await entry.click();
      const heading = page.getByRole("heading", { name: label, exact: true }).first();
      // Scrolling takes time, so the position is polled. A heading without a box yields
      // `undefined` and the poll tries again. Below 200 px means near the top of a window 844 px
      // high.
      await expect.poll(async () => (await heading.boundingBox())?.y, label).toBeLessThan(200);
      const overflow = await page.evaluate(() => {
        const shell = document.querySelector(".page-shell")!;
        // The scroll width exceeds the client width when something sticks out sideways, so 0 means
        // that the section fits.
        return shell.scrollWidth - shell.clientWidth;
      });
      expect(overflow, label).toBe(0);
    }
  });

test("a notice leads to its section, however often it is pressed", async ({ page, service }) => {
  const ira = await service.person("Ира");
  await page.setViewportSize({ width: 1000, height: 700 });
  // Listening starts before the page is opened, as the socket may be made during loading.
  const gateway = page.waitForEvent("websocket");
  await openSettings(page, ira, service);
  // The wallet is changed only after a frame beginning with "40" has come in. A change made before
  // the page listens could pass without a notice.
  await (
    await gateway
  ).waitForEvent("framereceived", ({ payload }) => String(payload).startsWith("40"));
  const payments = page.getByRole("heading", { name: "Платежи и операции", exact: true });
  // The second round presses a notice for a section that was already opened once by the first.
  // Different amounts keep the two notices apart.
  for (const amount of [100, 200]) {
    // The money is added inside the service and not through the page, so the notice has to come
    // from outside.
    changeWallet(service.service, users(service.service).get(ira.id)!, amount);
    await page.getByRole("button", { name: `На счет зачислено ${amount}.` }).click();
    await expect(payments).toBeInViewport();
    // Moving to another section hides the payments. Without that, the second round would find them
    // in view before the notice did anything.
    await page.getByRole("button", { name: "Персонализация" }).click();
    await expect(payments).toBeHidden();
    await page.getByRole("button", { name: "Белый" }).click();
    await expect(page.locator("body")).toHaveAttribute("data-theme", "light");
  }
});

for (const line of ["quick", "slow"]) {
  test(`a deleted account is gone with what was written, on a ${line} line`, async ({
    page,
    service,
  }) => {
    const [ira, lev] = await service.people("Ира", "Лев");
    await aGuild(ira, lev);
    await openSettings(page, ira, service, "security");
    // Puts a draft under the person's key into the session storage. It must be gone after the
    // deletion, so that nothing written outlives the account in this tab.
    const draft = `draft:${ira.id}:newTicket`;
    await page.evaluate((key) => sessionStorage.setItem(key, "{}"), draft);
    if (line === "slow") {
      await page.route("**/users/me?*", async (route) => {
        // The request is really carried out here and just its answer is held back. Waiting before
        // the fetch would leave the account undeleted, and the login page would not come.
        const response = await route.fetch();
        // The gateway ends the session first.
        await page.waitForURL("**/login");
        await route.fulfill({ response });
      });
    }
    await page.getByRole("button", { name: "Удалить учетную запись" }).click();
    const question = page.getByRole("dialog", { name: "Удалить учетную запись?" });
    // The first question is dismissed with Escape and must leave the account alone. The second one
    // is answered.
    await page.keyboard.press("Escape");
    await expect(question).toBeHidden();
    await page.getByRole("button", { name: "Удалить учетную запись" }).click();
    // The search is limited to the dialog, because the button behind it also begins with the word
    // "Удалить".
    await question.getByRole("button", { name: "Удалить" }).click();
    await page.waitForURL("**/login");
    await expect(page.getByText("Учетная запись удалена.")).toBeVisible();
    expect(await page.evaluate((key) => sessionStorage.getItem(key), draft)).toBeNull();
    await expect(lev.get(`/users/${ira.id}`)).rejects.toMatchObject({ status: 404 });
  });
}

test("a slider takes its value from a finger that means it, and not from one that scrolls the page", async ({
  browser,
  service,
}) => {
  // This test needs touch and a phone's viewport, so it makes its own context and has to close it
  // at the end.
  const viewport = { width: 360, height: 640 };
  const phone = { baseURL: service.origin, viewport, hasTouch: true, isMobile: true };
  const context = await browser.newContext(phone);
  const page = await context.newPage();
  await openSettings(page, await service.person("Ира"), service, "voice");
  const volume = page.getByRole("slider", { name: "Громкость звука" });
  await volume.evaluate((one) => one.scrollIntoView({ block: "center" }));
  const value = await volume.inputValue();
  const { x, y, width, height } = (await volume.boundingBox())!;
  const place = (share: number) => ({ x: x + width * share, y: y + height / 2 });
  // The finger starts on the slider at a fifth of its width and moves 30 px sideways but 200 px
  // up. That counts as scrolling, so the page must move and the value must stay.
  await drag(page, place(0.2), { x: 30, y: -200 });
  await expect.poll(async () => (await volume.boundingBox())!.y).toBeLessThan(y - 100);
  await expect(volume).toHaveValue(value);

  // The first gesture has scrolled the slider away. Centring it again brings it back to the place
  // that was measured as `x` and `y`, which `place` goes on using.
  await volume.evaluate((one) => one.scrollIntoView({ block: "center" }));
  await tap(page, place(0.5));
  await expect(volume).toHaveValue("0.5");
  // A quarter of the width to the right of the middle turns 0.5 into 0.75. The 5 px downwards are
  // the slant of a real finger and must not make it a scroll.
  await drag(page, place(0.5), { x: width * 0.25, y: 5 });
  await expect(volume).toHaveValue("0.75");
  await context.close();
});
