/*
 * Sends sound and picture files through the chat in a real browser and checks how the page shows
 * them when their loading goes well, partly fails or is cut off. Each test opens a reader's page
 * first and then sends through one shared helper. Failures are made by routes on the uploads, set
 * before the page opens so that no early request slips past.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import { aRecording } from "../src/messages/sound/aRecording.testing";
import { press } from "./hand";
import { aReader } from "./reader";
import { expect, test } from "./service";

async function sendFile(page: Page, name: string, buffer: Buffer): Promise<void> {
  // The wait has to begin before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent("filechooser");
  await page.getByTitle("Прикрепить файл").click();
  await (await chooser).setFiles({ name, mimeType: "", buffer });
  await page.getByTitle("Отправить").click();
}

test("a recording that names no length is played and wound on like any other", async ({
  page,
  service,
}) => {
  const { open } = await aReader(page, service);
  await open();
  await sendFile(page, "voice-1.webm", Buffer.from(aRecording(60)));
  const time = page.locator(".audio-time");
  await expect(time).toHaveText("0:00 / 0:59");
  await press(page, page.getByRole("button", { name: "Проиграть" }));
  await expect(time).toHaveText("0:01 / 0:59");
  await press(page, page.getByRole("slider", { name: "Перемотка аудио" }));
  await expect(time).toHaveText(/^0:3\d/);
});

test("a recording that the page can play, but not read, is heard too", async ({
  page,
  service,
}) => {
  const { open } = await aReader(page, service);
  // Aborts what scripts fetch, while the request of a media element goes through.
  await page.route("**/uploads/**", (route) =>
    route.request().resourceType() === "fetch" ? route.abort() : route.continue(),
  );
  await open();
  await sendFile(page, "voice-1.webm", Buffer.from(aRecording(60)));
  await press(page, page.getByRole("button", { name: "Проиграть" }));
  await expect(page.locator(".audio-time")).toHaveText(/^0:01/);
});

test("what failed for want of a line is loaded with the next one, and what is gone stays gone", async ({
  page,
  service,
}) => {
  const { open } = await aReader(page, service);
  let hasLine = false;
  const asked: string[] = [];
  await page.route("**/uploads/**", (route) => {
    const isGone = route.request().url().endsWith("gone.png");
    // Stands before the count, so `asked` holds just what is asked for after the line is back.
    if (!hasLine) return route.abort("internetdisconnected");
    if (isGone) asked.push("gone");
    return isGone ? route.fulfill({ status: 404 }) : route.continue();
  });
  await open();
  await sendFile(page, "moon.png", await readFile("public/logo.png"));
  await sendFile(page, "gone.png", await readFile("public/logo.png"));
  await sendFile(page, "voice-1.webm", Buffer.from(aRecording(2)));
  const links = page.locator(".message-file");
  await expect(links).toHaveText([/moon/, /gone/]);
  await expect(page.getByText("Не удалось загрузить аудио")).toBeVisible();

  hasLine = true;
  // Going offline and back makes the browser tell the page of a new line; changing the flag alone
  // would not.
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await expect(page.getByRole("img", { name: "moon.png" })).toBeVisible();
  await expect(page.locator(".audio-time")).toHaveText("0:00 / 0:01");
  // Without this wait the last check could pass before the lost picture was asked for again.
  await expect.poll(() => asked.length).toBeGreaterThan(0);
  await expect(links).toHaveText([/gone/]);
});
