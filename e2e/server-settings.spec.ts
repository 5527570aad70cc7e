/*
 * Drives the guild settings in a browser as owner, manager or ordinary member, on wide screens and
 * phones. Tests enter as a demo person and often keep the returned client, which speaks to the
 * service beside the page: it prepares roles, plays a second manager or reads what was really
 * stored. Many tests compare the three views of one change: what the page shows at once, what
 * another open page hears of it and what the service keeps. The demo guild starts with three
 * roles, and the expected totals build on that.
 */
import type { Locator, Page } from "@playwright/test";
import { addUser } from "../service/accounts/users";
import { signIn } from "../service/aService.testing";
import type { Client, TestService } from "../service/aService.testing";
import { enlist } from "../service/guilds/members";
import { guilds } from "../service/guilds/rows";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import type { Channel, ChannelCategory, PermissionOverride, Role } from "../src/core/records";
import { bringIntoSight, compose, drag, press } from "./hand";
import { expect, handSession, test } from "./service";

/**
 * Compared as a whole list, so a missing, additional or misplaced tab fails the test.
 */
const TABS = [
  "Основные",
  "Роли",
  "Категории",
  "Доступ",
  "Приглашения",
  "Пользователи",
  "Стикеры",
  "Магазин",
  "Достижения",
  "Модерация",
];

const tab = (page: Page, name: string): Locator =>
  page.getByRole("navigation", { name: "Меню" }).getByRole("button", { name });
/**
 * This placeholder shows only to those who may write here; others get a different one, so the
 * locator tells about the permission too.
 */
const field = (page: Page) => page.getByPlaceholder("Написать сообщение...");

/** Somebody in the demo world's first guild, which Anna owns, with its page open. */
async function enter(
  page: Page,
  { origin }: TestService,
  name: string,
  query = "",
): Promise<Client> {
  // The same signed-in person serves the browser and the direct calls.
  const person = await signIn(origin, `${name}@velmora.test`, DEMO_PASSWORD);
  await handSession(page.context(), person, origin);
  await page.goto(`/guilds/1${query}`);
  return person;
}

/** Every request of the page is answered a second late. */
async function slowDown(page: Page): Promise<void> {
  await page.route("**/api/**", async (route) => {
    // The wait comes before the request goes on, so the service too learns of each change late.
    // Calls through a Client don't pass this route.
    await new Promise((goOn) => setTimeout(goOn, 1000));
    await route.continue();
  });
}

test("owner, manager and member see the same tabs, and why they can't change what they may not", async ({
  page,
  service,
  otherContext,
}) => {
  const anna = await enter(page, service, "anna");
  await page.getByRole("button", { name: "Server menu" }).click();
  await page.getByRole("menuitem", { name: "Настройки" }).click();
  await expect(page.getByRole("navigation", { name: "Меню" }).getByRole("button")).toHaveText(TABS);
  await expect(page.getByLabel("Название сервера")).toBeEnabled();
  await page.keyboard.press("Escape");
  // Closing the settings must give focus back to the button from which they were opened.
  await expect(page.getByRole("button", { name: "Server menu" })).toBeFocused();

  const other = await otherContext.newPage();
  await enter(other, service, "boris", "?settings=1");
  // The query opens the settings and is then taken out of the address.
  await expect(other).toHaveURL(/\/guilds\/1$/);
  await expect(other.getByRole("navigation", { name: "Меню" }).getByRole("button")).toHaveText(
    TABS,
  );
  await expect(other.getByText("У вас нет прав для изменения основных настроек")).toBeVisible();
  await expect(other.getByLabel("Название сервера")).toBeDisabled();
  await tab(other, "Роли").click();
  await expect(other.getByText("У вас нет прав на управление ролями")).toBeVisible();

  // His role learns to manage roles, and he sees it at once.
  const roles = await anna.get<Role[]>("/roles/1");
  const pioneers = roles.find(({ name }) => name === "Первопроходец")!;
  // The list of permissions is sent whole, so the ones he has are repeated before the new one.
  await anna.patch(`/roles/${pioneers.id}`, {
    ...pioneers,
    permissions: [...pioneers.permissions, "role.manage"],
  });
  await expect(other.getByText("Всего ролей: 3")).toBeVisible();
  await other.getByRole("button", { name: "Модератор", exact: true }).click();
  await expect(other.getByLabel("Название роли").last()).toBeDisabled();
  await other.getByRole("button", { name: "@everyone", exact: true }).click();
  await expect(other.getByRole("switch", { name: "Управление сервером" })).toBeEnabled();
});

test("what a role may do in a channel is felt at once, and the last press is kept", async ({
  page,
  service,
  otherContext,
}) => {
  const anna = await enter(page, service, "anna", "?settings=1");
  const other = await otherContext.newPage();
  await enter(other, service, "boris");
  // Shows that he may write before the change, so the refusal further down comes from the press
  // and not from the demo data.
  await expect(field(other)).toBeEnabled();

  await tab(page, "Доступ").click();
  await page.getByRole("button", { name: /# общий/ }).click();
  await page.getByRole("button", { name: "Отправка: Запрещено" }).click();
  await expect(page.getByText("Изменения сохранены")).toBeVisible();
  await expect(other.getByPlaceholder("Нет прав для отправки сообщений")).toBeVisible();
  await page.getByRole("button", { name: /# кооператив/ }).click();
  await page.getByRole("button", { name: "Просмотр: Запрещено" }).click();
  await expect(other.getByRole("navigation", { name: "Каналы" })).not.toContainText("кооператив");

  // Whoever leaves the page at once has changed it all the same.
  await page.getByRole("button", { name: /# общий/ }).click();
  await page.getByRole("button", { name: "Отправка: Разрешено" }).click();
  // Nothing is awaited between the press and the reload, so the change must survive the page that
  // sent it.
  await page.reload();
  await expect(field(other)).toBeEnabled();

  const channels = await anna.get<Channel[]>("/channels/1");
  const open = channels.find(({ name }) => name === "общий")!;
  const rows = await anna.get<PermissionOverride[]>(`/channels/${open.id}/permissions`);
  // A list is matched with its length: a single row is left, in which the later permission has
  // replaced the earlier ban.
  expect(rows).toMatchObject([{ allow: ["message.send"], deny: [] }]);
});

test("among thirty roles, what is chosen is in sight beside its list", async ({
  page,
  service,
}) => {
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  // Twenty-seven on top of the three that exist make thirty, more than the list can show at once.
  for (let number = 1; number <= 27; number += 1) {
    await anna.post("/roles/1", { name: `Отряд ${number}`, color: "#4ad8c5" });
  }
  await enter(page, service, "anna", "?settings=1");
  await tab(page, "Доступ").click();
  // It is the last one of all.
  await expect(page.getByRole("button", { name: "@everyone everyone" })).toBeInViewport({
    ratio: 0.9,
  });
  await expect(page.getByRole("button", { name: "Просмотр: Запрещено" })).toBeInViewport();

  await tab(page, "Роли").click();
  // Until then the tab before shows, which lists the same roles.
  await expect(page.getByText("Всего ролей: 30")).toBeVisible();
  await page.getByRole("button", { name: "Отряд 27", exact: true }).click();
  // The last role is chosen, and still the list's button for a new one and the chosen role's own
  // controls must all be in view together.
  for (const name of ["Удалить роль", "Создать", "Отряд 27"]) {
    await expect(page.getByRole("button", { name, exact: true })).toBeInViewport({ ratio: 0.9 });
  }
});

test("forty quick presses on a slow service leave the lists as they show", async ({
  page,
  service,
}) => {
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  for (let number = 1; number <= 8; number += 1) {
    // One after another, so that they stand in this order.
    await anna.post("/roles/1", { name: `Отряд ${number}`, color: "#4ad8c5" });
  }
  await enter(page, service, "anna", "?settings=1");
  await tab(page, "Роли").click();
  await expect(page.getByText("Всего ролей: 11")).toBeVisible();
  // Slowed only after the page and the roles have loaded, so that the delay meets the presses
  // alone.
  await slowDown(page);

  const shownRoles = page.locator(".server-role-list .row-title");
  // Ten rounds of two presses here and five channels with four choices below make forty. The
  // number in the name runs 8, 7, 6, 5 and begins again, so roles are moved while earlier moves
  // are still unanswered.
  for (let press = 0; press < 10; press += 1) {
    await page.getByRole("button", { name: `Переместить выше: Отряд ${8 - (press % 4)}` }).click();
    const senior = press % 2 ? "Модератор" : "Первопроходец";
    await page.getByRole("button", { name: `Переместить ниже: ${senior}` }).click();
  }
  // The order is read from the page while replies are still due. It becomes the measure for the
  // service and for the page at the end.
  const wanted = await shownRoles.allInnerTexts();
  expect(wanted.at(-1)).toBe("@everyone");

  await tab(page, "Доступ").click();
  const choices = [
    "Просмотр: Запрещено",
    "Отправка: Запрещено",
    "Голос: Запрещено",
    "Видео: Разрешено",
  ];
  // Two channels come twice, so their choices are pressed again while the first ones may still be
  // on their way. A repeated press must leave a choice as it is.
  for (const channel of ["# общий", "# кооператив", "# фото", "# общий", "# кооператив"]) {
    await page.getByRole("button", { name: new RegExp(channel) }).click();
    for (const choice of choices) {
      await page.getByRole("button", { name: choice }).click();
    }
  }
  // More patience than usual, as each request is held for a second.
  await expect(page.getByText("Изменения сохранены")).toBeVisible({ timeout: 15_000 });
  const channels = await anna.get<Channel[]>("/channels/1");
  for (const name of ["общий", "кооператив", "фото"]) {
    const { id } = channels.find((channel) => channel.name === name)!;
    // Asked repeatedly, because the direct call can overtake changes that the page is still
    // sending.
    await expect
      .poll(async () => (await anna.get<PermissionOverride[]>(`/channels/${id}/permissions`))[0])
      .toMatchObject({
        allow: ["voice.video"],
        deny: ["channel.view", "message.send", "voice.speak"],
      });
  }
  await expect
    .poll(async () => (await anna.get<Role[]>("/roles/1")).map(({ name }) => name))
    .toEqual(wanted);
  await tab(page, "Роли").click();
  await expect(shownRoles).toHaveText(wanted);
});

test("presses in one place go on with the same role until the hand moves", async ({
  page,
  service,
}) => {
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  // One after another, which fixes their order; with the three existing roles there are five.
  for (const name of ["Совы", "Жаворонки"]) await anna.post("/roles/1", { name, color: "#4ad8c5" });
  await enter(page, service, "anna", "?settings=1");
  await tab(page, "Роли").click();
  const roles = page.locator(".server-role-list .row-title");
  await expect(roles).toHaveCount(5);
  // Four names are taken apart, and rest holds the fifth.
  const [first, second, third, fourth, ...rest] = await roles.allInnerTexts();
  const newRole = page.getByPlaceholder("Название роли");
  await newRole.fill("Дятлы");
  const up = page.getByRole("button", { name: `Переместить выше: ${fourth}` });
  const place = await press(page, up);
  // The role moves up at each press and its button with it, but the pointer stays. Three presses
  // in all carry the role from the fourth place to the first.
  for (let more = 1; more <= 2; more += 1) await press(page, place);
  await expect(roles).toHaveText([fourth!, first!, second!, third!, ...rest]);
  await expect(newRole, "whoever writes, writes on").toBeFocused();
  // Already at the top, the role can't rise further. The press must be spent on it and not on the
  // role that now lies under the pointer.
  await press(page, place);
  await expect(roles, "it has arrived").toHaveText([fourth!, first!, second!, third!, ...rest]);

  // Moving away and back ends the series. In the order fourth, first, second, third the pointer is
  // over third, so the next press lifts that one above second.
  await page.mouse.move(place.x, place.y - 50);
  await press(page, place);
  await expect(roles).toHaveText([fourth!, first!, third!, second!, ...rest]);
});

test("a role's long name covers nothing", async ({ page, service }) => {
  // Ninety letters without a space, so there is no word boundary at which the line could break.
  const name = "Хранитель".repeat(10);
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  await anna.post("/roles/1", { name, color: "#4ad8c5" });
  await enter(page, service, "anna", "?settings=1");
  await tab(page, "Роли").click();
  const up = page.getByRole("button", { name: `Переместить выше: ${name}` });
  await expect(up).toBeInViewport({ ratio: 0.9 });
  await tab(page, "Доступ").click();
  // Playwright clicks only what really receives the pointer at that point, so a name lying over
  // these buttons would make the clicks fail.
  await page.getByRole("button", { name, exact: true }).click();
  await page.getByRole("button", { name: "Просмотр: Запрещено" }).click();
  await expect(page.getByText("Изменения сохранены")).toBeVisible();
});

test("no press goes on from a deleted role to another, and a role's name takes it from nobody", async ({
  page,
  service,
}) => {
  await enter(page, service, "anna", "?settings=1");
  await tab(page, "Пользователи").click();
  const taken = page.getByRole("button", { name: "Удалить роль: Модератор" });
  await expect(taken).toBeVisible();
  // A press on the role's name itself must not remove it; only the button beside it does.
  await page.locator(".server-members").getByText("Модератор", { exact: true }).click();
  await expect(taken).toBeVisible();
  await taken.click();
  await expect(taken).toHaveCount(0);

  await tab(page, "Роли").click();
  // Exact, so that the removing buttons of the members, whose names begin with the same words,
  // don't match.
  const remove = page.getByRole("button", { name: "Удалить роль", exact: true });
  await remove.click();
  await expect(page.getByText("Всего ролей: 2")).toBeVisible();
  // After the deletion no other role is chosen in its place. With no such button left, a further
  // press can't delete a second role.
  await expect(remove).toHaveCount(0);
});

test("two managers change a server without taking back each other's words", async ({
  page,
  service,
}) => {
  const anna = await enter(page, service, "anna", "?settings=1");
  const name = page.getByLabel("Название сервера");
  // Left unsaved on purpose: the other manager's description must come in without wiping it.
  await name.fill("Совы");
  await anna.patch("/guilds/1", { description: "Слова другого" });
  await expect(page.getByLabel("Описание")).toHaveValue("Слова другого");

  await tab(page, "Доступ").click();
  await page.getByRole("button", { name: /# общий/ }).click();
  const denied = page.getByRole("button", { name: "Голос: Запрещено" });
  // Checked before the other change is sent, so that the pressed state afterwards can only come
  // from it.
  await expect(denied).toHaveAttribute("aria-pressed", "false");
  // The role at position 0 is the one for everybody, so it is found by place and not by name.
  const [everyone] = (await anna.get<Role[]>("/roles/1")).filter(({ position }) => position === 0);
  const open = (await anna.get<Channel[]>("/channels/1")).find(({ name: one }) => one === "общий")!;
  const overrides = [{ roleId: everyone!.id, allow: [], deny: ["voice.speak"] }];
  await anna.patch(`/channels/${open.id}/permissions`, { overrides });
  await expect(denied).toHaveAttribute("aria-pressed", "true");

  await tab(page, "Категории").click();
  await page.getByRole("button", { name: /Создать категорию/ }).click();
  // The service refuses this name. The input must stay open for a second try, and the success of
  // that has to clear the alert.
  await page.getByLabel("Название категории").fill("игры");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Не удалось создать категорию.");
  await page.getByLabel("Название категории").fill("Архив");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Сохранено")).toBeVisible();
  await expect(page.getByRole("alert")).toHaveCount(0);
  const categories = await anna.get<ChannelCategory[]>("/channel-categories/1");
  expect(categories.at(-1)?.name).toBe("Архив");

  await tab(page, "Основные").click();
  // The name typed at the start has outlived the visits to other tabs.
  await expect(name).toHaveValue("Совы");
  await page.getByRole("button", { name: "Сохранить изменения" }).click();
  await expect(page.getByText("Настройки сохранены.")).toBeVisible();
  await expect(page.getByText("Нет изменений")).toBeVisible();
  // Saving the name must leave the other manager's description as he set it.
  expect(await anna.get("/guilds/1")).toMatchObject({ name: "Совы", description: "Слова другого" });
});

test("a member gets a role, is found by it, and is sent away", async ({ page, service }) => {
  await enter(page, service, "anna", "?settings=1");
  await tab(page, "Пользователи").click();
  const card = (name: string) => page.locator(".server-member", { hasText: name });
  await card("Егор Шубин").getByRole("button", { name: "+ Добавить" }).click();
  await page.getByRole("menuitem", { name: "Модератор" }).click();
  await expect(card("Егор Шубин")).toContainText("1 ролей");
  await page.getByRole("tab", { name: "Без ролей" }).click();
  await expect(page.locator(".server-member")).toHaveCount(2);
  await page.getByRole("tab", { name: "Все" }).click();
  // Typed in small letters, though the name has a capital, so the search must not depend on case.
  await page.getByLabel("Поиск по никнейму...").fill("егор");
  await expect(page.locator(".server-member")).toHaveCount(1);
  await card("Егор Шубин").getByRole("button", { name: "Открыть меню" }).click();
  await page.getByRole("menuitem", { name: "Кикнуть пользователя" }).click();
  await page.getByRole("button", { name: "Подтвердить" }).click();
  // The search still holds the name, so once he is gone nobody matches and the list is empty.
  await expect(page.getByText("Ничего не найдено.")).toBeVisible();
});

test("on a phone a finger goes on scrolling, also from the lists of roles and members", async ({
  browser,
  service,
}) => {
  const viewport = { width: 360, height: 640 };
  const phone = { baseURL: service.origin, viewport, hasTouch: true, isMobile: true };
  const context = await browser.newContext(phone);
  const page = await context.newPage();
  const anna = await enter(page, service, "anna");
  // Enough roles to make the page longer than the phone's screen.
  for (let number = 1; number <= 12; number += 1) {
    await anna.post("/roles/1", { name: `Роль ${number}`, color: "#ff0000" });
  }
  const guild = guilds(service.service.world).get(1)!;
  // Added directly in the service while the page is open on something else; the settings are
  // loaded afterwards with all of them.
  for (let number = 1; number <= 60; number += 1) {
    const guest = { username: `Гость ${number}`, email: `${number}@example.com`, passwordHash: "" };
    enlist(service.service, guild, addUser(service.service, guest).id, guild.createdAt);
  }
  await page.goto("/guilds/1?settings=1");
  const scrolled = () => page.locator(".settings-cover").evaluate((one) => one.scrollTop);
  const tapTab = async (name: string) => {
    // The tab may lie outside the narrow screen, so it is scrolled into view before the finger
    // goes there.
    await bringIntoSight(tab(page, name));
    await tab(page, name).tap();
  };
  await tapTab("Роли");
  // The finger starts on a role's button and goes up, and this must scroll the page as if it had
  // started beside it.
  await drag(page, page.getByRole("button", { name: "Роль 1", exact: true }), { y: -200 });
  await expect.poll(scrolled).toBeGreaterThan(100);

  await tapTab("Пользователи");
  const list = page.locator(".server-members-list");
  await expect(list).toBeInViewport();
  const before = await scrolled();
  // Far fewer cards than the sixty guests: the list draws only a part of its members at a time.
  expect(await list.locator(".server-member").count()).toBeLessThan(30);
  const { x, y } = (await list.boundingBox())!;
  // Inside the list the same gesture moves the list alone, and the page keeps its position.
  await drag(page, { x: x + 100, y: y + 200 }, { y: -180 });
  await expect.poll(() => list.evaluate((one) => one.scrollTop)).toBeGreaterThan(100);
  expect(await scrolled()).toBe(before);
  await list.press("End");
  await expect(list.getByText("Гость 60", { exact: true })).toBeInViewport();
  // With the list at its end, the gesture has nothing left to move there and must pass on to the
  // page.
  await drag(page, { x: x + 100, y: y + 200 }, { y: -180 });
  await expect.poll(scrolled).toBeGreaterThan(before);
  await context.close();
});

test("beside a phone's keyboard one sees what one writes, and the button that saves it", async ({
  browser,
  service,
}) => {
  const phone = { baseURL: service.origin, hasTouch: true, isMobile: true };
  // Width, height and the height that the keyboard leaves, once for each way of holding the phone.
  for (const [width, height, left] of [
    [360, 640, 360],
    [640, 360, 200],
  ] as const) {
    const context = await browser.newContext({ ...phone, viewport: { width, height } });
    const page = await context.newPage();
    await enter(page, service, "anna", "?settings=1");
    const description = page.getByLabel("Описание");
    await description.tap();
    // Making the window lower takes the place of a keyboard coming up; the page has to recognise
    // it by that.
    await page.setViewportSize({ width, height: left });
    await expect(page.locator("body")).toHaveAttribute("data-keyboard", "true");
    // A letter makes the form differ from what is saved, before the saving button is looked for.
    await page.keyboard.type("а");
    const save = page.getByRole("button", { name: "Сохранить" });
    await expect(save).toBeInViewport({ ratio: 1 });
    const bar = (await save.boundingBox())!;
    const text = (await description.boundingBox())!;
    expect(text.y).toBeGreaterThanOrEqual(0);
    // The lower edge of the text must end above the button's upper edge, so neither covers the
    // other.
    expect(text.y + text.height).toBeLessThanOrEqual(bar.y);
    await context.close();
  }
});

test("what is typed into a tag and a colour stands where it was typed, also from a phone's keyboard", async ({
  page,
  service,
}) => {
  await enter(page, service, "anna", "?settings=1");
  const tag = page.getByLabel("Тег сервера");
  await expect(tag).toHaveValue("НОЧЬ");
  const keys = async (...names: string[]) => {
    for (const name of names) await page.keyboard.press(name);
  };
  await tag.focus();
  // The cursor goes behind the first letter and two are deleted, so "НОЧЬ" becomes "НЬ". The
  // letters typed next belong in the middle: "НАШЬ".
  await keys("Home", "ArrowRight", "Delete", "Delete");
  await page.keyboard.type("аш", { delay: 20 });
  await expect(tag).toHaveValue("НАШЬ");
  // The bracket and the space are dropped, "а" fills the fifth and last place, and "б" finds none.
  // It must not push out the "Ь" behind the cursor.
  await page.keyboard.type("[ аб", { delay: 20 });
  await expect(tag, "nothing is pushed out").toHaveValue("НАШАЬ");
  await tag.press("ControlOrMeta+a");
  // Text composed in small letters over the selected tag ends up in capitals as well.
  await compose(page, "ночь");
  await expect(tag).toHaveValue("НОЧЬ");

  const colour = page.getByLabel("Цвет тэга", { exact: true });
  await colour.fill("#a1b2c3");
  // The same steps behind the "#": "A1" goes, "#B2C3" is left and "ff" is put in front of it.
  await keys("Home", "ArrowRight", "Delete", "Delete");
  await page.keyboard.type("ff", { delay: 20 });
  await expect(colour).toHaveValue("#FFB2C3");
});

test("in a window of middle width no control of the settings lies over another", async ({
  page,
  service,
}) => {
  await enter(page, service, "anna", "?settings=1");
  for (const width of [740, 1020]) {
    await page.setViewportSize({ width, height: 900 });
    for (const name of ["Доступ", "Пользователи", "Стикеры", "Магазин"]) {
      await tab(page, name).click();
      await expect(page.locator(".settings-panel .panel").first()).toBeVisible();
      // The function is sent to the browser as text and runs there, so it can use nothing from
      // this module. The tab's name labels a failure.
      expect(await page.locator(".settings-panel").evaluate(overlapping), name).toEqual([]);
    }
  }
});

/** What lies over something else, or beyond the panel's side. */
function overlapping(panel: Element): string[] {
  // Boxes up to one pixel wide are left out, as they have no surface to cover anything.
  const controls = [...panel.querySelectorAll("button, input, .server-upload-preview")]
    .map((control) => ({ control, box: control.getBoundingClientRect() }))
    .filter(({ box }) => box.width > 1);
  const { right } = panel.getBoundingClientRect();
  // A control that contains another, or is the same one, doesn't count as covering it. One pixel
  // of overlap is allowed: with a right edge at 100, a neighbour starting at 99 passes and one at
  // 98 is reported. Both directions must overlap, but going beyond the panel's right side is
  // enough by itself.
  return controls
    .filter(({ control, box }) =>
      controls.some(
        (other) =>
          box.right > right ||
          (!other.control.contains(control) &&
            !control.contains(other.control) &&
            box.left < other.box.right - 1 &&
            other.box.left < box.right - 1 &&
            box.top < other.box.bottom - 1 &&
            other.box.top < box.bottom - 1),
      ),
    )
    .map(({ control }) => control.textContent);
}
