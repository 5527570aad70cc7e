/*
 * Checks that the side rail opens and folds at the right moments under mouse, keyboard and finger,
 * with the classes is-open and is-folded as the evidence. goToRail needs a session and hands back
 * a folded rail with its links drawn; openRail signs Борис in first. From there the tests press
 * entries, open menus or search, and most of them end by waiting for the rail to fold again.
 * Pointer positions are plain coordinates, so they depend on the viewport set at the top.
 */
import type { BrowserContext, Locator, Page } from "@playwright/test";
import type { TestService } from "../service/aService.testing";
import { createChannel } from "../service/guilds/channels";
import { guilds } from "../service/guilds/rows";
import { press, tap, WITH_MOTION } from "./hand";
import { befriend, expect, handSession, signIn, test } from "./service";

test.use({ ...WITH_MOTION, viewport: { width: 1000, height: 760 } });

/**
 * Used as a locator and also by closest() inside the page, so it has to stay plain CSS.
 */
const ENTRIES = ".row, .channel-category, input";
/** On the header of what is open, where nothing answers. */
const BESIDE = { x: 700, y: 35 };

async function openRail(page: Page, path: string) {
  await signIn(page, "boris@velmora.test", "velmora-demo");
  return goToRail(page, path);
}

async function goToRail(page: Page, path: string) {
  await page.goto(path);
  // Moves the pointer off the rail first, since one resting on it could keep the rail from being
  // folded.
  await page.mouse.move(BESIDE.x, BESIDE.y);
  const rail = page.locator(".side-rail");
  await expect(rail).toHaveClass(/is-folded/);
  // Waits for the links, because callers go on to measure entries or list them with all(), which
  // doesn't wait.
  await expect(rail.locator("a").last()).toBeVisible();
  return rail;
}

/** Анна has a friend, Вера, and no dialog with her yet. */
async function signInWithFriend(context: BrowserContext, service: TestService): Promise<void> {
  const [anna, vera] = await service.people("Анна", "Вера");
  // Вера asks and Анна accepts; only Анна's session goes to the browser.
  await befriend(vera, anna);
  await handSession(context, anna, service.origin);
}

for (const path of ["/guilds/1", "/dm"]) {
  test(`every entry of the rail on ${path} is pressed where it stood before the rail opened`, async ({
    page,
    service: { service },
  }) => {
    // Without a category, under a heading that tells so.
    createChannel(service, guilds(service).get(1)!, { name: "вход", type: "text" });
    const rail = await openRail(page, path);
    // What is hit is marked, and does nothing else.
    await page.evaluate((entries) => {
      // Runs inside the page, where variables of the test don't exist; the selector is therefore
      // passed in as an argument.
      const mark = (event: Event) => {
        // A press that doesn't count.
        if (event.defaultPrevented) return;
        event.stopPropagation();
        event.preventDefault();
        // The old mark goes first, so one entry at most carries it and a hit from an earlier round
        // can't pass for a new one.
        document.querySelector(".is-hit")?.classList.remove("is-hit");
        // The click may land on an icon or label inside the entry, so the search climbs to the
        // entry itself. Outside of any entry nothing is marked.
        (event.target as Element).closest(entries)?.classList.add("is-hit");
      };
      // Capturing on the window comes before the handlers on the elements, so links and buttons
      // don't act on the click.
      window.addEventListener("click", mark, true);
    }, ENTRIES);
    const entries = await rail.locator(ENTRIES).all();
    // Guards the loop: with an empty or very short list it would pass without having tested much.
    expect(entries.length).toBeGreaterThan(4);
    for (const entry of entries) {
      // The rail is folded when the press begins and open afterwards. The mark tells whether the
      // click still met the same entry, or one that had moved under the pointer.
      await press(page, entry);
      await expect(rail).toHaveClass(/is-open/);
      await expect(entry).toHaveClass(/is-hit/);
      // Folds the rail again, so that the next entry is also pressed from the folded state.
      await press(page, BESIDE);
      await expect(rail).toHaveClass(/is-folded/);
    }
  });
}

test("the list of dialogs stays open under who searches it, and leaves no name over the messages", async ({
  page,
}) => {
  const rail = await openRail(page, "/dm");
  await press(page, rail.getByRole("searchbox"));
  await page.keyboard.type("Ан");
  // The pointer leaves between the two halves of the name. If the rail folded or the field lost
  // focus, the value would not become "Анна".
  await page.mouse.move(BESIDE.x, BESIDE.y, { steps: 5 });
  // Longer than the rail waits for a pointer to come back.
  await page.waitForTimeout(400);
  await page.keyboard.type("на");
  await expect(rail.getByRole("searchbox")).toHaveValue("Анна");

  await press(page, BESIDE);
  await expect(rail).toHaveClass(/is-folded/);
  // Measured while the rail is folded; the point 20 pixels in from the corner is meant to lie on
  // the entry.
  const { x, y } = (await rail.getByTitle("Анна Соколова").boundingBox())!;
  // For a moment: it is looked for in every frame.
  const opening = page.waitForFunction(() => document.querySelector(".side-rail.is-open"));
  // In and straight out again: the rail opens briefly, and neither it nor the name of the entry
  // may remain.
  await page.mouse.move(x + 20, y + 20);
  await page.mouse.move(BESIDE.x, BESIDE.y);
  await opening;
  await expect(rail).toHaveClass(/is-folded/);
  await expect(page.getByRole("tooltip")).toBeHidden();
});

for (const entry of ["Настройки", "Создать категорию"]) {
  test(`the rail folds once what "${entry}" has opened is closed`, async ({ page }) => {
    await signIn(page, "anna@velmora.test", "velmora-demo");
    const rail = await goToRail(page, "/guilds/1");
    // Brings the mouse onto the rail in several moves, as a hand would, before the menu is used.
    await page.mouse.move(60, 60, { steps: 5 });
    await press(page, rail.getByRole("button", { name: "Server menu" }));
    await press(page, page.getByRole("menuitem", { name: entry }));
    await press(page, page.getByRole("button", { name: "Закрыть" }));
    // The rail is judged only after the closing has taken effect.
    await expect(page.getByRole("button", { name: "Закрыть" })).toBeHidden();
    await expect(rail).toHaveClass(/is-folded/);
  });
}

test("the rail folds behind a mouse that leaves it after Escape has closed a menu", async ({
  page,
}) => {
  const rail = await openRail(page, "/dm");
  const { x, y } = (await rail.getByTitle("Анна Соколова").boundingBox())!;
  await page.mouse.move(x + 20, y + 20, { steps: 5 });
  await page.mouse.click(x + 20, y + 20, { button: "right" });
  await expect(page.getByRole("menu")).toBeVisible();
  // The key closes the menu while the mouse still rests on the rail, so leaving it afterwards has
  // to be enough to fold it.
  await page.keyboard.press("Escape");
  await expect(page.getByRole("menu")).toBeHidden();
  await page.mouse.move(BESIDE.x, BESIDE.y, { steps: 5 });
  await expect(rail).toHaveClass(/is-folded/);
});

test("the rail stays folded under a mouse that rests, and behind a question about a dialog", async ({
  page,
}) => {
  await signIn(page, "boris@velmora.test", "velmora-demo");
  // Not done through openRail, which would move the mouse away: here it must stay where the button
  // was, with the rail coming up around it.
  await press(page, page.getByRole("button", { name: /^Открыть чат/ }).first());
  const rail = page.locator(".side-rail");
  await expect(rail.getByTitle("Анна Соколова")).toBeVisible();
  // The browser tells what has come up under the mouse.
  await page.waitForTimeout(400);
  // The check passes at once on a folded rail, hence the wait before it, which gives a wrong
  // opening time to happen.
  await expect(rail).toHaveClass(/is-folded/);

  await press(page, page.getByRole("textbox", { name: "Написать сообщение..." }));
  const { x, y } = (await rail.getByTitle("Анна Соколова").boundingBox())!;
  await page.mouse.move(x + 20, y + 20, { steps: 5 });
  await page.mouse.click(x + 20, y + 20, { button: "right" });
  await press(page, page.getByRole("menuitem", { name: "Очистить чат" }));
  // The question is declined, so the dialog stays; what counts is that the rail doesn't stay open
  // behind it.
  await press(page, page.getByRole("button", { name: "Отмена" }));
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(rail).toHaveClass(/is-folded/);
});

test("a friend who was found is written to also when the mouse has left before the answer", async ({
  context,
  page,
  service,
}) => {
  await signInWithFriend(context, service);
  // Keeps the answer back for a second, so the mouse has left the rail before the dialog can open.
  await page.route("**/dm/dialog/*", async (route) => {
    // Longer than the rail waits for a pointer to come back.
    await page.waitForTimeout(1000);
    await route.continue();
  });
  const rail = await goToRail(page, "/dm");
  await press(page, rail.getByRole("searchbox"));
  await page.keyboard.type("Вера");
  await press(page, rail.getByRole("button", { name: "Вера Совпадение" }));
  await page.mouse.move(BESIDE.x, BESIDE.y, { steps: 5 });
  // Leaving must not cancel the choice that was already made.
  await expect(page.locator(".dialog-title")).toContainText("Вера");
  await expect(rail).toHaveClass(/is-folded/);
});

test.describe("with a finger", () => {
  test.use({ hasTouch: true });

  async function unfold(page: Page, rail: Locator): Promise<void> {
    const { x, y, width, height } = (await rail.boundingBox())!;
    // Taps the middle of the rail near its lower edge, away from the entries at the top. A box at
    // 0, 0 that is 60 wide and 760 high gives the point 30, 740.
    await tap(page, { x: x + width / 2, y: y + height - 20 });
    await expect(rail).toHaveClass(/is-open/);
  }

  test("the first dialog with a friend opens beside a folded rail", async ({
    context,
    page,
    service,
  }) => {
    await signInWithFriend(context, service);
    const rail = await goToRail(page, "/dm");
    // A finger has no hovering, so the rail is opened by a tap before an entry is chosen.
    await unfold(page, rail);
    await tap(page, rail.getByRole("button", { name: "Вера" }));
    await expect(page.locator(".dialog-title")).toContainText("Вера");
    await expect(rail).toHaveClass(/is-folded/);
  });

  test("what was found is opened in the same client, and the rail folds behind it", async ({
    page,
  }) => {
    const rail = await openRail(page, "/dm");
    await unfold(page, rail);
    await tap(page, rail.getByRole("searchbox"));
    await page.keyboard.type("Анна");
    // A client that is loaded anew has ended whatever call was running.
    await page.evaluate(() => (document.body.title = "the same"));
    await tap(page, rail.getByRole("link", { name: "Анна" }).first());
    await expect(rail).toHaveClass(/is-folded/);
    await expect(page.locator(".dialog-title")).toContainText("Анна");
    // A freshly loaded document would have a new body without this title, so finding it shows that
    // the link was followed within the running client.
    await expect(page.locator("body")).toHaveAttribute("title", "the same");
  });
});
