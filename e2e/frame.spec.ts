/*
 * Measures the frame around the pages and what lies over them, from a phone's width to a
 * desktop's: what is loaded and drawn first, where bars, menus and windows end, and where a page
 * is scrolled to. A phone's keyboard is played by making the window lower. Boxes are counted in
 * pixels from the top left of the window, so `y + height` is a lower edge and `x + width` a right
 * one. Tests use accounts that exist beforehand, or people made for the occasion where their
 * servers or calls matter.
 */
import { gzipSync } from "node:zlib";
import { aGuild } from "../service/aService.testing";
import type { Dialog } from "../src/core/records";
import { inDesktopShell } from "./desktopShell";
import { expect, handSession, signIn, test } from "./service";

/** What a new visitor waits for before the sign-in can be used. */
const SIGN_IN_BUDGET = 150 * 1024;

test("the sign-in comes without the signed-in part of the client", async ({ page }) => {
  // The listener must stand before the page is opened. It keeps promises, as a body may still be
  // arriving when the response is announced.
  const scripts: Promise<Buffer>[] = [];
  page.on("response", (response) => {
    if (response.request().resourceType() === "script") scripts.push(response.body());
  });
  // Waits until the network is quiet, so that scripts fetched late are counted too.
  await page.goto("/login", { waitUntil: "networkidle" });
  await expect(page.getByRole("button", { name: "Войти" })).toBeEnabled();
  await expect(page.locator("html"), "screen readers read it as it is").toHaveAttribute(
    "lang",
    "ru",
  );
  // Each script is packed by itself, as it would be on its way, and the sum must stay under 150 ×
  // 1024 = 153,600 bytes.
  const sizes = (await Promise.all(scripts)).map((script) => gzipSync(script).length);
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThan(SIGN_IN_BUDGET);
});

test("the frame and its page appear together, after at most one loading page", async ({ page }) => {
  await page.addInitScript(() => {
    // The script runs anew in each document, so the record starts empty whenever a page is loaded.
    const drawn: string[] = [];
    Object.assign(window, { drawn });
    new MutationObserver((changes) => {
      // Only the roots of what is inserted are listed here. A loading page inside the frame would
      // not appear by itself, which is why the frame is searched for one.
      for (const node of changes.flatMap((change) => [...change.addedNodes])) {
        if (!(node instanceof Element)) continue;
        if (node.matches(".loading-page")) drawn.push("loading");
        if (node.matches(".app-shell")) {
          drawn.push(node.querySelector(".loading-page") ? "frame without its page" : "frame");
        }
      }
    }).observe(document, { childList: true, subtree: true });
  });
  const drawn = () => page.evaluate(() => (window as unknown as { drawn: string[] }).drawn);

  await signIn(page, "boris@velmora.test", "velmora-demo");
  await expect(page.getByTitle("Выйти")).toBeVisible();
  // Allows "loading then frame" or "frame" alone. A second loading page, or a frame that came
  // without its page, would break the pattern.
  expect((await drawn()).join(" then ")).toMatch(/^(loading then )?frame$/);
  // The frame is fetched beside the question who is signed in, and may come later than the answer.
  const answer = page.waitForResponse("**/api/auth/me");
  await page.route(/AppLayout.*\.js/, async (route) => {
    await answer;
    await route.continue();
  });
  await page.goto("/settings");
  await expect(page.getByTitle("Выйти")).toBeVisible();
  // A new document, so only this load is recorded: one loading page, held until the late script is
  // there, and then the whole frame.
  expect(await drawn()).toEqual(["loading", "frame"]);
});

test("the taskbar's menus open above it, and the phone has a bar of its own", async ({ page }) => {
  // 721 is the narrowest width that still has the taskbar; at 720, further down, the phone's bar
  // takes its place.
  await page.setViewportSize({ width: 721, height: 700 });
  await signIn(page, "boris@velmora.test", "velmora-demo");
  const bar = await page.locator(".taskbar").boundingBox();
  for (const opener of ["Добавить быстрый доступ", "Выбрать статус"]) {
    await page.getByRole("button", { name: opener }).click();
    const menu = await page.locator(".taskbar-popup").boundingBox();
    // The menu's lower edge must lie above the bar's upper one, and the next two lines keep it
    // between the window's sides.
    expect(menu!.y + menu!.height).toBeLessThan(bar!.y);
    expect(menu!.x).toBeGreaterThanOrEqual(0);
    expect(menu!.x + menu!.width).toBeLessThanOrEqual(721);
    await page.keyboard.press("Escape");
    // Escape must give the focus back to the button that opened the menu, or whoever uses keys
    // would lose his place.
    await expect(page.getByRole("button", { name: opener })).toBeFocused();
  }

  await page.setViewportSize({ width: 720, height: 700 });
  await expect(page.getByTitle("Чаты")).toBeVisible();
  await expect(page.locator(".taskbar")).toHaveCount(0);
});

test("where the keyboard makes a phone's window lower, the bar leaves its room to who writes", async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await signIn(page, "boris@velmora.test", "velmora-demo");
  await page.goto("/support");
  await page.getByLabel("Описание").focus();
  const bar = page.locator(".mobile-nav");
  await expect(bar).toBeVisible();
  // 360 pixels lower with the focus in a field, as when a keyboard comes up.
  await page.setViewportSize({ width: 390, height: 440 });
  await expect(bar).toBeHidden();
  await expect(page.getByLabel("Описание")).toBeInViewport({ ratio: 0.9 });
  // The focus leaves the field while the window is still low. The bar must wait for the height to
  // return and not for the focus to go.
  await page.getByRole("button", { name: "Обновить" }).focus();
  await expect(bar, "until the keyboard has gone").toBeHidden();
  await page.setViewportSize({ width: 390, height: 800 });
  await expect(bar).toBeVisible();
});

test("on a phone each page begins at its top, and back one is where one was", async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 600 });
  await signIn(page, "anna@velmora.test", "velmora-demo");
  // Reads how far the window itself is scrolled, so these pages must scroll as a whole and not in
  // an inner box.
  const place = () => page.evaluate(() => window.scrollY);
  await page.getByRole("button", { name: "Настройки", exact: true }).click();
  await expect(page.locator(".account-page")).toBeVisible();
  await page.mouse.wheel(0, 500);
  await expect.poll(place).toBe(500);
  // It is there at once: a page that still loads would be too short to begin elsewhere.
  await page.getByRole("button", { name: "Главная", exact: true }).click();
  await expect(page.locator(".account-page")).toBeHidden();
  // Read once instead of polled: the new page must already be at its top when the old one has
  // gone.
  expect(await place()).toBe(0);
  await page.goBack();
  await expect.poll(place).toBe(500);

  // The settings are open already and scrolled to 500. Choosing them again goes to the top, but
  // must add no step to the history, so that a single step back leads to the homepage.
  await page.getByRole("button", { name: "Настройки", exact: true }).click();
  await expect.poll(place, "chosen once more").toBe(0);
  await page.goBack();
  await expect(page, "by one step").toHaveURL(/homepage$/);

  // Also where a page reads its list anew, however long that takes.
  await page.getByRole("button", { name: "Серверы", exact: true }).click();
  const server = page.locator(".directory").getByText("Чай и код");
  await server.scrollIntoViewIfNeeded();
  // How far down this server lies depends on the list, so the place is measured; the check that it
  // isn't 0 makes sure there is something to return to.
  const left = await place();
  expect(left).toBeGreaterThan(0);
  await server.click();
  await page.waitForURL(/\/guilds\/\d+$/);
  // Holds the list back for half a second. Until it is there the page may be too short for the old
  // place, so scrolling just once at the return would not be enough.
  await page.route("**/api/guilds", async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500));
    await route.continue();
  });
  await page.goBack();
  await expect(server).toBeVisible();
  await expect.poll(place).toBe(left);
});

test("on a phone held sideways the taskbar leaves the room beside the keyboard to the messages", async ({
  browser,
  service,
}) => {
  const viewport = { width: 844, height: 390 };
  // Touch is settled when a context is made, so this test makes one of its own and closes it at
  // the end.
  const context = await browser.newContext({ baseURL: service.origin, viewport, hasTouch: true });
  const page = await context.newPage();
  await signIn(page, "boris@velmora.test", "velmora-demo");
  await page.goto("/guilds/1");
  const field = page.locator(".composer textarea");
  // Twenty lines let the field grow as high as it is allowed to.
  await field.fill("строка\n".repeat(20));
  await expect(page.locator(".taskbar")).toBeVisible();
  await page.setViewportSize({ ...viewport, height: 190 });
  await expect(page.locator(".taskbar")).toBeHidden();
  // A trial goes through the checks of a click without pressing, so it fails if something covers
  // the button.
  await page.getByRole("button", { name: "Отправить" }).click({ trial: true });
  const { y, height } = (await page.locator(".composer").boundingBox())!;
  // With 190 pixels left, the field must end within them and take fewer than 100, which leaves
  // over 90 for what lies above it.
  expect(y + height).toBeLessThanOrEqual(190);
  expect(height, "some of the messages stay in sight").toBeLessThan(100);
  // Turned upright the window is 480 high, far more than before, and yet the keyboard is still up.
  // A larger height alone must not bring the bar back.
  await page.setViewportSize({ width: 390, height: 480 });
  await expect(page.locator(".mobile-nav"), "turned with its keyboard").toBeHidden();
  await page.setViewportSize({ ...viewport, height: 190 });
  await expect(page.locator(".taskbar"), "and back").toBeHidden();

  await page.setViewportSize(viewport);
  await page.getByRole("button", { name: "Добавить быстрый доступ" }).click();
  await page.getByRole("button", { name: "Закрепить друга" }).click();
  // The window for pinning a friend was opened at full height and must remain usable when the
  // keyboard takes 200 pixels.
  await page.setViewportSize({ ...viewport, height: 190 });
  await page.getByPlaceholder("Поиск друга").fill("Анна");
  await page.getByRole("button", { name: /^Анна/ }).click();
  await expect(page.getByText("Уже закреплено")).toBeVisible();
  await context.close();
});

test("neither a notch nor the phone's own bars cover anything that is pressed", async ({
  page,
  context,
}) => {
  const devTools = await context.newCDPSession(page);
  // Sets the size and the insets together, since a notch that is on top when the phone is upright
  // is at the side when it is turned.
  const hold = async (width: number, height: number, insets: Partial<Record<string, number>>) => {
    await page.setViewportSize({ width, height });
    await devTools.send("Emulation.setSafeAreaInsetsOverride", { insets });
  };
  await signIn(page, "boris@velmora.test", "velmora-demo");
  await hold(390, 844, { top: 47, bottom: 34 });
  await page.goto("/guilds/1");
  const channels = (await page.getByRole("button", { name: "Каналы" }).boundingBox())!;
  expect(channels.y).toBeGreaterThanOrEqual(47);
  const bar = (await page.locator(".mobile-nav").boundingBox())!;
  // The lowest 34 pixels belong to the phone, so the bar has to end at 810 or above.
  expect(bar.y + bar.height).toBeLessThanOrEqual(844 - 34);

  // Turned sideways, what is pressed has to lie between 47 and 844 − 47 = 797 across, and end at
  // 369 or above.
  await hold(844, 390, { left: 47, right: 47, bottom: 21 });
  for (const part of [".guild-plane", ".taskbar"]) {
    const { x, y, width, height } = (await page.locator(part).boundingBox())!;
    expect(x).toBeGreaterThanOrEqual(47);
    expect(x + width).toBeLessThanOrEqual(844 - 47);
    expect(y + height).toBeLessThanOrEqual(390 - 21);
  }
});

test("the way out of a window that is longer than the screen stays in sight", async ({
  page,
  context,
  service,
}) => {
  const ira = await service.person("Ира");
  // Twelve servers make the window's list longer than a screen of 640.
  for (let number = 1; number <= 12; number += 1) {
    await ira.post("/guilds", { name: `Сервер ${number}` });
  }
  await handSession(context, ira, service.origin);
  await page.setViewportSize({ width: 360, height: 640 });
  await page.goto("/homepage");
  await page.getByRole("button", { name: "Подключиться" }).first().click();
  const picker = page.getByRole("dialog");
  // Going to the last entry scrolls the list down, after which the closing button must not have
  // been carried off above the upper edge.
  await picker.getByText("Сервер 12").scrollIntoViewIfNeeded();
  const close = picker.getByRole("button", { name: "Закрыть" });
  expect((await close.boundingBox())!.y).toBeGreaterThanOrEqual(0);
  await close.click();
  await expect(picker).toBeHidden();
});

test("on a small phone a menu opens whole, and a window's answer stays in sight beside the keyboard", async ({
  browser,
  service,
}) => {
  const viewport = { width: 360, height: 640 };
  // `tap` needs a context with touch, and `isMobile` makes the browser heed the page's own
  // viewport settings.
  const phone = { baseURL: service.origin, viewport, hasTouch: true, isMobile: true };
  const context = await browser.newContext(phone);
  const page = await context.newPage();
  await signIn(page, "boris@velmora.test", "velmora-demo");
  await page.locator(".home-mood .mood-button").tap();
  // The last emoji is the likeliest to be cut off; the trial shows that nothing covers it, and the
  // ratio that it is in view whole.
  await page.locator(".mood-emoji").last().click({ trial: true });
  await expect(page.locator(".mood-emoji").last()).toBeInViewport({ ratio: 1 });

  await page.goto("/store");
  await page.getByRole("button", { name: "Пополнить" }).first().tap();
  const field = page.getByRole("dialog").getByRole("textbox");
  await field.tap();
  // 300 pixels go to the keyboard, and both the field and the button that answers have to fit into
  // the 340 left.
  await page.setViewportSize({ ...viewport, height: 340 });
  await expect(field).toBeInViewport({ ratio: 1 });
  const answer = page.getByRole("button", { name: "Перейти к оплате" });
  await expect(answer).toBeInViewport({ ratio: 1 });

  // Low and wide, where there is an incentive to make things small: the closing button must still
  // be 44 high.
  await page.setViewportSize({ width: 740, height: 340 });
  const close = await page.getByRole("button", { name: "Закрыть" }).boundingBox();
  expect(close!.height, "as high as a finger").toBeGreaterThanOrEqual(44);
  await context.close();
});

test("a server's settings are left from wherever one has scrolled to on a phone", async ({
  page,
}) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await signIn(page, "anna@velmora.test", "velmora-demo");
  await page.goto("/guilds/1");
  await page.getByRole("button", { name: "Каналы" }).click();
  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Настройки" }).click();
  const settings = page.locator(".settings-cover");
  // The last entry of the navigation is the farthest one to reach, and choosing it must mark it as
  // the current one.
  const last = settings.getByRole("navigation").getByRole("button").last();
  await last.click();
  await expect(last).toHaveAttribute("aria-current", "page");
  // Goes to the very bottom of the settings, from where the way out must still work.
  await settings.evaluate((one) => one.scrollTo(0, one.scrollHeight));
  await settings.getByRole("button", { name: "Закрыть" }).click();
  await expect(settings).toBeHidden();
});

test("a finger finds letters in every field that no phone zooms in on", async ({
  browser,
  service,
}) => {
  const context = await browser.newContext({ baseURL: service.origin, hasTouch: true });
  const page = await context.newPage();
  const smallest = () =>
    page.locator("input, textarea, select").evaluateAll((fields) => {
      // A computed size reads "16px", and `parseFloat` takes the number from it. With no field at
      // all the minimum would be Infinity, so an empty page can't pass.
      const sizes = fields.map((field) => Number.parseFloat(getComputedStyle(field).fontSize));
      return Math.min(...sizes);
    });
  await page.goto("/register");
  await expect(page.getByLabel("Email")).toBeVisible();
  // Safari on phones zooms in on a field whose letters are smaller than 16 pixels, so the smallest
  // must not be below that.
  expect(await smallest()).toBe(16);
  await signIn(page, "anna@velmora.test", "velmora-demo");
  for (const path of ["/guilds/1", "/settings", "/support", "/apanel"]) {
    await page.goto(path);
    // The fields come with the page's content, and measuring doesn't wait for them.
    await expect(page.locator("input, textarea").first()).toBeAttached();
    expect(await smallest(), path).toBe(16);
  }
  await context.close();
});

test("in the colours of somebody's system one sees what is chosen and what is on", async ({
  page,
}) => {
  // In forced colours the system's palette replaces the page's backgrounds, so what is chosen has
  // to be told by an outline or a border.
  await page.emulateMedia({ forcedColors: "active" });
  await signIn(page, "boris@velmora.test", "velmora-demo");
  await page.goto("/settings");
  const entry = page.getByRole("button", { name: "Конфиденциальность" });
  await entry.click();
  await expect(entry).toHaveCSS("outline-width", "2px");
  const on = page.getByRole("switch", { checked: true }).first();
  // Read before the click: the locator is looked up again at each use, and afterwards it would
  // find another switch that is on.
  const colour = await on.evaluate((one) => getComputedStyle(one).backgroundColor);
  await on.click();
  const off = page.getByRole("switch", { checked: false }).first();
  await expect(off).toHaveCSS("border-width", "1px");
  // A switch that is off must differ from one that is on in its background too, even with the
  // system's few colours.
  await expect(off).not.toHaveCSS("background-color", colour);
});

test("a name that runs from right to left is cut at its end", async ({
  page,
  context,
  service,
}) => {
  const ira = await service.person("Ира");
  await ira.post("/guilds", { name: "שלום עולם אני כאן ומחכה לך" });
  await handSession(context, ira, service.origin);
  await page.setViewportSize({ width: 360, height: 700 });
  await page.goto("/homepage");
  const name = page.locator(".row-title", { hasText: "שלום" }).first();
  // Too narrow for the name, so that it has to be cut somewhere.
  await name.evaluate((one) => Object.assign(one.style, { width: "80px" }));
  // Draws a range round the first letter and compares its box with the name's. In Hebrew the first
  // letter stands at the right, so a cut at the wrong side would push it out. The extra pixel
  // allows for rounding.
  const isBeginningShown = await name.evaluate((one) => {
    const letter = document.createRange();
    letter.setStart(one.firstChild!, 0);
    letter.setEnd(one.firstChild!, 1);
    const [seen, box] = [letter.getBoundingClientRect(), one.getBoundingClientRect()];
    return seen.left >= box.left && seen.right <= box.right + 1;
  });
  expect(isBeginningShown).toBe(true);
});

test("the pointer goes from one entry with entries of its own to the next", async ({ page }) => {
  // What fades away is in the way for as long as it does.
  await page.emulateMedia({ reducedMotion: "no-preference" });
  await signIn(page, "anna@velmora.test", "velmora-demo");
  await page.goto("/apanel");
  const entry = (name: string) => page.getByRole("button", { name, exact: true });
  await entry("Игры").hover();
  await expect(entry("Список игр")).toBeVisible();
  // Measured while the first entry's list is open, because the pointer is then moved by
  // coordinates.
  const next = (await entry("Обратная связь").boundingBox())!;
  // Moves in three steps, as a hand would, so that the open list notices the pointer leaving.
  // Unlike a locator's click, a press by coordinates waits for nothing that is in the way.
  await page.mouse.move(next.x + 60, next.y + 8, { steps: 3 });
  await page.mouse.click(next.x + 60, next.y + 8);
  await expect(page).toHaveURL(/tab=support/);
  await expect(entry("Список игр")).toBeHidden();
});

test("the news of a new version covers no button, however long it stays", async ({ page }) => {
  // Has to come before the sign-in, as the shell is put in place when a document loads. Its answer
  // makes the client believe that a new version is ready.
  await inDesktopShell(page, { getUpdateStatus: { status: "ready", version: "2.1" } });
  await signIn(page, "boris@velmora.test", "velmora-demo");
  for (const [width, path] of [
    [1000, "/guilds/1"],
    [390, "/guilds/1"],
    [390, "/dm"],
  ] as const) {
    await page.setViewportSize({ width, height: 800 });
    await page.goto(path);
    const banner = page.locator(".update-banner__content");
    await expect(banner).toContainText("v2.1");
    // The uppermost button or link of the page is the one that a banner at the top would cover
    // first.
    const top = page.locator(".page-shell :is(button, a)").filter({ visible: true }).first();
    // Fails if the banner lies over it. The button that folds the banner is tried in the same way,
    // so neither may cover the other.
    await top.click({ trial: true });
    await page.getByRole("button", { name: "Свернуть" }).click({ trial: true });
    // The banner's lower edge is taken once, and the page's first button must come to lie at it or
    // below.
    const { y, height } = (await banner.boundingBox())!;
    // The page is still being drawn.
    await expect.poll(async () => (await top.boundingBox())?.y).toBeGreaterThanOrEqual(y + height);
  }
});

test("a ringing phone leaves the message field free, and the keyboard in the dialog after the answer", async ({
  page,
  context,
  service,
}) => {
  const [boris, ira] = await service.people("Борис", "Ира");
  const guild = await aGuild(boris, ira);
  const { id: dialogId } = await boris.post<Dialog>(`/dm/dialog/${ira.id}`);
  // Boris calls by his connection alone, without a page.
  const gateway = await boris.connect();
  await handSession(context, ira, service.origin);
  await page.setViewportSize({ width: 390, height: 700 });
  await page.goto(`/guilds/${guild.id}`);
  await expect(page.locator(".composer")).toBeVisible();
  // The call is told to whoever is connected, so it must not be sent before Ira's page is.
  await expect.poll(() => service.service.gateway.connectedUserIds().has(ira.id)).toBe(true);
  gateway.emit("dm.voice.invite", { dialogId, callType: "audio", callId: "1" });

  const wayBack = page.getByText("Вернуться к звонку");
  await expect(wayBack).toBeVisible();
  // Taken at the same time, so that they belong to one state of the page. From top to bottom the
  // order has to be field, prompt, bar, with none reaching into the next.
  const [field, prompt, bar] = await Promise.all(
    [".composer", ".return-to-call", ".mobile-nav"].map((part) => page.locator(part).boundingBox()),
  );
  expect(field!.y + field!.height).toBeLessThanOrEqual(prompt!.y);
  expect(prompt!.y + prompt!.height).toBeLessThanOrEqual(bar!.y);

  // Changes the address within the running client. `pushState` tells nobody, so the event is sent
  // by hand; `goto` would load the page anew and drop what it knows of the call.
  await page.evaluate((path) => {
    history.pushState(null, "", path);
    dispatchEvent(new PopStateEvent("popstate"));
  }, `/dm/${dialogId}`);
  const panel = page.locator(".dm-call-inline");
  const decline = panel.getByRole("button", { name: "Отклонить" });
  // What has just come up takes no press yet.
  await expect(decline).toHaveCSS("pointer-events", "auto");
  // Declined by key, so the focus is on a button that vanishes with the panel. It has to pass to
  // the middle of the dialog and not be lost.
  await decline.press("Enter");
  await expect(wayBack).toBeHidden();
  await expect(page.locator(".dm-center")).toBeFocused();
});
