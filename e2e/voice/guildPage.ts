import type { Browser, Locator, Page } from "@playwright/test";
import { aGuild } from "../../service/aService.testing";
import type { Client, TestService } from "../../service/aService.testing";
import type { Guild } from "../../src/core/records";
import { expect, handSession } from "../service";

/** The guild's page as somebody sees it who has just signed in. */
export async function openGuild(
  browser: Browser,
  { origin }: TestService,
  person: Client,
  guild: Guild,
): Promise<Page> {
  const context = await browser.newContext({ baseURL: origin, locale: "ru-RU" });
  await handSession(context, person, origin);
  const page = await context.newPage();
  // It takes the beeps of the made-up microphones for noise.
  await page.addInitScript(() => localStorage.setItem("voiceNoiseSuppressionMode", "off"));
  await page.goto(`/guilds/${guild.id}`);
  return page;
}

export const control = (page: Page, title: string): Locator =>
  page.locator(".voice-panel .voice-controls").getByTitle(title, { exact: true });
export const tile = (page: Page, name: string): Locator =>
  page.locator(".voice-tile").filter({ hasText: name });

/** As one does it: by a press on the channel. */
export async function enter(page: Page): Promise<void> {
  await page.getByRole("link", { name: "Голосовой" }).click();
  await isIn(page);
  await expect(control(page, "Выключить микрофон")).toBeEnabled();
}

/** A screen can be shown only to people who are there. Leaving and muting work long before. */
export const isIn = (page: Page): Promise<void> => expect(control(page, "Экран")).toBeEnabled();

/** Lev and Maya, who have met in their guild's voice room: a page each. */
export async function aTalkOfTwo(
  browser: Browser,
  service: TestService,
): Promise<{ lev: Page; maya: Page }> {
  const people = await service.people("Лев", "Майя");
  const guild = await aGuild(...people);
  const [lev, maya] = people;
  const pages = {
    lev: await openGuild(browser, service, lev, guild),
    maya: await openGuild(browser, service, maya, guild),
  };
  await enter(pages.lev);
  await enter(pages.maya);
  return pages;
}

/** The made-up microphones beep, and the mark of who speaks comes from the sound that arrives. */
export const hears = (page: Page, name: string): Promise<void> =>
  tile(page, name).and(page.locator(".is-speaking")).waitFor();

/** Pictures go on arriving. */
export async function sees(video: Locator): Promise<void> {
  const count = () =>
    video.evaluate((one: HTMLVideoElement) => one.getVideoPlaybackQuality().totalVideoFrames);
  const before = await count();
  await expect.poll(count).toBeGreaterThan(before + 5);
}
