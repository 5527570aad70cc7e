/*
 * Drives the voice section of the settings through a browser and judges it by its outside effects.
 * The first test wraps `getUserMedia` before the page loads, so that it can count live capture
 * tracks and hold a capture back. The second starts a talk of two people, changes settings on one
 * side and reads on the other side whether the voice still arrives. There the settings must be
 * reached without a reload, since the talk lives in the page.
 */
import type { Page } from "@playwright/test";
import { expect, handSession, test } from "./service";
import { aTalkOfTwo, hears, sees, tile } from "./voice/guildPage";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

/** Without leaving the page, as a link does it: a talk goes on. */
async function goTo(page: Page, address: string): Promise<void> {
  await page.evaluate((path) => {
    // `pushState` changes the address but fires no `popstate`, so the event is dispatched by hand
    // to tell the page that it has moved.
    history.pushState(null, "", path);
    dispatchEvent(new PopStateEvent("popstate"));
  }, address);
}

test("microphone and camera are checked, and closed with the section", async ({
  page,
  service,
}) => {
  // Notes what is open, and keeps a device back when the test says so.
  await page.addInitScript(() => {
    // Tracks are added and not taken out again. A stopped track drops out of the count because its
    // `readyState` is no longer "live".
    const open: MediaStreamTrack[] = [];
    const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    Object.assign(window, {
      delayMs: 0,
      openDevices: () => open.filter(({ readyState }) => readyState === "live").length,
    });
    navigator.mediaDevices.getUserMedia = async (constraints) => {
      // The delay is read anew at each call, so a value set later through `window` takes effect
      // without a reload.
      await new Promise((go) => setTimeout(go, (window as unknown as { delayMs: number }).delayMs));
      const stream = await capture(constraints);
      open.push(...stream.getTracks());
      return stream;
    };
  });
  const openDevices = () =>
    page.evaluate(() => (window as unknown as { openDevices: () => number }).openDevices());
  await handSession(page.context(), await service.person("Ира"), service.origin);
  await page.goto("/settings?section=voice");

  await page.getByRole("button", { name: "Проверить микрофон" }).click();
  const level = () =>
    page
      .locator(".account-level-bar")
      .evaluate((bar) => Number(getComputedStyle(bar).getPropertyValue("--progress")));
  await expect.poll(openDevices).toBe(1);
  // The made-up microphone beeps once a second.
  await expect.poll(level, { intervals: [40] }).toBeGreaterThan(0.05);
  await page.getByLabel("Устройство ввода").selectOption({ index: 2 });
  await expect.poll(openDevices).toBe(1);

  await page.getByRole("button", { name: "Проверить видео" }).click();
  await sees(page.locator(".account-camera video"));
  // One microphone track and one camera track make two: the microphone check has to keep running
  // beside the camera.
  expect(await openDevices()).toBe(2);
  await page.getByRole("button", { name: "Безопасность" }).click();
  await expect.poll(openDevices).toBe(0);

  await page.getByRole("button", { name: "Голос и видео" }).click();
  await page.evaluate(() => Object.assign(window, { delayMs: 500 }));
  await page.getByRole("button", { name: "Проверить микрофон" }).click();
  await page.getByRole("button", { name: "Безопасность" }).click();
  // The capture is held back for 500 ms and the section is left meanwhile. Waiting 900 ms lets the
  // late stream arrive first; a poll would pass at once, as nothing is open yet.
  await page.waitForTimeout(900);
  expect(await openDevices()).toBe(0);
});

test("a running talk takes up what is set, and the talk key works at once", async ({
  service,
  browser,
}) => {
  const { lev, maya } = await aTalkOfTwo(browser, service);
  await hears(maya, "Лев");
  const isHeard = () =>
    tile(maya, "Лев").evaluate((element) => element.classList.contains("is-speaking"));

  await goTo(lev, "/settings?section=voice");
  await lev.getByLabel("Режим обработки").selectOption("custom");
  await lev.getByRole("slider", { name: "Громкость микрофона" }).fill("0");
  await expect.poll(isHeard).toBe(false);
  await lev.getByRole("slider", { name: "Громкость микрофона" }).fill("1");
  await hears(maya, "Лев");

  await lev.getByRole("switch", { name: "Push-to-talk" }).click();
  await expect.poll(isHeard).toBe(false);
  await lev.keyboard.down("v");
  await hears(maya, "Лев");
  await lev.keyboard.up("v");
  await expect.poll(isHeard).toBe(false);

  await lev.getByRole("button", { name: "Назначить" }).click();
  await lev.keyboard.press("Space");
  await expect(lev.getByText("Клавиша: Space")).toBeVisible();
  // Space on a focused switch would normally flip it. With the focus placed here, the talk key has
  // to carry the voice and still leave the switch on.
  await lev.getByRole("switch", { name: "Push-to-talk" }).focus();
  await lev.keyboard.down("Space");
  await hears(maya, "Лев");
  await lev.keyboard.up("Space");
  await expect(lev.getByRole("switch", { name: "Push-to-talk" })).toBeChecked();
});
