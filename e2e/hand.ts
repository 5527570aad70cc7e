/**
 * A person's hand. Playwright's own clicks aim anew at the last moment, its wheel jumps and its texts come all
 * at once: whatever moves away under a pointer, or holds a reader who scrolls slowly, passes unseen.
 */
import type { CDPSession, Locator, Page } from "@playwright/test";

export interface Point {
  x: number;
  y: number;
}
/** What is aimed at: its middle, or a place of the window. */
type Target = Locator | Point;

/** For `test.use`: boxes move as they do for most people. */
export const WITH_MOTION = { contextOptions: { reducedMotion: "no-preference" } } as const;

/** Between aiming and pressing. */
const AIMED_MS = 200;
/** Between the two presses of a double one, which it stays when a busy machine brings the second one late. */
const DOUBLED_MS = 90;
/** Between two taps that each mean something. */
const APART_MS = 500;
const NOTICED_MS = 600;
const STEP_PX = 10;

/** Turns the wheel over where the mouse stands, as a trackpad does: 10 px a frame. */
export async function turnWheel(page: Page, { x = 0, y = 0 }: Partial<Point>): Promise<void> {
  for (const step of stepsOf({ x, y })) {
    await page.mouse.wheel(step.x, step.y);
    await nextFrame(page);
  }
}

/** Aims first and presses where that was, whatever lies there by then. Returns the place. */
export async function press(page: Page, target: Target, { times = 1 } = {}): Promise<Point> {
  const place = await placeOf(target);
  await page.mouse.move(place.x, place.y, { steps: 5 });
  await page.waitForTimeout(AIMED_MS);
  const begin = Date.now();
  for (let count = 1; count <= times; count += 1) {
    if (count > 1) await page.waitForTimeout(DOUBLED_MS);
    await (times === 1 ? pressAgain(page) : pressAt(page, place, begin + count * DOUBLED_MS));
  }
  return place;
}

/** Without aiming anew. */
export async function pressAgain(page: Page): Promise<void> {
  await page.mouse.down();
  await page.mouse.up();
}

/** The same at a time that a busy machine may have missed. */
export async function pressAt(page: Page, place: Point, time: number): Promise<void> {
  const devTools = await devToolsOf(page);
  for (const type of ["mousePressed", "mouseReleased"] as const) {
    const mouse = { ...place, button: "left", clickCount: 1, timestamp: time / 1000 } as const;
    await devTools.send("Input.dispatchMouseEvent", { type, ...mouse });
  }
}

/** Leads the mouse straight from one place to another: 10 px a frame, over whatever lies between. */
export async function glide(page: Page, from: Target, to: Target): Promise<void> {
  const place = await placeOf(from);
  const end = await placeOf(to);
  await page.mouse.move(place.x, place.y);
  for (const step of stepsOf({ x: end.x - place.x, y: end.y - place.y })) {
    place.x += step.x;
    place.y += step.y;
    await page.mouse.move(place.x, place.y);
    await nextFrame(page);
  }
}

/** A press with a finger; the page needs `hasTouch`. */
export async function tap(page: Page, target: Target, { times = 1 } = {}): Promise<Point> {
  const place = await placeOf(target);
  const finger = await fingerOn(page);
  await page.waitForTimeout(APART_MS);
  const begin = Date.now();
  for (let count = 0; count < times; count += 1) {
    if (count > 0) await page.waitForTimeout(DOUBLED_MS);
    const at = begin + count * DOUBLED_MS;
    await finger.down(place, at);
    await finger.up(at);
  }
  return place;
}

/**
 * Nobody sees what has come, or what a button means by now, and presses in less. For a test that presses again at the
 * same place: there a page takes no press before.
 */
export async function takeNotice(page: Page): Promise<void> {
  await page.waitForTimeout(NOTICED_MS);
}

/**
 * For Playwright's presses on what is out of sight: it would scroll without a hand, and a page takes no press on what has
 * moved under the hand by itself.
 */
export async function bringIntoSight(target: Locator): Promise<void> {
  await target.scrollIntoViewIfNeeded();
  // Any key tells that somebody is at work.
  await target.page().keyboard.press("Shift");
}

/** Draws a finger over the page: 10 px a frame. */
export async function drag(page: Page, from: Target, by: Partial<Point>): Promise<void> {
  const place = await placeOf(from);
  const finger = await fingerOn(page);
  await finger.down(place);
  for (const step of stepsOf({ x: 0, y: 0, ...by })) {
    place.x += step.x;
    place.y += step.y;
    await finger.move(place);
    await nextFrame(page);
  }
  await finger.up();
}

/** Writes a word as the keyboard of a phone does: it stays open to changes until it is whole. */
export async function compose(page: Page, word: string): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  for (let end = 1; end <= word.length; end += 1) {
    const text = word.slice(0, end);
    await devTools.send("Input.imeSetComposition", {
      text,
      selectionStart: end,
      selectionEnd: end,
    });
    await nextFrame(page);
  }
  await devTools.send("Input.insertText", { text: word });
  await devTools.detach();
}

async function placeOf(target: Target): Promise<Point> {
  if ("x" in target) return { ...target };
  let place = await middleOf(target);
  // Nobody aims at what is still on its way.
  for (;;) {
    await nextFrame(target.page());
    const next = await middleOf(target);
    if (next.x === place.x && next.y === place.y) return place;
    place = next;
  }
}

async function middleOf(target: Locator): Promise<Point> {
  const box = await target.boundingBox();
  if (!box) throw new Error("Nothing to aim at.");
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

function stepsOf({ x, y }: Point): Point[] {
  const count = Math.max(1, Math.ceil(Math.hypot(x, y) / STEP_PX));
  return Array.from({ length: count }, () => ({ x: x / count, y: y / count }));
}

async function nextFrame(page: Page): Promise<void> {
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
}

const sessions = new WeakMap<Page, Promise<CDPSession>>();

function devToolsOf(page: Page): Promise<CDPSession> {
  const opened = sessions.get(page) ?? page.context().newCDPSession(page);
  sessions.set(page, opened);
  return opened;
}

async function fingerOn(page: Page) {
  const devTools = await devToolsOf(page);
  const send = (
    type: "touchStart" | "touchMove" | "touchEnd",
    touchPoints: Point[],
    at = Date.now(),
  ) => devTools.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: at / 1000 });
  return {
    down: (place: Point, at?: number) => send("touchStart", [place], at),
    move: (place: Point) => send("touchMove", [place]),
    up: (at?: number) => send("touchEnd", [], at),
  };
}
