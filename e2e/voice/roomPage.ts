import type { Browser, Page } from "@playwright/test";
import { findBrowser } from "../../scripts/browser";
import type { Client, TestService } from "../../service/aService.testing";
import { handSession } from "../service";
import { pageScript } from "./pageScript";
import type * as room from "./room";
import { talkingFile } from "./talkingFile";

declare global {
  interface Window {
    room: typeof room;
    me: ReturnType<typeof room.openRoom>;
  }
}

/** A browser that talks without being asked, and does not doze off in the background. */
export const voiceBrowser = {
  // Recording pages full of moving pictures slows them down.
  trace: "off" as const,
  launchOptions: {
    executablePath: findBrowser() ?? undefined,
    args: [
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-audio-capture=${talkingFile()}`,
      "--use-fake-ui-for-media-stream",
      "--autoplay-policy=no-user-gesture-required",
      "--allow-loopback-in-peer-connection",
      "--disable-background-timer-throttling",
      "--disable-renderer-backgrounding",
      "--disable-backgrounding-occluded-windows",
    ],
  },
};

let script: Promise<string> | undefined;

/** A page of the person's own, with a voice room that is in no channel yet. */
export async function openRoomPage(
  browser: Browser,
  { origin }: TestService,
  person: Client,
): Promise<Page> {
  script ??= pageScript("e2e/voice/room.ts", "room");
  const context = await browser.newContext();
  await handSession(context, person, origin);
  const page = await context.newPage();
  await page.goto(`${origin}/terms/`);
  await page.addScriptTag({ content: await script });
  await page.evaluate((userId) => {
    // It takes a held note for noise.
    localStorage.setItem("voiceNoiseSuppressionMode", "off");
    window.me = window.room.openRoom(userId);
  }, person.id);
  return page;
}

export const now = (page: Page) => page.evaluate(() => window.me.now());
/** How the others' voices arrive. */
export const heard = (page: Page) => page.evaluate(() => window.me.voices());
export const pick = (page: Page, channelId: number) =>
  page.evaluate((id) => window.me.pick(id), channelId);
