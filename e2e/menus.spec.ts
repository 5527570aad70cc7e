/*
 * Leads a mouse or a finger through menus that open further menus, and checks that nothing slips
 * away under the hand. The first two tests share a prepared server, where one person sits in a
 * voice room and another has the page open; the third uses the administration's own menu.
 * Movements come from the slow helpers, which cross whatever lies between two places, so an entry
 * passed on the way gets its chance to open something.
 */
import type { Page } from "@playwright/test";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import type { Channel } from "../src/core/records";
import { glide, press, tap } from "./hand";
import { expect, handSession, test } from "./service";

/**
 * The exact name keeps an entry apart from others that contain the same words.
 */
const entry = (page: Page, name: string) => page.getByRole("menuitem", { name, exact: true });

/** A server with five voice rooms and nine roles, and Борис in one of the rooms. */
async function openRooms(page: Page, { origin }: TestService) {
  const anna = await signIn(origin, "anna@velmora.test", DEMO_PASSWORD);
  const boris = await signIn(origin, "boris@velmora.test", DEMO_PASSWORD);
  for (const name of ["Кухня", "Балкон", "Крыша"]) {
    await anna.post("/channels/1/create", { name, type: "voice" });
  }
  for (let number = 1; number <= 6; number += 1) {
    await anna.post("/roles/1", { name: `Отряд ${number}`, color: "#4ad8c5" });
  }
  const channels = await anna.get<Channel[]>("/channels/1");
  const { id: channelId } = channels.find(({ name }) => name === "Рейд")!;
  // The connection is kept and returned, so that a test can hear from the service what has
  // happened to Борис.
  const his = await boris.connect();
  await his.ask("voice.join", { channelId, preferredNodeIds: [] });
  await handSession(page.context(), anna, origin);
  await page.goto("/guilds/1");
  return his;
}

test("the mouse goes straight to the third entry of a second menu, and nothing moves meanwhile", async ({
  page,
  service,
}) => {
  // The first menu just fits above the lower edge, and the roles reach further down.
  await page.setViewportSize({ width: 1440, height: 800 });
  const his = await openRooms(page, service);
  await press(page, page.locator(".voice-occupant"));
  const first = page.getByRole("menu", { name: "Борис Климов" });
  const places = () =>
    first.getByRole("menuitem").evaluateAll((all) => all.map((one) => one.getBoundingClientRect()));
  const roles = page.getByRole("menu", { name: "Выбрать роль" });
  await expect(first).toBeVisible();
  // Taken before anything is hovered. Each later comparison covers the box of every entry, so even
  // one that shifts is noticed.
  const before = await places();
  await glide(page, entry(page, "Заблокировать чат"), entry(page, "Выбрать роль"));
  await expect(roles).toBeVisible();
  expect(await places()).toEqual(before);
  // Hovering has already opened the roles. A press that merely switched them over would close them
  // again.
  await press(page, entry(page, "Выбрать роль"));
  await expect(roles, "the press means what hovering has opened").toBeVisible();

  await glide(page, entry(page, "Выбрать роль"), entry(page, "Переместить"));
  const rooms = page.getByRole("menu", { name: "Переместить" }).getByRole("menuitem");
  // Of the five voice rooms, the one where he already sits is not offered.
  await expect(rooms).toHaveCount(4);
  expect(await places()).toEqual(before);
  // The name is read before the press, as the menu may be gone afterwards.
  const third = await rooms.nth(2).innerText();
  await glide(page, entry(page, "Переместить"), rooms.nth(2));
  await press(page, rooms.nth(2));
  // The service's own message names the room he was moved to, which proves that the press met the
  // third entry and not a neighbour passed on the way.
  await his.next<{ targetChannelName: string }>(
    "voice.moved",
    ({ targetChannelName }) => targetChannelName === third,
  );
});

test("on a phone a second menu takes the first one's place, and the word under the finger leads back", async ({
  browser,
  service,
}) => {
  const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
  const context = await browser.newContext({ ...phone, baseURL: service.origin });
  const page = await context.newPage();
  await openRooms(page, service);
  await page.getByRole("button", { name: "Каналы" }).tap();
  await tap(page, page.locator(".voice-occupant"));
  // So low that the roles have more room above it.
  const word = entry(page, "Выбрать роль");
  await expect(word).toBeVisible();
  // The box is kept from before the second menu opens. The word has to stay exactly there, both
  // when the roles appear and when the first menu is back.
  const place = await word.boundingBox();
  await tap(page, word);
  await expect(page.getByRole("menuitemradio", { name: "Модератор" })).toBeInViewport({ ratio: 1 });
  await expect(entry(page, "Заглушить")).toBeHidden();
  expect(await word.boundingBox()).toEqual(place);
  // Each tap waits half a second before the finger goes down, so this one counts as a new press
  // and not as the second half of a double one.
  await tap(page, word);
  await expect(entry(page, "Заглушить")).toBeVisible();
  expect(await word.boundingBox()).toEqual(place);
  await context.close();
});

test("the entries of the administration that fly out are reached straight, past other ones", async ({
  page,
  service,
}) => {
  const ada = await service.person("Ада", { staff: true });
  await handSession(page.context(), ada, service.origin);
  await page.goto("/apanel?tab=users");
  const tab = (name: string) => page.getByRole("button", { name, exact: true });
  // A press leaves the keyboard there.
  await page.locator("input").first().click();
  await glide(page, tab("Чаты"), tab("Игры"));
  // Measured once hovering has brought the entry out. The mouse is then led to 20 px from its left
  // edge and 4 px above its lower one: a box at y 300 and 40 high is met at 336.
  const place = await tab("Список игр").boundingBox();
  // Along the lower edge, where the way leads over the next one.
  await glide(page, tab("Игры"), { x: place!.x + 20, y: place!.y + place!.height - 4 });
  await press(page, tab("Список игр"));
  await expect(page).toHaveURL(/tab=games-list/);
  // The mouse still rests where it pressed, so the entry has to go away without the pointer
  // leaving it.
  await expect(tab("Список игр"), "it would lie over the panel").toBeHidden();
});
