/*
 * Walks through registration, address confirmation, password reset and sign-in in a browser,
 * against a service that the tests can also reach directly. Accounts are put straight into that
 * service by anAccount under one shared password, and what the service mails is read back by
 * linkOfLetter, so a test goes from form to letter to form. Fields and messages are found by their
 * Russian wording, which makes the texts of the page part of what is checked. Much of the typing
 * goes to whatever has the focus, so the order of the steps matters as much as their results.
 */
import type { Page } from "@playwright/test";
import { newSecret, oneTimeCode } from "../service/accounts/oneTimeCodes";
import { hashPassword } from "../service/accounts/passwords";
import { addUser, type User } from "../service/accounts/users";
import type { RunningService } from "../service/start";
import { expect, test } from "./service";

/**
 * The registration form has to accept this one too, since the newcomer types the same password
 * that anAccount stores as a hash.
 */
const PASSWORD = "long enough";

/**
 * Skips the registration form and its letter. The given fields are spread last and so win over the
 * defaults; two calls without an e-mail of their own would ask for the same address twice. The
 * last test changes the returned user and expects the service to notice, so it has to be the
 * service's own record and not a copy.
 */
async function anAccount({ service }: RunningService, fields: Partial<User> = {}): Promise<User> {
  const passwordHash = await hashPassword(PASSWORD, service.settings.passwordCost);
  return addUser(service, {
    email: "ira@velmora.test",
    username: "Ирина",
    passwordHash,
    ...fields,
  });
}

/** The link in the newest letter, as a path of the page. */
async function linkOfLetter(page: Page): Promise<string> {
  // The first entry is taken for the newest, so the list has to come newest first. Without a
  // letter the address is empty and new URL throws, which ends the test here instead of on a wrong
  // page.
  const letters = (await (await page.request.get("/letters.json")).json()) as { link: string }[];
  const { pathname, search } = new URL(letters[0]?.link ?? "");
  return pathname + search;
}

test("an invited newcomer opens an account by keyboard and confirms the address", async ({
  page,
  service,
}) => {
  const inviter = await anAccount(service);
  // Collects console output and telemetry bodies from before the first page load, so that the last
  // check can tell whether the token of the letter got into either.
  const told: string[] = [];
  page.on("console", (message) => told.push(message.text()));
  page.on("request", (request) => {
    if (request.url().includes("/telemetry/")) told.push(request.postData() ?? "");
  });

  // The code goes into the address in lower case and is expected back as it is stored, so finding
  // the inviter must not depend on case.
  await page.goto(`/ref/${inviter.referralCode.toLowerCase()}`);
  await page.getByRole("link", { name: "Открыть web-версию" }).click();
  await expect(page.getByText(`Приглашение активировано: ${inviter.referralCode}`)).toBeVisible();

  // No field is clicked from here on. The keys reach the right places only while the form focuses
  // the e-mail by itself and Tab leads on to name, password and checkbox; Space then ticks the box
  // and Enter sends.
  await expect(page.getByLabel("Email")).toBeFocused();
  await page.keyboard.type("new@velmora.test");
  await page.keyboard.press("Tab");
  await page.keyboard.type("Новенькая");
  await page.keyboard.press("Tab");
  await page.keyboard.type(PASSWORD);
  await page.keyboard.press("Tab");
  await page.keyboard.press("Space");
  await page.keyboard.press("Enter");
  await page.waitForURL("**/verify-email?sent=1");

  const link = await linkOfLetter(page);
  // Listening starts before the link is opened, or the request could be missed. A page that
  // confirms twice for one visit would leave two entries.
  const confirmations: string[] = [];
  page.on("request", (request) => {
    if (request.url().includes("/api/auth/verify-email?")) confirmations.push(request.url());
  });
  await page.goto(link);
  await expect(
    page.getByText("Email подтвержден. Теперь можно пользоваться Velmora."),
  ).toBeVisible();
  expect(confirmations).toHaveLength(1);
  // Stands last, so that whatever the confirming page logged or reported is included. The link is
  // a path without an origin, hence the split at the question mark.
  expect(told.join()).not.toContain(new URLSearchParams(link.split("?")[1]).get("token"));
});

test("a forgotten password is replaced through the letter", async ({ page, service }) => {
  await anAccount(service);
  await page.goto("/login");
  await page.getByRole("link", { name: "Забыли пароль?" }).click();
  // The form before has an e-mail, too.
  await expect(page.getByLabel("Пароль")).toHaveCount(0);
  await page.getByLabel("Email").fill("ira@velmora.test");
  await page.keyboard.press("Enter");
  await expect(page.getByText(/^Если email существует/)).toBeVisible();

  await page.goto(await linkOfLetter(page));
  await page.getByLabel("Новый пароль").fill("another one");
  // One letter short, so the form has to refuse and lead back to the second field.
  await page.getByLabel("Повторите пароль").fill("another on");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Пароли не совпадают.")).toBeVisible();
  await expect(page.getByLabel("Повторите пароль")).toBeFocused();
  // Nothing clears the field first. The form has to select or empty the mistaken text when it
  // moves the focus, or the two attempts would be joined and differ again.
  await page.keyboard.type("another one");
  await page.keyboard.press("Enter");

  await page.waitForURL("**/login");
  await page.getByLabel("Email").fill("ira@velmora.test");
  await page.getByLabel("Пароль").fill("another one");
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");
});

test("who leaves the registration for his own account stays in that", async ({ page, service }) => {
  const { email, username } = await anAccount(service);
  let answer = (): void => {};
  const isAnswered = new Promise<void>((resolve) => (answer = resolve));
  // The service handles the registration at once, and just its answer is kept from the page until
  // answer() is called. The page may have dropped the request by then, in which case fulfilling it
  // fails and that failure is ignored.
  await page.route("**/auth/register*", async (route) => {
    const response = await route.fetch();
    await isAnswered;
    // Taken back meanwhile.
    await route.fulfill({ response }).catch(() => {});
  });
  await page.goto("/register");
  await page.getByLabel("Email").fill("new@velmora.test");
  await page.getByLabel("Имя пользователя").fill("Новенькая");
  await page.getByLabel("Пароль").fill(PASSWORD);
  await page.getByRole("checkbox").check();
  await page.keyboard.press("Enter");
  await expect(page.getByRole("button", { name: "Создаём аккаунт..." })).toBeVisible();

  await page.getByRole("link", { name: "Вход" }).click();
  // Both forms ask for the other two.
  await expect(page.getByLabel("Имя пользователя")).toHaveCount(0);
  await page.getByLabel("Email").fill(email);
  await page.getByLabel("Пароль").fill(PASSWORD);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");
  // The answer to the abandoned registration comes after the sign-in has succeeded. The reload
  // then asks for the session anew, so a page that had let the late answer change the account
  // would show the other name.
  answer();
  await page.waitForLoadState("networkidle");
  await page.reload();
  await expect(page.locator(".taskbar-own-name")).toContainText(username);
});

test("the way back from inside leads to none of the forms", async ({ page, service }) => {
  const { email } = await anAccount(service);
  await page.goto("/login");
  // Leads from the login to the registration, back, to the forgotten password and to the login
  // again, which leaves four changes of form behind before the sign-in.
  for (const name of ["Регистрация", "Войти", "Забыли пароль?", "Вход"]) {
    await page.getByRole("link", { name, exact: true }).first().click();
  }
  // The form before has an e-mail, too.
  await expect(page.getByLabel("Пароль")).toBeVisible();
  await page.getByLabel("Email").fill(email);
  await page.getByLabel("Пароль").fill(PASSWORD);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");
  // A new tab begins at about:blank. One step back reaches it only if the forms and the entry into
  // the app replaced each other in the history; a single added entry would show up here.
  await page.goBack();
  expect(page.url(), "the page of before").toBe("about:blank");
});

test("the focus follows what the sign-in asks for next", async ({ page, service }) => {
  const twoFactorSecret = newSecret();
  const user = await anAccount(service, { twoFactorSecret });
  await page.goto("/login");
  await expect(page.getByLabel("Email")).toBeFocused();
  await page.keyboard.type(user.email);
  await page.keyboard.press("Tab");
  await page.keyboard.type("wrong");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Неверный email или пароль.");
  await expect(page.getByLabel("Пароль")).toBeFocused();

  // As with the repeated password above, typing has to replace the wrong one that is still in the
  // field.
  await page.keyboard.type(PASSWORD);
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Введите код из Google Authenticator.");
  const code = page.getByLabel("Код из приложения");
  await expect(code).toBeFocused();

  // Blocks the account inside the service while the sign-in waits for its second step. The code
  // typed next is a lone digit, yet the answer has to be the block and not a complaint about the
  // code.
  user.block = { reason: "спам", until: null };
  await page.keyboard.press("1");
  await page.keyboard.press("Enter");
  const dialog = page.getByRole("dialog", { name: "Учётная запись заблокирована" });
  await expect(dialog).toContainText("спам");
  await page.keyboard.press("Escape");
  await expect(dialog).toBeHidden();
  await expect(code).toBeFocused();

  user.block = null;
  // Puts a space after the third character, so that 123456 becomes 123 456, and the sign-in has to
  // accept that. The code is computed right before its use because it depends on the time; fill
  // also removes the digit typed earlier.
  await code.fill(oneTimeCode(twoFactorSecret, Date.now()).replace(/^.../, "$& "));
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");
});
