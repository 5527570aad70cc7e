/*
 * Browser tests of what a press, a tap or a key reaches while the page changes under it: windows
 * opening and closing, rows moving, calls ringing, focus wandering. Every test starts from
 * openDialog, which builds the people and their dialogs, opens Ира's page and returns functions
 * that act as Вера or Борис over their own gateway connections. A test then mixes these events
 * with input through the helpers of ./hand and looks at what the page shows, where it has gone or
 * what has focus. The order of steps matters: a place is measured before the change that covers or
 * moves it, and a change is awaited before its effect on focus is judged.
 */
import type { BrowserContext, Page } from "@playwright/test";
import type { TestService } from "../service/aService.testing";
import { aGuild } from "../service/aService.testing";
import type { Dialog, Id } from "../src/core/records";
import { press, pressAgain, pressAt, takeNotice, tap, WITH_MOTION } from "./hand";
import { befriend, expect, handSession, test } from "./service";

test.use(WITH_MOTION);

/**
 * Spread into a context that a test makes itself; without hasTouch Playwright refuses to tap.
 */
const PHONE = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

/** Ира's browser shows her dialog with Борис. Вера has written to her earlier. */
async function openDialog(context: BrowserContext, service: TestService) {
  const [boris, vera, ira] = await service.people("Борис", "Вера", "Ира");
  const guild = await aGuild(boris, ira);
  // Filled in the order of the loop, so index 0 is Вера and index 1 is Борис; the indexes used
  // below depend on that.
  const friends = [];
  for (const friend of [vera, boris]) {
    await befriend(friend, ira);
    const { id: dialogId } = await friend.post<Dialog>(`/dm/dialog/${ira.id}`);
    const gateway = await friend.connect();
    const write = () => gateway.emit("dm.send", { dialogId, content: "Ау", attachmentIds: [] });
    const call = () =>
      gateway.emit("dm.voice.invite", { dialogId, callId: `${dialogId}`, callType: "audio" });
    const correct = (messageId: Id) => gateway.emit("dm.edit", { messageId, content: "Ау!" });
    // Waiting for this gateway before the next friend's turn keeps Вера's message the older one,
    // so that Борис stands above her in the list until she writes again.
    write();
    await gateway.settled();
    friends.push({ path: `/dm/${dialogId}`, write, call, correct });
  }
  // The session has to be in the context before the page loads, or the dialog's address would be
  // opened by nobody in particular.
  await handSession(context, ira, service.origin);
  const page = await context.newPage();
  await page.goto(friends[1]!.path);
  // Tests emit events as soon as this function returns. Without a connection of Ира's they could
  // go out before her page listens.
  await expect.poll(() => service.service.gateway.connectedUserIds().has(ira.id)).toBe(true);
  return { page, guild, vera: friends[0]!, boris: friends[1]! };
}

/**
 * Exact, because Playwright otherwise takes a name as a part of a longer one, in any case of
 * letters.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
/**
 * Here the name may be a part of the link's, so other text in the row does no harm.
 */
const row = (page: Page, name: string) => page.locator(".dm-list").getByRole("link", { name });
const ringing = (page: Page) => page.getByRole("dialog", { name: "Входящий вызов" });

test("the second press of a double one reaches nothing that the first has brought to light", async ({
  context,
  service,
}) => {
  const { page } = await openDialog(context, service);
  // Measured while the button is still uncovered. The first press there closes the card, and the
  // second would then find this button under the pointer.
  const { x, y } = (await button(page, "Выйти").boundingBox())!;
  await page.getByRole("heading").getByRole("button", { name: "Борис" }).click();
  const card = page.getByRole("dialog", { name: "Борис" });
  await expect(card).toBeVisible();
  await press(page, { x: x + 10, y: y + 10 }, { times: 2 });
  await expect(card).toBeHidden();

  await press(page, button(page, "Эмодзи / Стикеры"), { times: 2 });
  await expect(page.getByRole("tab", { name: "Эмодзи" })).toBeVisible();
  // An emoji picked by the second press would stand in the text, so an empty field shows that the
  // press met nothing in the panel that had just opened.
  await expect(page.locator(".composer textarea")).toHaveValue("");

  // Two requests are needed: once the first is accepted, another "Принять" is left for a stray
  // second press to hit.
  for (const stranger of await service.people("Глеб", "Дина")) {
    await stranger.post("/friends/request", { username: "Ира" });
  }
  // Both requests must have arrived before the list opens, or the count of one below could be
  // reached without any press.
  await expect(page.locator(".notification-bell")).toHaveText("2");
  await button(page, "Уведомления").click();
  await press(page, button(page, "Принять").first(), { times: 2 });
  await expect(button(page, "Принять"), "the next one waits for its own answer").toHaveCount(1);

  await page.goto("/homepage");
  await press(page, button(page, "Найти друзей"), { times: 2 });
  await expect(page.getByRole("dialog").getByRole("textbox")).toBeFocused();
});

test("nor does the second tap", async ({ browser, service }) => {
  // The context is made by hand to be a phone, so it needs the service's address for relative
  // paths, and the test closes it itself.
  const context = await browser.newContext({ ...PHONE, baseURL: service.origin });
  const { page, guild } = await openDialog(context, service);
  await tap(page, button(page, "Эмодзи / Стикеры"), { times: 2 });
  await expect(page.getByRole("tab", { name: "Эмодзи" })).toBeVisible();
  await expect(page.locator(".composer textarea")).toHaveValue("");

  await page.goto(`/guilds/${guild.id}`);
  await tap(page, button(page, "Люди"), { times: 2 });
  await expect(page.getByRole("dialog")).toContainText("Борис");
  await context.close();
});

test("a resting mouse doesn't press what has just moved there, and answers a call that has come up there", async ({
  context,
  service,
}) => {
  const { page, boris, vera } = await openDialog(context, service);
  // With no presses asked for, the pointer only goes to the row and rests there; the place comes
  // back for later.
  const place = await press(page, row(page, "Борис"), { times: 0 });
  // Fixed before Вера writes, so that the time spent polling for the move isn't added to the
  // moment handed to pressAt.
  const justMoved = Date.now() + 200;
  vera.write();
  // Вера's message lifts her row to the top and pushes Борис's down, so the resting pointer now
  // lies over hers.
  await expect
    .poll(async () => (await row(page, "Борис").boundingBox())!.y)
    .toBeGreaterThan(place.y);
  await pressAt(page, place, justMoved);
  await takeNotice(page);
  await expect(page, "not Вера's").toHaveURL(boris.path);
  // The same place again, with no movement between: what was too new for the first press is now
  // taken as meant.
  await pressAgain(page);
  await expect(page, "he has seen her").toHaveURL(vera.path);

  boris.call();
  await expect(ringing(page)).toBeVisible();
  // Learns where the answering button will be, then declines with the other one, so that the next
  // call can come up under a pointer that already rests there.
  const answer = await press(page, button(page, "Принять"), { times: 0 });
  await button(page, "Отклонить").click();
  await row(page, "Борис").click();
  await press(page, answer, { times: 0 });
  vera.call();
  await expect(ringing(page)).toBeVisible();
  await takeNotice(page);
  await pressAgain(page);
  await expect(ringing(page)).toBeHidden();
});

test("a call that rings leaves the keyboard to who writes, and to a question that lies over it", async ({
  context,
  service,
}) => {
  const { page, boris, vera } = await openDialog(context, service);
  // The dialog with Вера is in view while Борис calls, so the call belongs to another dialog than
  // the text.
  await row(page, "Вера").click();
  const field = page.locator(".composer textarea");
  await field.click();
  boris.call();
  await expect(ringing(page)).toBeVisible();
  await page.keyboard.type("ready");
  await expect(field).toHaveValue("ready");
  await page.keyboard.press("Tab");
  // Typing has left focus in the field, and a single Tab from there reaches the call's window
  // itself.
  await expect(ringing(page), "it can be reached").toBeFocused();
  await button(page, "Отклонить").click();

  await row(page, "Борис").click();
  await page.getByRole("article").last().click({ button: "right" });
  await page.getByRole("menuitem", { name: "Удалить" }).click();
  const question = page.getByRole("dialog", { name: "Удалить сообщение?" });
  await expect(question).toBeVisible();
  vera.call();
  // Only its presence is asked for, since the question lies over the call.
  await expect(ringing(page)).toBeAttached();
  // Several steps, each checked, because focus could leave the question only after passing its
  // last control.
  for (let times = 0; times < 3; times += 1) {
    await page.keyboard.press("Tab");
    await expect(question.locator(":focus")).toHaveCount(1);
  }
  await page.keyboard.press("Escape");
  await expect(question).toBeHidden();
  // With the question gone, the call that had waited beneath it gets the keyboard.
  await expect(ringing(page)).toBeFocused();
});

test("whoever writes, writes on: after a press beside his text, and in the dialog that he chooses", async ({
  context,
  service,
}) => {
  const { page } = await openDialog(context, service);
  const field = page.locator(".composer textarea");
  await field.click();
  await page.keyboard.type("a");
  await press(page, button(page, "Уведомления"));
  // If the bell had taken focus with the press, this space would activate it instead of entering
  // the text.
  await page.keyboard.type(" b");
  await expect(field, "the space has pressed nothing").toHaveValue("a b");
  await press(page, page.getByRole("article").last());
  // The press on the message leaves focus in the field, so Enter sends the text. On a focused
  // message it would have opened the menu.
  await page.keyboard.press("Enter");
  await expect(page.getByRole("article").last(), "no menu has opened").toContainText("a b");

  await press(page, row(page, "Вера"));
  await expect(field).toHaveValue("");
  // Nobody has clicked the field of the newly chosen dialog; choosing the row is enough to write
  // there.
  await page.keyboard.type("c");
  await expect(field).toHaveValue("c");
});

test("a sentence goes on where it was begun, also in a message that is corrected", async ({
  context,
  service,
}) => {
  const { page } = await openDialog(context, service);
  const field = page.locator(".composer textarea");
  // A locator is looked up anew at each use: at first this is the message of Борис, and after
  // Enter it is the one just sent.
  const own = page.getByRole("article").last();
  const pressBeside = async () => press(page, page.locator(".message-list-scroller"));
  await field.click();
  await page.keyboard.type("Привет");
  await pressBeside();
  await page.keyboard.type(" всем");
  await expect(field).toHaveValue("Привет всем");
  await page.keyboard.press("Enter");

  await expect(own).toContainText("Привет всем");
  await own.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Редактировать" }).click();
  await expect(own.getByRole("textbox")).toBeFocused();
  await pressBeside();
  await page.keyboard.type("!");
  await pressBeside();
  await page.keyboard.type(" Ау");
  // Both presses beside the editor must lead back to the editor. Had the composer caught " Ау",
  // Enter would send it as a message of its own. The correction grows from "Привет всем" by "!"
  // and " Ау".
  await expect(field, "it would be a new message").toHaveValue("");
  await page.keyboard.press("Enter");
  await expect(own).toContainText("Привет всем! Ау");

  await field.click();
  // This draft is begun before the edit, and Escape has to give the keyboard back to it: "a" and "
  // b" make "a b".
  await page.keyboard.type("a");
  await own.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Редактировать" }).click();
  await expect(own.getByRole("textbox")).toBeFocused();
  await page.keyboard.press("Escape");
  await page.keyboard.type(" b");
  await expect(field, "he had begun that before he saw the mistake").toHaveValue("a b");
});

test("whoever answers and writes elsewhere stays there when the answered message is corrected", async ({
  context,
  service,
}) => {
  const { page, boris } = await openDialog(context, service);
  const answered = page.getByRole("article").last();
  await answered.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Ответить" }).click();
  await expect(page.locator(".composer textarea")).toBeFocused();
  const search = page.getByRole("searchbox");
  await press(page, search);
  // The element's id is the message's with a prefix, so "message-7" becomes 7, which the edit
  // event needs as a number.
  const id = (await answered.getAttribute("id"))!.replace("message-", "");
  boris.correct(Number(id));
  // The quoted text shows that the correction has reached the page. Only after that does the check
  // of focus mean anything.
  await expect(page.locator(".composer-reply")).toContainText("Ау!");
  await expect(search).toBeFocused();
});

test("what goes with its own press leaves the keyboard in the text", async ({
  context,
  service,
}) => {
  const { page } = await openDialog(context, service);
  const field = page.locator(".composer textarea");
  await page.getByRole("article").last().click({ button: "right" });
  await page.getByRole("menuitem", { name: "Ответить" }).click();
  await expect(field).toBeFocused();
  await takeNotice(page);
  // Playwright focuses the button before it sends the key, and the button goes away with the reply
  // it cancels. Focus must return to the field and not get lost with it.
  await button(page, "Отменить").press("Enter");
  await expect(field).toBeFocused();

  await page.goto("/dm?view=add");
  const name = page.getByPlaceholder("Имя пользователя");
  await name.click();
  await page.keyboard.type("Вера");
  await press(page, button(page, "Отправить"), { times: 2 });
  // Focus is judged once the button is no longer busy, so that a change at the end of the sending
  // counts too.
  await expect(button(page, "Отправить")).toHaveAttribute("aria-busy", "false");
  await expect(name).toBeFocused();
});
