/*
 * Opens a signed-in page for one person, puts the bundled call module into it and waits until its
 * socket is connected. The helpers below then run inside that page and bring back serialised
 * results.
 */
import type { Browser, Page } from "@playwright/test";
import type { Client, TestService } from "../../service/aService.testing";
import { handSession } from "../service";
import type * as call from "./call";
import { pageScript } from "./pageScript";

type Caller = ReturnType<typeof call.openCalls>;

declare global {
  interface Window {
    call: typeof call;
    caller: Caller;
  }
}

/**
 * Holds the promise and not the text, so pages opened at the same time share one build.
 */
let script: Promise<string> | undefined;

/** A page of the person's own, who can call and be called. */
export async function openCallPage(
  browser: Browser,
  { origin }: TestService,
  person: Client,
): Promise<Page> {
  script ??= pageScript("e2e/voice/call.ts", "call");
  const context = await browser.newContext();
  await handSession(context, person, origin);
  const page = await context.newPage();
  await page.goto(`${origin}/terms/`);
  await page.addScriptTag({ content: await script });
  // The page must already be on the service's origin, to which `localStorage` belongs, and the
  // script tag must have defined `window.call`. The setting is written before `openCalls` builds
  // anything that could read it.
  await page.evaluate((userId) => {
    // It takes the beeps of the made-up microphones for noise.
    localStorage.setItem("voiceNoiseSuppressionMode", "off");
    window.caller = window.call.openCalls(userId);
  }, person.id);
  await page.waitForFunction(() => window.caller.isReachable());
  return page;
}

export const now = (page: Page) => page.evaluate(() => window.caller.now());
export const received = (page: Page) => page.evaluate(() => window.caller.received());
