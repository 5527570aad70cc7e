/*
 * Plays voice calls between two signed-in people, each in a browser context of their own, against
 * a test service. Each test starts from aPair, which returns only when both pages hold a ready
 * socket, so a call made at once can reach the other side. A counter put into each page wraps
 * getUserMedia, and several tests read it to see that a finished call lets go of its microphone
 * and that two voice places don't hold two at once. What the users see is read from the ringing
 * dialog and the taskbar.
 */
import type { Browser, BrowserContext, Page } from "@playwright/test";
import { aGuild } from "../service/aService.testing";
import type { Client, TestService } from "../service/aService.testing";
import type { Dialog } from "../src/core/records";
import { takeNotice } from "./hand";
import { expect, handSession, test } from "./service";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

/** Lev on the page of his dialog with Maya, and she on her home page. */
async function aPair(browser: Browser, service: TestService) {
  const people = await service.people("Лев", "Майя");
  const { id: dialogId } = await people[0].post<Dialog>(`/dm/dialog/${people[1].id}`);
  return {
    people,
    dialogId,
    lev: await openClient(browser, service, people[0], `/dm/${dialogId}`),
    maya: await openClient(browser, service, people[1], "/homepage"),
  };
}

/**
 * Separate contexts keep the two sessions apart, while further pages of one context share its
 * session, as the tablet does below. The session is handed over before the page opens, so the
 * first load is already signed in.
 */
async function openClient(
  browser: Browser,
  { origin }: TestService,
  person: Client,
  address: string,
): Promise<Page> {
  const context = await browser.newContext({ baseURL: origin, locale: "ru-RU" });
  await handSession(context, person, origin);
  return openPage(context, address);
}

/** Ends when the client can be called. */
async function openPage(context: BrowserContext, address: string): Promise<Page> {
  const page = await context.newPage();
  // Runs before the page's own scripts at every full load, so the wrapper is there before anything
  // can ask for a microphone. A later goto therefore starts the count again from zero.
  await page.addInitScript(countMicrophones);
  // The listener has to stand before goto, since the awaited frame may come while the page is
  // still loading.
  const isConnected = new Promise<void>((resolve) => {
    page.on("websocket", (line) =>
      line.on("framereceived", ({ payload }) => {
        // In Socket.IO's framing 4 marks a message and 0 a connect, so this frame tells that the
        // service has accepted the client. An open socket alone would be too early.
        if (String(payload).startsWith('40{"sid"')) resolve();
      }),
    );
  });
  await page.goto(address);
  await isConnected;
  return page;
}

interface Counting extends Window {
  /** How many microphones run now, and how many have at one time. */
  microphones: () => { now: number; most: number };
}

/**
 * Playwright sends this function to the page as text, so it can use nothing from this module at
 * run time. Counting is only a type and leaves no trace there.
 */
function countMicrophones(): void {
  // It takes the beeps of the made-up microphones for noise.
  localStorage.setItem("voiceNoiseSuppressionMode", "off");
  const tracks: MediaStreamTrack[] = [];
  // Stopped tracks stay in the list and merely cease to count, because readyState turns to
  // "ended".
  const running = (): number => tracks.filter(({ readyState }) => readyState === "live").length;
  let most = 0;
  // Taken out of its object without bind, the browser's method would throw when called.
  const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  navigator.mediaDevices.getUserMedia = async (constraints) => {
    const stream = await capture(constraints);
    tracks.push(...stream.getAudioTracks());
    // The number can only rise at a capture, so the peak is measured here alone. A second capture
    // while the first still runs makes it 2, and it stays 2 after both have stopped.
    most = Math.max(most, running());
    return stream;
  };
  (window as unknown as Counting).microphones = () => ({ now: running(), most });
}
const microphones = (page: Page) =>
  page.evaluate(() => (window as unknown as Counting).microphones());

/**
 * Without exact, a name also matches as part of a longer one, and a click on several matches
 * fails.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const taskbar = (page: Page) => page.getByRole("region", { name: "Голосовая связь подключена" });
const ringing = (page: Page) => page.getByRole("dialog", { name: "Входящий вызов" });

test("a call rings on any page, goes on on every page, and ends from the taskbar", async ({
  service,
  browser,
}) => {
  const { lev, maya, dialogId } = await aPair(browser, service);
  await button(lev, "Голосовой звонок").click();
  await expect(ringing(maya)).toContainText("Лев");
  await button(maya, "Принять").click();
  for (const page of [lev, maya]) await expect(taskbar(page)).toBeVisible();
  await expect(ringing(maya)).toBeHidden();

  await maya.getByTitle("Вернуться к звонку").click();
  await expect(maya).toHaveURL(new RegExp(`/dm/${dialogId}$`));
  await expect(button(maya, "Микрофон")).toBeVisible();
  // An overlap on the way to the dialog would have left most at 2, even if only one microphone
  // runs now.
  expect(await microphones(maya)).toEqual({ now: 1, most: 1 });

  await button(maya, "Отключиться").click();
  for (const page of [lev, maya]) {
    await expect(taskbar(page)).toBeHidden();
    // One call leaves one line in the dialog, seen alike by the caller and the called.
    await expect(page.getByText("Лев начал звонок")).toHaveCount(1);
    expect(await microphones(page)).toMatchObject({ now: 0 });
  }
});

test("a call that is declined lets nobody ring on, and the next one rings again", async ({
  service,
  browser,
}) => {
  const { lev, maya, dialogId } = await aPair(browser, service);
  // A second page of the same person, already at the dialog, so one call has to ring in two
  // places.
  const tablet = await openPage(maya.context(), `/dm/${dialogId}`);
  // Locators look for their button only when used, so both can be made before anything rings. The
  // first round declines on the home page, the second on the tablet, and each time both must fall
  // silent.
  for (const decline of [button(maya, "Отклонить"), button(tablet, "Отклонить")]) {
    await button(lev, "Голосовой звонок").click();
    await expect(button(tablet, "Принять")).toBeVisible();
    await expect(ringing(maya)).toBeVisible();
    await decline.click();
    for (const page of [maya, tablet]) await expect(button(page, "Принять")).toBeHidden();
    await expect(button(lev, "Голосовой звонок")).toBeVisible();
    await takeNotice(lev);
  }
  // Also where something lies over the place of the call.
  await tablet.getByRole("heading", { name: "Диалог с Лев" }).getByRole("button").click();
  await button(lev, "Голосовой звонок").click();
  await button(tablet, "Отклонить").click();
  await expect(button(tablet, "Принять")).toBeHidden();
  await tablet.keyboard.press("Escape");
  // Calls of one person within moments of each other are one line.
  await expect(tablet.getByText("Вы пропустили звонок от Лев").first()).toBeVisible();
  // Ringing and declining must not touch the microphone, so even the peak is 0.
  expect(await microphones(maya)).toEqual({ now: 0, most: 0 });
});

test("a call and a server's voice room take turns, with one microphone", async ({
  service,
  browser,
}) => {
  const { lev, maya, people, dialogId } = await aPair(browser, service);
  const guild = await aGuild(...people);
  await lev.goto(`/guilds/${guild.id}`);
  await lev.getByRole("link", { name: "Голосовой" }).click();
  await expect(taskbar(lev)).toContainText("Сад");
  await maya.goto(`/dm/${dialogId}`);
  await button(maya, "Голосовой звонок").click();
  await button(lev, "Принять").click();
  await expect(taskbar(lev)).toContainText("Майя");
  // Polling can't hide an overlap here: most never falls within a page load, so once it was 2 this
  // would never match.
  await expect.poll(() => microphones(lev)).toEqual({ now: 1, most: 1 });

  // The room has gone from its page, which leads back to it.
  await button(lev, "Подключиться").click();
  await expect(taskbar(lev)).toContainText("Сад");
  // Going back to the room ends the call for Maya as well, who would otherwise sit in it alone.
  await expect(taskbar(maya)).toBeHidden();
  await expect.poll(() => microphones(lev)).toEqual({ now: 1, most: 1 });
});

test("who signs out leaves nobody waiting in the call", async ({ service, browser }) => {
  const { lev, maya } = await aPair(browser, service);
  await button(lev, "Голосовой звонок").click();
  await button(maya, "Принять").click();
  for (const page of [lev, maya]) await expect(taskbar(page)).toBeVisible();
  await button(maya, "Выйти").click();
  // Sooner than the service gives up somebody whose line was cut.
  await expect(taskbar(lev)).toBeHidden({ timeout: 12_000 });
});

test("a page from before a deployment can still be called", async ({ service, browser }) => {
  const { lev, maya } = await aPair(browser, service);
  // Waits until the page has fetched the call's code by itself, before anybody calls.
  await maya.waitForFunction(() =>
    performance.getEntriesByType("resource").some(({ name }) => name.includes("OpenCall")),
  );
  await maya.waitForLoadState("networkidle");
  // From here on, whatever Maya's page asks for anew under assets is gone, so the call has to open
  // from what it already holds. Lev's page is not affected.
  await maya.route("**/assets/**", (route) => route.fulfill({ status: 404 }));
  await button(lev, "Голосовой звонок").click();
  await button(maya, "Принять").click();
  await expect(taskbar(maya)).toBeVisible();
});
