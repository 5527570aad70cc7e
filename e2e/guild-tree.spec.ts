/*
 * Checks the channel tree of a guild: its order, its unread counts, its menu, and the shapes it
 * takes as a full column, a folding rail and a phone's sheet. Every test loads the same guild
 * under a signed-in session, as Anna unless another address is given. Where a change has to reach
 * others, a second page or a bare gateway connection plays the other person. Tests for narrower
 * windows set the size before loading, so the page starts in the layout under test.
 */
import type { Page } from "@playwright/test";
import type { Channel } from "../src/core/records";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { takeNotice } from "./hand";
import { expect, handSession, test } from "./service";

const ANNA = "anna@velmora.test";
const BORIS = "boris@velmora.test";

/**
 * The name matches in part, so a channel is still found when an unread count follows its name.
 */
const channel = (page: Page, name: string) => page.getByRole("link", { name });
/**
 * A group is recognised by its heading button, so the links looked up inside it belong to that
 * category alone.
 */
const category = (page: Page, name: string) =>
  page.locator(".channel-group", { has: page.getByRole("button", { name }) });

async function openGuild(page: Page, { origin }: TestService, email = ANNA): Promise<void> {
  const person = await signIn(origin, email, DEMO_PASSWORD);
  await handSession(page.context(), person, origin);
  await page.goto("/guilds/1");
}

test("what a manager drags into another place moves for everybody", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  await Promise.all([openGuild(page, service), openGuild(other, service, BORIS)]);

  // Dropped on общий, события comes to stand before it; фото, dropped on Рейд in another category,
  // changes category and stands after it.
  await channel(page, "события").dragTo(channel(page, "общий"));
  await channel(page, "фото").dragTo(channel(page, "Рейд"));
  // Both screens are compared, because Boris only learns of the move through the service.
  for (const screen of [page, other]) {
    const rows = (name: string) => category(screen, name).getByRole("link");
    await expect(rows("Общее")).toHaveText(["события", "общий", "Голосовой"]);
    await expect(rows("Игры")).toHaveText(["кооператив", "Рейд", "фото"]);
  }
  // Boris is no manager, so his drag must change nothing: события stays first.
  await channel(other, "события").dragTo(channel(other, "Голосовой"));
  await expect(category(other, "Общее").getByRole("link").first()).toHaveText("события");

  // The keyboard moves a channel one place at a time: Голосовой goes from third to second and
  // общий drops behind it.
  await channel(page, "Голосовой").press("Alt+ArrowUp");
  await expect(category(other, "Общее").getByRole("link")).toHaveText([
    "события",
    "Голосовой",
    "общий",
  ]);
  // The row has changed places but must keep the focus, or a second press couldn't move it
  // further.
  await expect(channel(page, "Голосовой")).toBeFocused();
});

test("messages are counted until their channel is opened", async ({ page, service }) => {
  await openGuild(page, service);
  // Waits until общий is the open channel, so that messages in кооператив arrive unread and are
  // counted.
  await expect(page.getByText("#общий")).toBeVisible();
  const boris = await signIn(service.origin, BORIS, DEMO_PASSWORD);
  const channels = await boris.get<Channel[]>("/channels/1");
  const { id: channelId } = channels.find(({ name }) => name === "кооператив")!;
  const gateway = await boris.connect();
  for (const content of ["Идём?", "Ждём"]) gateway.emit("message.send", { channelId, content });
  // The count stands right after the name in the row's text: two messages turn "кооператив" into
  // "кооператив2".
  await expect(channel(page, "кооператив")).toHaveText("кооператив2");
  await channel(page, "кооператив").click();
  await expect(channel(page, "кооператив")).toHaveText("кооператив");
  // This connection belongs to no browser context, so the test has to end it itself.
  gateway.close();
});

test("an address opens its channel once", async ({ page, service }) => {
  await openGuild(page, service);
  const address = await channel(page, "кооператив").getAttribute("href");
  await page.goto(address!);
  await expect(channel(page, "кооператив")).toHaveAttribute("aria-current", "page");
  // The channel named in the address is opened and then removed from it, so the address can't
  // force that channel again later.
  await expect(page).toHaveURL(/\/guilds\/1$/);
});

test("the guild's menu works by keyboard", async ({ page, service }) => {
  await openGuild(page, service);
  const button = page.getByRole("button", { name: "Server menu" });
  /** Opens the menu and goes down to the entry with a menu of its own. */
  async function reachNotifications(): Promise<void> {
    await button.press("Enter");
    await expect(page.getByRole("menuitem").first()).toBeFocused();
    // The entry is the third: two steps down from the first, which has the focus when the menu
    // opens.
    for (let entry = 1; entry <= 2; entry += 1) await page.keyboard.press("ArrowDown");
    await expect(page.getByRole("menuitem", { name: "Уведомления" })).toBeFocused();
  }
  await reachNotifications();
  // Right opens the inner menu, Down moves within it, and Left must lead back to the entry it came
  // from, not to the next one in the outer menu.
  for (const key of ["ArrowRight", "ArrowDown", "ArrowLeft"]) await page.keyboard.press(key);
  await expect(page.getByRole("menuitem", { name: "Уведомления" })).toBeFocused();
  for (const key of ["ArrowRight", "ArrowDown"]) await page.keyboard.press(key);
  await page.keyboard.press("Enter");
  // Choosing closes both menus and returns the focus to the button, from where the second round
  // starts.
  await expect(button).toBeFocused();
  await takeNotice(page);
  await reachNotifications();
  await page.keyboard.press("ArrowRight");
  // Opened again, the menu must mark the choice just made, and a single Escape then closes both
  // levels.
  await expect(page.getByRole("menuitemradio", { checked: true })).toHaveText(
    "Только упоминания @",
  );
  await page.keyboard.press("Escape");
  await expect(page.getByRole("menu")).toHaveCount(0);
});

test("in a window of middle width the channels are a rail that opens over the page", async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 1000, height: 700 });
  await openGuild(page, service);
  const column = page.locator(".side-rail-column");
  const width = async () => (await column.boundingBox())!.width;
  // The width is polled, as folding and unfolding need not be finished when an action returns.
  await expect.poll(width).toBeLessThan(90);
  await channel(page, "фото").focus();
  // Focus alone unfolds the rail, so a keyboard user can read the names without a mouse.
  await expect.poll(width).toBe(240);
  await page.locator("main").click({ position: { x: 800, y: 300 } });
  await expect.poll(width).toBeLessThan(90);
});

test("under a finger the rail stays as it is: a tap opens what was tapped", async ({
  browser,
  service,
}) => {
  const tablet = { viewport: { width: 800, height: 1000 }, hasTouch: true, isMobile: true };
  // Touch can only be set when a context is made, so the test makes its own. It must therefore
  // pass the base address for relative paths and close the context at the end.
  const context = await browser.newContext({ ...tablet, baseURL: service.origin });
  const page = await context.newPage();
  await openGuild(page, service);
  const rail = page.locator(".side-rail");
  /** On the channel's header, where nothing answers. */
  const tapBeside = () => page.touchscreen.tap(700, 35);
  await channel(page, "модераторы").tap();
  await expect(page.getByText("#модераторы")).toBeVisible();
  // A tap on a folded channel opens it at once, instead of first unfolding the rail as a hovering
  // mouse might.
  await expect(rail).toHaveClass(/is-folded/);

  await page.locator(".guild-header").tap();
  await expect(rail).toHaveClass(/is-open/);
  await channel(page, "фото").tap();
  await expect(page.getByText("#фото")).toBeVisible();
  await expect(rail).toHaveClass(/is-folded/);

  await tapBeside();
  await page.locator(".guild-header").tap();
  await page.getByRole("button", { name: "Server menu" }).tap();
  await expect(page.getByRole("menu")).toBeVisible();
  // One tap beside has to be enough to fold the rail even while its menu is open.
  await tapBeside();
  await expect(rail).toHaveClass(/is-folded/);
  await context.close();
});

test("on a phone the channels wait in a sheet, which makes way for the chosen one", async ({
  page,
  service,
}) => {
  const phone = { width: 390, height: 844 };
  await page.setViewportSize(phone);
  await openGuild(page, service);
  const sheet = page.getByRole("dialog");
  await page.getByRole("button", { name: "Каналы" }).click();
  await channel(page, "кооператив").click();
  await expect(sheet).toHaveCount(0);
  await expect(page.getByText("#кооператив").first()).toBeVisible();
  await page.getByRole("button", { name: "Каналы" }).click();
  // Choosing the channel that is already open changes nothing on the page behind, yet the sheet
  // must still go.
  await channel(page, "кооператив").click();
  await expect(sheet, "the open channel waits behind it too").toHaveCount(0);

  await page.getByRole("button", { name: "Каналы" }).click();
  // The wider window has no sheet. Back at the phone's width it must stay closed, not return from
  // a state that was kept.
  await page.setViewportSize({ width: 900, height: 844 });
  await expect(sheet).toHaveCount(0);
  await page.setViewportSize(phone);
  await expect(page.getByRole("button", { name: "Каналы" })).toBeVisible();
  await expect(sheet).toHaveCount(0);
});

test("on a phone the whole menu fits into the window", async ({ page, service }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openGuild(page, service);
  await page.getByRole("button", { name: "Каналы" }).click();
  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Уведомления" }).click();
  const option = page.getByRole("menuitemradio", { name: "Уведомления отключены" });
  // A ratio of 1 asks for the whole entry, so even a slight overflow at the window's edge fails.
  await expect(option).toBeInViewport({ ratio: 1 });
  await option.click();
  await expect(page.getByRole("menu")).toHaveCount(0);
});
