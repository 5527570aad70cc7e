/*
 * Drives the list of dialogs in a browser against a running service: its order and marks, its
 * menus, its search, and how it behaves on a phone or when it comes late or fails. Each test makes
 * its own people, prepares friendships and dialogs by requests, and hands a session to the browser
 * context before a page is opened. Whoever has to see or do something beside the main page gets a
 * page in another context, or a gateway connection with no page at all. Rows are found by the
 * names in them, so the people's names decide what a locator finds.
 */
import type { Locator, Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import type { TestService } from "../service/aService.testing";
import type { Dialog } from "../src/core/records";
import { press } from "./hand";
import { befriend, expect, handSession, test } from "./service";

/**
 * What is looked for through this stays within the list, apart from the same names in the heading
 * of the open dialog.
 */
const list = (page: Page): Locator => page.locator(".dm-sidebar");
/**
 * A string in `hasText` matches a part of the row's text, so "Борис" would also find a group
 * titled "Анна, Борис, Вера". Where both can stand in the list, a test has to ask for more than
 * this does.
 */
const entry = (page: Page, name: string): Locator =>
  list(page).locator(".dm-row", { hasText: name });
/**
 * Gives the titles from top to bottom as they are at this moment, without waiting for any to come.
 * Callers therefore poll it until the order is the expected one.
 */
const names = (page: Page): Promise<string[]> =>
  list(page).locator(".dm-row .row-title").allTextContents();
/** In the question that stands over the page. */
const agree = (page: Page, action: string): Promise<void> =>
  page.getByRole("dialog").getByRole("button", { name: action, exact: true }).click();
/**
 * Exists only where a dialog is open, so waiting for it also waits for the dialog.
 */
const field = (page: Page): Locator => page.locator(".composer textarea");

/**
 * The menu is looked for in the whole page and not in the list, since it needn't be drawn inside
 * the row that opened it. The row must be there, or the click waits for it.
 */
async function choose(page: Page, name: string, action: string): Promise<void> {
  await entry(page, name).click({ button: "right" });
  await page.getByRole("menuitem", { name: action }).click();
}

// Anna's page is the one that is watched. Boris writes from a page of his own, because it is
// needed at the end to see the clearing; Vera only needs a connection.
test("the list follows what others write, and keeps pins, mutes and clearings", async ({
  context,
  page,
  otherContext,
  service,
}) => {
  const [anna, boris, vera] = await service.people("Анна", "Борис", "Вера");
  await befriend(boris, anna);
  await befriend(vera, anna);
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const { id: verasId } = await vera.post<Dialog>(`/dm/dialog/${anna.id}`);
  const verasGateway = await vera.connect();
  // Nothing comes back from the emit that the test could await, so each use is followed by a wait
  // for its effect on Anna's page.
  const write = (content: string) =>
    verasGateway.emit("dm.send", { dialogId: verasId, content, attachmentIds: [] });

  // The session belongs to the context, so it has to be there before the first address is opened
  // in it.
  await handSession(context, anna, service.origin);
  await handSession(otherContext, boris, service.origin);
  const his = await otherContext.newPage();
  // One id serves both pages, as the dialog is the same for its two members.
  await Promise.all([page.goto(`/dm/${id}`), his.goto(`/dm/${id}`)]);
  await field(his).fill("Чайник вскипел");
  await field(his).press("Enter");
  await expect(page.locator(".message")).toContainText("Чайник вскипел");
  // Vera's dialog was made later, but Boris has written since, which puts him above her. The
  // referrals stay first in each order that is expected here.
  await expect.poll(() => names(page)).toEqual(["Рефералы", "Борис", "Вера"]);

  // Anna has Boris's dialog open, so what Vera writes counts as unread, and her row rises above
  // his.
  write("Где скатерть?");
  await expect(entry(page, "Вера").getByLabel("Непрочитанных: 1")).toBeVisible();
  await expect.poll(() => names(page)).toEqual(["Рефералы", "Вера", "Борис"]);

  // The pin has to outweigh the time of the last message: Vera wrote later than Boris, and still
  // he comes to stand above her.
  await choose(page, "Борис", "Закрепить");
  await choose(page, "Вера", "Выключить уведомления");
  await expect.poll(() => names(page)).toEqual(["Рефералы", "Борис", "Вера"]);
  await expect(entry(page, "Вера").getByLabel("Без уведомлений")).toBeVisible();
  // As for a dialog that isn't among the latest, which are all that the notices read.
  await page.route("**/dm?limit=200", (route) => route.fulfill({ json: [] }));
  // The reload empties the page's memory, and the request answered with an empty array can't bring
  // the marks back either, so they have to come with what else the page reads.
  await page.reload();
  await expect(entry(page, "Борис").getByLabel("Закреплён")).toBeVisible();
  await expect(entry(page, "Вера").getByLabel("Без уведомлений")).toBeVisible();

  // The word stands in Vera's message and not in her name, so the search has to look through what
  // was written.
  await list(page).getByRole("searchbox").fill("скатерть");
  await list(page).getByRole("link", { name: "Вера" }).click();
  await expect(page.locator(".message")).toContainText("Где скатерть?");
  // Boris's row is needed next, and nothing in his dialog matches the word, so the search has to
  // be emptied first.
  await list(page).getByRole("searchbox").fill("");

  await choose(page, "Борис", "Очистить чат");
  // Without this box the clearing would be Anna's alone, and the expectation on his page below
  // could not be met.
  await page.getByLabel("Удалить также для Борис").check();
  await agree(page, "Очистить");
  // His page has been open on the dialog all along and isn't reloaded, so the messages have to
  // vanish from it live.
  await expect(his.locator(".message")).toHaveCount(0);
});

// An old moment is put where the service keeps it, and then each person goes offline before Anna's
// eyes. The status must name today and not the old date.
test("who was seen to go was here until then, however old the list is", async ({
  context,
  page,
  service,
}) => {
  const [anna, boris, vera] = await service.people("Анна", "Борис", "Вера");
  // `shows` is how much each lets others know, and `told` is how the status must end: with a time
  // such as ", 14:05:09" for Boris, with the four digits of the year for Vera. Being bound to the
  // end, the second pattern would fail if a time followed the date.
  const people = [
    { client: boris, name: "Борис", shows: "datetime", told: /, \d\d:\d\d:\d\d$/ },
    { client: vera, name: "Вера", shows: "date", told: /\d{4}$/ },
  ];
  const gateways = [];
  for (const { client, shows } of people) {
    await befriend(client, anna);
    await anna.post(`/dm/dialog/${client.id}`);
    await client.patch("/users/me", { lastSeenVisibility: shows });
    gateways.push(await client.connect());
    // Written straight into the service's world, past its requests, and before the page is opened,
    // so that the page begins with a moment that is long past.
    users(service.service.world).get(client.id)!.lastSeenAt = "2026-01-05T12:00:00.000Z";
  }
  await handSession(context, anna, service.origin);
  await page.goto("/dm?view=referrals");
  // The page must have drawn Vera as online before anybody goes, or there would be no going to be
  // seen.
  await expect(entry(page, "Вера").locator(".status-dot.is-online")).toBeVisible();
  for (const gateway of gateways) gateway.emit("presence.heartbeat");
  // Gives a form like 05.01.2026. The zone is named so that the day doesn't hang on where the test
  // runs: shortly before midnight in Moscow another zone may have another date.
  const today = new Date().toLocaleDateString("ru-RU", { timeZone: "Europe/Moscow" });
  for (const { client, name, told } of people) {
    // The gateway connections stay open; it is the chosen status that makes the person offline for
    // Anna.
    await client.patch("/users/me/status", { status: "offline" });
    await entry(page, name).click();
    const status = page.locator(".dialog-status");
    // This waits until today's date is there, and the next expectation then looks at how the same
    // text ends.
    await expect(status).toContainText(`Был(а) в сети: ${today}`);
    await expect(status).toHaveText(told);
  }
});

// Three pages belong to Anna: the one that gives the name, a second tab of the same browser
// context, and one in a context that shares no storage with it, as another device would.
test("a new name of a group stands in the other tabs and devices of who gave it", async ({
  context,
  page,
  otherContext,
  service,
}) => {
  const [anna, boris, vera] = await service.people("Анна", "Борис", "Вера");
  const participantIds = [boris.id, vera.id];
  const { id } = await anna.post<Dialog>("/dm/group-dialog", { participantIds });
  const others = [await context.newPage(), await otherContext.newPage()];
  // Both contexts get Anna's session; `otherContext` is her second device here, not another
  // person.
  for (const one of [context, otherContext]) await handSession(one, anna, service.origin);
  // Each page opens the group before it is renamed, so the new name must reach the others without
  // a load.
  for (const one of [page, ...others]) await one.goto(`/dm/${id}`);
  await press(page, page.getByRole("button", { name: "Изменить название" }));
  await page.getByLabel("Новое название").fill("Поход");
  await press(page, page.getByRole("button", { name: "Сохранить" }));
  // The row and the heading are two places that show the name, and either could keep the old one
  // while the other follows.
  for (const other of others) {
    await expect(entry(other, "Поход")).toBeVisible();
    await expect(other.locator(".dialog-heading")).toContainText("Поход");
  }
});

// Anna founds the group on her page while Boris watches on his. He then leaves, and she deletes
// what remains, so each step is checked on the page of whoever is left with its result.
test("a group is made, left and taken apart, each as the others see it", async ({
  context,
  page,
  otherContext,
  service,
}) => {
  const [anna, boris, vera] = await service.people("Анна", "Борис", "Вера");
  // Both must be friends of Anna before the page is opened, because she picks the members from her
  // friends by checkbox.
  await befriend(boris, anna);
  await befriend(vera, anna);
  await handSession(context, anna, service.origin);
  await handSession(otherContext, boris, service.origin);
  const his = await otherContext.newPage();
  // Opened before the group exists, so its row has to appear on Boris's page while he looks at
  // something else.
  await his.goto("/dm?view=friends");
  await page.goto("/dm?view=friends");
  await page.getByRole("button", { name: "Создать групповой чат" }).click();
  await page.getByRole("checkbox", { name: "Борис" }).check();
  await page.getByRole("checkbox", { name: "Вера" }).check();
  await agree(page, "Создать");
  // The digits at the end show that the service has made the group and that the client has gone
  // into it.
  await page.waitForURL(/\/dm\/\d+$/);
  // No name is given, so the title is put together from the members. That makes it change with
  // them: once Boris has left, the same group is called "Анна, Вера".
  const group = "Анна, Борис, Вера";
  await expect(entry(page, group)).toHaveAttribute("aria-current", "page");

  // On a slow device, too, what follows a press is meant for the page that it has opened.
  const tools = await otherContext.newCDPSession(his);
  // Makes his page's processor twelve times slower, from here to the end of the test. It goes
  // through the browser's DevTools protocol, which ties this test to Chromium.
  await tools.send("Emulation.setCPUThrottlingRate", { rate: 12 });
  await entry(his, group).click();
  // Only the address is awaited and not the drawn dialog, so the menu is opened at the moment when
  // the page may still be busy.
  await his.waitForURL(/\/dm\/\d+$/);
  await choose(his, group, "Выйти из группового чата");
  await agree(his, "Выйти");
  await expect(entry(his, group)).toHaveCount(0);
  await expect(his, "nobody stays in a dialog that has gone").toHaveURL(/\/dm$/);

  // The row found by the new title shows that his leaving has reached Anna's page.
  await expect(entry(page, "Анна, Вера")).toBeVisible();
  await choose(page, "Анна, Вера", "Удалить групповой чат");
  await agree(page, "Удалить");
  await expect(entry(page, "Анна, Вера")).toHaveCount(0);
  // The end of the pattern rules out an address with an id, so she may not be led on into another
  // dialog or left in the deleted one.
  await expect(page).toHaveURL(/\/dm$/);
});

// Blocking has to take Anna out of the open dialog and the row out of her list, though the dialog
// itself remains.
test("whoever is blocked is left for good", async ({ context, page, service }) => {
  const [anna, boris] = await service.people("Анна", "Борис");
  await befriend(boris, anna);
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  await handSession(context, anna, service.origin);
  await page.goto(`/dm/${id}`);
  // Opens the menu by key and closes it again, so that the choice below is made from a menu that
  // has been opened a second time.
  await entry(page, "Борис").press("ContextMenu");
  await page.keyboard.press("Escape");
  await choose(page, "Борис", "Заблокировать");
  await agree(page, "Заблокировать");
  // She must land among the friends and not at the bare address, which would lead straight back,
  // as the last step shows.
  await expect(page.getByRole("heading", { name: "Все друзья" })).toBeVisible();
  await expect(entry(page, "Борис")).toHaveCount(0);
  // Their dialog is still the first one that there is.
  await page.goto("/dm");
  // The bare address opens the first dialog there is. Ending at the same id proves that the dialog
  // outlived the blocking.
  await page.waitForURL(`**/dm/${id}`);
});

// The list's request is made to fail at a width where the list is folded, and the notice is then
// measured, as text that sticks out would be cut.
test("a folded list tells within its own width that it can't be read", async ({
  context,
  page,
  service,
}) => {
  const [anna] = await service.people("Анна");
  await handSession(context, anna, service.origin);
  // The question mark in the pattern picks the request that has a query, so requests for a single
  // dialog pass to the service.
  await page.route(/\/api\/dm\?/, (route) => route.fulfill({ status: 503 }));
  await page.setViewportSize({ width: 1000, height: 700 });
  await page.goto("/dm?view=friends");
  const failure = list(page).getByRole("alert");
  await expect(failure).toContainText("Не удалось загрузить диалоги.");
  // `scrollWidth` counts what sticks out and `clientWidth` doesn't. Text 180 wide in a box of 64
  // would give 116; 0 means that everything fits.
  expect(await failure.evaluate((box) => box.scrollWidth - box.clientWidth)).toBe(0);
  // The pointer unfolds the list, and the button to try again must then lie within the screen.
  await list(page).hover();
  await expect(failure.getByRole("button", { name: "Повторить" })).toBeInViewport();
});

// Lists open as windows over a phone's page. Going on to a dialog must close them, and so must
// going back to the page they were opened on, which could otherwise show them open again.
test("on a phone lists give way to the dialog, also for who comes back to where he opened them", async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  const [anna, boris, vera] = await service.people("Анна", "Борис", "Вера");
  await befriend(anna!, boris!);
  await anna!.post(`/dm/dialog/${boris!.id}`);
  // Boris is in the group as well as in a dialog of his own, so his name stands in two rows.
  const participantIds = [boris!.id, vera!.id];
  const group = await anna!.post<Dialog>("/dm/group-dialog", { participantIds });
  await handSession(page.context(), anna!, service.origin);
  await page.goto("/dm?view=friends");
  // Looked for in the main part only, because the phone's own bar has an entry with the same
  // title.
  await page.getByRole("main").getByRole("button", { name: "Чаты" }).click();
  const sheet = page.getByRole("dialog", { name: "Диалоги" });
  // The exact name keeps the group's link out, which holds his name among others.
  await sheet.getByRole("link", { name: "Борис", exact: true }).click();
  await expect(page.locator(".composer")).toBeVisible();
  await expect(sheet).toHaveCount(0);
  await page.getByRole("main").getByRole("button", { name: "Чаты" }).click();
  // Now the sheet is open and has a menu over it, so that going back has two layers to clear.
  await sheet.getByRole("link", { name: "Борис", exact: true }).click({ button: "right" });
  await expect(page.getByRole("menu")).toBeVisible();
  // Leads from the dialog to the friends, the page on which the sheet was first opened.
  await page.goBack();
  await expect(page.getByRole("heading", { name: "Друзья" })).toBeVisible();
  await expect(sheet).toHaveCount(0);
  await expect(page.getByRole("menu")).toHaveCount(0);

  // The same once more with the members of a group: from their window by way of Boris into his
  // dialog, and back again.
  await page.goto(`/dm/${group.id}`);
  await page.getByRole("button", { name: "Участники" }).click();
  const members = page.getByRole("dialog", { name: /^Участники/ });
  await members.getByRole("button", { name: "Борис" }).click();
  await page.getByRole("button", { name: "Личные сообщения" }).click();
  await expect(page.locator(".dm-phone-place")).toContainText("Диалог с Борис");
  await page.goBack();
  // Vera is a member of the group and has no part in the dialog with Boris, so her name shows that
  // the group is what came back.
  await expect(page.locator(".dm-phone-place")).toContainText("Вера");
  await expect(members).toHaveCount(0);
});

/** Somebody with one dialog. */
async function signInOnPhone(page: Page, service: TestService): Promise<void> {
  await page.setViewportSize({ width: 390, height: 844 });
  const [anna, boris] = await service.people("Анна", "Борис");
  await befriend(anna!, boris!);
  await anna!.post(`/dm/dialog/${boris!.id}`);
  // No address is opened here. The callers do that themselves, after they have set their routes,
  // or the first request for the list would slip by.
  await handSession(page.context(), anna!, service.origin);
}

/** The list of dialogs comes only once the result is called. */
async function holdBackList(page: Page): Promise<() => void> {
  let answer = (): void => {};
  // The function given to a promise runs at once, so `answer` is already the real resolver when it
  // is returned below.
  const answered = new Promise<void>((resolve) => (answer = resolve));
  // Every request for the list waits for the same promise. Once that is resolved it stays so, and
  // later requests pass without delay.
  await page.route(/\/api\/dm\?/, (route) => answered.then(() => route.continue()));
  return answer;
}

// The bare address leads into the latest dialog as soon as the list is known. Whatever was opened
// before must outlive that change of page, which is tried with a sheet and with a window opened
// from one.
test("what was opened before the list came stays when the page leads into the latest dialog", async ({
  page,
  service,
}) => {
  await signInOnPhone(page, service);
  const bar = page.locator(".dm-phone-bar");
  for (const [button, title] of [
    ["Чаты", "Диалоги"],
    ["Разделы", "Создать общий чат"],
  ] as const) {
    // Each round needs a promise of its own, since the one before has been resolved and would hold
    // nothing back.
    const answer = await holdBackList(page);
    await page.goto("/dm");
    await bar.getByRole("button", { name: button }).click();
    if (button === "Разделы") await page.getByTitle("Создать групповой чат").click();
    const opened = page.getByRole("dialog", { name: title });
    // Must be seen before the list is let through, or the order that the test is about would not
    // be certain.
    await expect(opened).toBeVisible();
    answer();
    await page.waitForURL(/dm\/\d+$/);
    // Asked only to be in the page, not to be seen, because the opened window still stands over
    // it.
    await expect(page.locator(".composer")).toBeAttached();
    await expect(opened).toBeVisible();
    // Waits for handlers that still run and takes the routes away, so the next round starts with
    // its own alone.
    await page.unrouteAll({ behavior: "wait" });
  }
});

// The arriving list would lead into a dialog and take the field away in the middle of a word.
// Beginning to write has to keep the page where it is.
test("whoever has begun to write a name before the list came stays with it", async ({
  page,
  service,
}) => {
  await signInOnPhone(page, service);
  const answer = await holdBackList(page);
  await page.goto("/dm");
  const name = page.getByLabel("Имя пользователя");
  await name.click();
  await page.keyboard.type("Вера");
  answer();
  // A link to Boris can only come from the list, so from here on the page has had its chance to
  // move.
  await expect(page.locator("a[href^='/dm/']").filter({ hasText: "Борис" })).toBeAttached();
  // Typed to whatever has the focus, not to the field by name. The full name arrives only if the
  // field is still the same and still focused.
  await page.keyboard.type(" Орлова");
  await expect(name).toHaveValue("Вера Орлова");
  // Read once and without waiting: the list has come and the later keys have been handled.
  expect(page.url()).toMatch(/dm$/);
  // Asking for the chats afresh ends the exception, and the latest dialog opens as usual.
  await page.getByTitle("Чаты").click();
  await expect(page, "he has come anew").toHaveURL(/dm\/\d+$/);
});

// The keys are sent to the page and not to a field, so the test fails if the focus stays in the
// search once the friend is chosen.
test("whoever has found a friend in the search writes to him, and not into the search", async ({
  page,
  service,
}) => {
  const [anna, boris] = await service.people("Анна", "Борис");
  await befriend(boris!, anna!);
  await handSession(page.context(), anna!, service.origin);
  await page.goto("/dm?view=add");
  await press(page, list(page).getByRole("searchbox"));
  await page.keyboard.type("Бор");
  await press(page, list(page).getByRole("button", { name: "Борис" }));
  // The field must be there before the next keys, which go wherever the focus is and wait for
  // nothing.
  await expect(field(page)).toBeVisible();
  await page.keyboard.type("hi");
  await expect(field(page)).toHaveValue("hi");
});
