/*
 * Checks when a session lasts, ends or passes to another user, across lost connections, failing
 * calls and several tabs. Tabs of one context share their cookies, so a sign-in or sign-out in one
 * has to show in the others. Failures are staged with routes: those set on the context meet every
 * tab, those set on a page only that page. Listeners and routes are put in place before the step
 * that sets them off, otherwise the event could slip by.
 */
import type { Route } from "@playwright/test";
import { press, takeNotice } from "./hand";
import { expect, handSession, signIn, test } from "./service";

test("a lost connection keeps the user, a session ended elsewhere signs out", async ({
  context,
  page,
}) => {
  // Requests of the context share its cookies with the pages, so registering here also signs the
  // page in.
  await context.request.post("/api/auth/register", {
    data: { email: "new@velmora.test", username: "Новенькая", password: "long enough" },
  });
  let connections = 0;
  // A connection counts from its first received frame, once per socket; one that opens and stays
  // silent isn't counted.
  page.on("websocket", (gateway) => gateway.once("framereceived", () => (connections += 1)));
  await page.goto("/homepage");
  await expect.poll(() => connections).toBe(1);

  await context.setOffline(true);
  const refused = page.waitForEvent("requestfailed", (request) => request.url().endsWith("/me"));
  // Focus makes the client ask for the user again, and offline that request has to fail.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await refused;
  // Back online only after the failure has been seen, or the request might succeed and the test
  // would prove nothing.
  await context.setOffline(false);
  await expect.poll(() => connections).toBe(2);
  expect(new URL(page.url()).pathname).toBe("/homepage");

  const cookies = await context.cookies();
  const token = cookies.find(({ name }) => name === "csrf_token")?.value ?? "";
  // The sign-out goes past the page, which has to learn of it by itself. The token from the cookie
  // is repeated in the header.
  await context.request.post("/api/auth/logout", { headers: { "X-CSRF-Token": token } });
  await page.waitForURL("**/login");
});

test("a page waits for a failing service, and a sign-out that the service misses holds all the same", async ({
  context,
  page,
  service,
}) => {
  await handSession(context, await service.person("Ира"), service.origin);
  await context.route("**/api/**", (route) => route.fulfill({ status: 503 }));
  await page.goto("/settings?section=1");
  await expect(page.getByRole("heading", { name: "Сервис не отвечает" })).toBeVisible();
  await context.unroute("**/api/**");
  // Nothing is pressed or reloaded here: the page must recover on its own once calls get through,
  // and keep its address with the section.
  await expect(page.getByTitle("Выйти")).toBeVisible();
  expect(page.url()).toMatch(/\/settings\?section=1$/);

  const otherTab = await context.newPage();
  await otherTab.goto("/homepage");
  // Set on the context, so neither tab can reach the service and the sign-out is never heard
  // there.
  await context.route("**/api/**", (route) => route.abort());
  await page.getByTitle("Выйти").click();
  await page.waitForURL("**/login");
  await otherTab.waitForURL("**/login");
  await context.unroute("**/api/**");
  // With the service reachable again, a fresh load must still end at the form; the old session may
  // not come back to life.
  await otherTab.goto("/homepage");
  await otherTab.waitForURL("**/login");
  await expect.poll(async () => (await context.cookies()).length).toBe(0);
});

test("a part of the client that can't be had reloads the page once, and comes when it is there again", async ({
  context,
  page,
}) => {
  await signIn(page, "boris@velmora.test", "velmora-demo");
  let loads = 0;
  // Counting starts after the sign-in, so loading the form isn't included; the one load expected
  // below is the client's own reload.
  page.on("load", () => (loads += 1));
  const part = /SettingsPage.*\.js/;
  let refusals = 0;
  await context.route(part, (route) => {
    refusals += 1;
    return route.fulfill({ status: 404 });
  });
  await page.getByTitle("Настройки").click();
  const again = page.getByRole("button", { name: "Повторить", exact: true });
  await expect.poll(() => loads).toBe(1);
  await expect(again).toBeVisible();
  // How many requests were refused so far isn't fixed, so the press is measured against the count
  // just before it: after 2, there must be a third.
  const before = refusals;
  await again.click();
  await expect.poll(() => refusals).toBeGreaterThan(before);
  await expect(again, "it is still away").toBeVisible();
  await context.unroute(part);
  const settings = page.getByRole("heading", { name: "Управление профилем" });
  await takeNotice(page);
  // Where the gateway connects only now, it comes without a press.
  await again.or(settings).click();
  await expect(settings).toBeVisible();
  // Still 1: the part arrived without another reload.
  expect(loads).toBe(1);
});

test("who signs in in a second tab is the user of the first one too, and no way back leads to the form", async ({
  context,
  page,
}) => {
  await page.goto("/support");
  await page.waitForURL("**/login");
  await signIn(page, "boris@velmora.test", "velmora-demo");
  const own = page.locator(".taskbar");
  await expect(own).toContainText("Борис");
  const otherTab = await context.newPage();
  // The second tab shares the cookies, so Anna's session replaces that of Борис, and the first tab
  // must follow untouched.
  await signIn(otherTab, "anna@velmora.test", "velmora-demo");
  await expect(own).toContainText("Анна");
  await expect(own).not.toContainText("Борис");

  await otherTab.getByTitle("Настройки", { exact: true }).click();
  await otherTab.goBack();
  expect(new URL(otherTab.url()).pathname).toBe("/homepage");
  // The history should hold the blank page, the homepage and the settings. Had the form kept an
  // entry of its own, this step would land on it.
  await otherTab.goBack();
  expect(otherTab.url(), "the page of before").toBe("about:blank");
});

test("nothing that one user has begun goes on in the name of the next", async ({
  page,
  service,
}) => {
  await handSession(page.context(), await service.person("Ира"), service.origin);
  await page.goto("/settings?section=profile");
  // Does nothing until the upload arrives; the route then puts in the function that answers it.
  let answer = (): void => {};
  await page.route("**/users/me/avatar?*", (route) => {
    answer = () => void route.fulfill({ json: {} });
  });
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Загрузить аватар" }).click();
  await (await chooser).setFiles("public/logo.png");
  await page.getByLabel("Nickname").fill("Ирина");
  const uploaded = page.waitForRequest("**/users/me/avatar?*");
  await page.keyboard.press("Enter");
  // The upload must be under way before the sign-out, otherwise there would be nothing left over
  // to go on.
  await uploaded;

  await page.getByTitle("Выйти").click();
  // Filled in by hand because signIn begins with page.goto, which would load the client anew and
  // drop the work that is being tested.
  await page.getByLabel("Email").fill("boris@velmora.test");
  await page.getByLabel("Пароль", { exact: true }).fill("velmora-demo");
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");
  // Her upload is answered only now, with his session in the cookies; a save that followed it
  // would put "Ирина" into his profile.
  answer();
  // By the time that he has looked at his own profile, hers would have been saved over it.
  await page.getByTitle("Настройки").click();
  await expect(page.getByLabel("Nickname")).toHaveValue(/^Борис/);
  // The reload takes the name from the service, so a wrong save can't hide behind what the form
  // still held.
  await page.reload();
  await expect(page.getByLabel("Nickname")).toHaveValue(/^Борис/);
});

test("of two quick choices of a status the last one stays, however late the first one is answered", async ({
  context,
  page,
  service,
}) => {
  await handSession(context, await service.person("Ира"), service.origin);
  const otherTab = await context.newPage();
  for (const tab of [page, otherTab]) await tab.goto("/homepage");
  const heldBack: Route[] = [];
  // Holds back the first request alone; with times at 1, a later one passes straight through.
  await page.route("**/users/me/status?*", (route) => void heldBack.push(route), { times: 1 });
  for (const status of ["Нет на месте", "Не беспокоить"]) {
    await press(page, page.getByRole("button", { name: "Выбрать статус" }));
    await press(page, page.getByRole("button", { name: status }));
  }
  await takeNotice(page);
  // The fetch sends the held request to the service only here, after both choices were made, and
  // then hands the real answer to the page.
  await heldBack[0]!.fulfill({ response: await heldBack[0]!.fetch() });
  // Read in the other tab, whose requests were never held, so it shows what the service passed on
  // and not what the first page assumes.
  const shown = otherTab.locator(".taskbar-own-status");
  await expect(shown).toHaveText("Не беспокоить");
  await otherTab.reload();
  await expect(shown).toHaveText("Не беспокоить");
});

test("a sign-in leads in wherever the form waits", async ({ context, page }) => {
  const otherTab = await context.newPage();
  for (const tab of [page, otherTab]) {
    await tab.goto("/homepage");
    await tab.waitForURL("**/login");
  }
  await signIn(page, "anna@velmora.test", "velmora-demo");
  // The second tab is not touched after it reached the form; it has to notice the new session
  // itself.
  await expect(otherTab.locator(".taskbar")).toContainText("Анна");
});
