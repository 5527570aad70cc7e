/*
 * Tests the voice room as people use it in the app: entering, muting, volume, push-to-talk,
 * cameras, screens, calls and the layout of the tiles. Real browsers play the people whose pages
 * matter, while silent guests fill seats through the service's own interface. Several tests reach
 * into the service to refuse a node, cut connections or find the room, and then watch how the page
 * copes. By convention page is the browser looked at first and far the other person's.
 */
import type { Page } from "@playwright/test";
import { aGuild } from "../service/aService.testing";
import type { Client, TestService } from "../service/aService.testing";
import { refuse } from "../service/kernel/refusal";
import { aGuest } from "../service/voice/aGuest.testing";
import type { Guest } from "../service/voice/aGuest.testing";
import { voiceOf } from "../service/voice/voice";
import type { Guild } from "../src/core/records";
import { press, takeNotice } from "./hand";
import { expect, test } from "./service";
import { aTalkOfTwo, control, enter, hears, isIn, openGuild, sees, tile } from "./voice/guildPage";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

test("people meet by a press on the channel, hear each other and choose how loud", async ({
  service,
  browser,
}) => {
  const [lev, maya] = await service.people("Лев", "Майя");
  const guild = await aGuild(lev, maya);
  // A second guild to go to later, while the call in the first goes on.
  const other = await lev.post<Guild>("/guilds", { name: "Двор" });
  const page = await openGuild(browser, service, lev, guild);
  const far = await openGuild(browser, service, maya, guild);
  await enter(page);
  await enter(far);
  await hears(page, "Майя");
  await hears(far, "Лев");

  await control(far, "Выключить микрофон").click();
  await expect(tile(page, "Майя").getByTitle("Микрофон выключен")).toBeVisible();
  // The tile must not go on showing speech after the microphone is off.
  await expect(tile(page, "Майя")).not.toHaveClass(/is-speaking/);
  await control(far, "Включить микрофон").click();
  await hears(page, "Майя");

  // With two people in the room there has to be exactly one audio element, the other person's;
  // evaluate fails if the locator matches more.
  const sound = page.locator("audio");
  const volume = () => sound.evaluate((audio: HTMLAudioElement) => audio.volume);
  await tile(page, "Майя").click({ button: "right" });
  const menu = page.getByRole("menu", { name: "Майя" });
  await menu.getByRole("slider", { name: "Звук участника" }).fill("0.35");
  await expect(menu).toContainText("35%");
  // Reads the element itself, since the 35% in the menu says nothing about what is played.
  expect(await volume()).toBeCloseTo(0.35);
  await menu.getByRole("menuitem", { name: "Заглушить" }).click();
  expect(await volume()).toBe(0);
  await menu.getByRole("menuitem", { name: "Включить звук" }).click();
  await page.keyboard.press("Escape");
  await expect(menu).toBeHidden();

  // Another guild's page takes the room out of sight, and nothing else.
  await sound.evaluate((audio) => (audio.id = "from-before"));
  // Moves to the other guild within the running app, by a history entry and the event that
  // announces it. A page.goto would load the page anew and end the call. The audio element was
  // marked just before, to be recognised at the end.
  await page.evaluate((id) => {
    history.pushState(null, "", `/guilds/${id}`);
    dispatchEvent(new PopStateEvent("popstate"));
  }, other.id);
  await expect(page.locator(".guild-header")).toContainText("Двор");
  // The panel stays in the document and is merely transparent, so the call inside it can go on.
  await expect(page.locator(".voice-panel-wrapper")).toHaveCSS("opacity", "0");
  await hears(far, "Лев");
  await page.goBack();
  await page.getByRole("link", { name: "Голосовой" }).click();
  await hears(page, "Майя");
  // The mark is still there, so the element that plays the sound was neither removed nor built
  // again on the way.
  await expect(page.locator("#from-before")).toBeAttached();
});

test("a member speaks while he holds his key, into the microphone of his choice", async ({
  service,
  browser,
}) => {
  const { lev: page, maya: far } = await aTalkOfTwo(browser, service);

  await far.getByTitle("Настройки звонка").click();
  const settings = far.getByRole("dialog", { name: "Настройки звонка" });
  // Options count from zero, so this is the third entry, and the browser has to offer at least
  // that many.
  await settings.getByRole("combobox", { name: /^Микрофон/ }).selectOption({ index: 2 });
  await settings.getByRole("button", { name: "Push-to-talk" }).click();
  await far.keyboard.press("Escape");
  const isSilent = tile(page, "Майя").getByTitle("Микрофон выключен");
  // Choosing push-to-talk already mutes the member for the others, before the key is touched.
  await expect(isSilent).toBeVisible();
  // The key stays down until the matching up, so hears has as long as it needs.
  await far.keyboard.down("v");
  await hears(page, "Майя");
  await far.keyboard.up("v");
  await expect(isSilent).toBeVisible();

  // Goes to a text channel, where the same key would normally type a letter, while the call runs
  // on in the taskbar.
  await far.getByRole("link", { name: "общий" }).click();
  const field = far.locator(".composer textarea");
  await field.click();
  await far.keyboard.type("Ау");
  // The missing beginning makes the pattern fit both Включить and Выключить, so the locator still
  // finds the button after its label has changed.
  const microphone = far
    .locator(".taskbar-call")
    .getByRole("button", { name: /ключить микрофон$/ });
  await press(far, microphone);
  // Keeps the two presses apart, so that the second isn't taken for the other half of a double
  // one.
  await takeNotice(far);
  await press(far, microphone);
  await far.keyboard.down("v");
  await hears(page, "Майя");
  const [room] = voiceOf(service.service).guildRooms.rooms.values();
  // Closes the connections from the service's side for everybody in the room, so both pages have
  // to find their way back.
  for (const { connection } of room!.sessions) connection.socket.conn.close();
  await expect(far.getByText("Ожидание подключения")).toBeVisible();
  // The key was never let go. Playwright reports a further down of a held key as a repeat, just as
  // a keyboard does, and speech has to resume from that.
  await far.keyboard.down("v");
  await hears(page, "Майя");
  await expect(field, "the key is no letter, also while the line comes back").toHaveValue("Ау");
});

test("cameras take the stage, a shared screen its tile and the window, and who comes late sees them at once", async ({
  service,
  browser,
}) => {
  // Three browsers, each with pictures to make and to show.
  test.slow();
  const people = await service.people("Лев", "Майя", "Нина");
  const guild = await aGuild(...people);
  // Nina's page is opened along with the others but does not enter the room until a screen is
  // being shared.
  const [page, far, late] = await Promise.all(
    people.map((person) => openGuild(browser, service, person, guild)),
  );
  await enter(page!);
  await enter(far!);
  await control(far!, "Камера").click();
  await sees(page!.locator(".vl-stage-layout-main video"));

  await control(page!, "Экран").click();
  await page!.getByRole("button", { name: "Начать" }).click();
  const own = page!.getByRole("dialog", { name: "Лев" });
  await sees(own.locator("video"));
  await own.getByRole("button", { name: "Закрыть" }).click();
  // While a screen is shared, the camera is expected in its owner's tile.
  await sees(tile(page!, "Майя").locator("video"));
  const screen = far!.locator(".voice-tile.is-screen");
  await sees(screen.locator("video"));
  await screen.getByTitle("Открыть полноэкранно").click();
  await expect(far!.getByRole("dialog", { name: "Лев" })).toContainText("В ЭФИРЕ");

  // A busy machine draws more slowly, too: the wait is counted in what the page drew meanwhile.
  await late!.evaluate(() => {
    // Counts the frames this page has drawn. It serves as a clock that slows down together with
    // the machine.
    let drawn = 0;
    const count = (): void => {
      drawn += 1;
      requestAnimationFrame(count);
    };
    count();
    const seen = new WeakSet();
    // Notices video elements as they are put into the document. One change can bring several and
    // later changes find old ones again, so seen makes sure that each is timed once; being weak,
    // it keeps no removed element alive.
    new MutationObserver(() => {
      for (const video of document.querySelectorAll("video")) {
        if (seen.has(video)) continue;
        seen.add(video);
        const start = drawn;
        video.requestVideoFrameCallback(() => {
          // Stores the frames between a video's appearance and its first picture, for the first
          // video to show one: added at frame 120 and shown at 150 gives 30. The ??= keeps later
          // videos from overwriting it.
          document.body.dataset.firstPicture ??= String(drawn - start);
        });
      }
    }).observe(document.body, { childList: true, subtree: true });
  });
  await enter(late!);
  await sees(late!.locator(".voice-tile.is-screen video"));
  // A busy machine may need another try.
  await expect(async () => {
    // The old value has to go first, or ??= would keep it and the new entry would not be measured.
    await late!.evaluate(() => delete document.body.dataset.firstPicture);
    await control(late!, "Выйти").click();
    await late!.getByRole("button", { name: "Подключиться" }).click();
    await sees(late!.locator(".voice-tile.is-screen video"));
    // If nothing has been stored yet this is NaN, which is not less than 60, and the block is
    // tried again.
    const wait = await late!.evaluate(() => Number(document.body.dataset.firstPicture));
    expect(wait).toBeLessThan(60);
  }).toPass();
});

test("a member is called into the room from wherever he is", async ({ service, browser }) => {
  const [lev, maya] = await service.people("Лев", "Майя");
  const guild = await aGuild(lev, maya);
  const page = await openGuild(browser, service, lev, guild);
  const far = await openGuild(browser, service, maya, guild);
  // Away from the guild, so that the call has to reach her on a page that has nothing to do with
  // the room.
  await far.goto("/settings");
  await enter(page);
  await page.getByRole("button", { name: "Добавить участника" }).click();
  // A locator is looked up anew at each use, so the same one can follow her row from the offer to
  // the call and finally show that it has gone.
  const candidate = page.getByRole("dialog").locator(".row").filter({ hasText: "Майя" });
  await candidate.getByRole("button", { name: "Позвать" }).click();
  await expect(candidate.getByRole("button", { name: "Звонок..." })).toBeDisabled();
  await expect(tile(page, "Майя")).toHaveClass(/is-ringing/);

  await far.getByRole("button", { name: "Принять" }).click();
  await hears(page, "Майя");
  // Accepting also brings her to the guild's page, not just into the call.
  await expect(far).toHaveURL(new RegExp(`/guilds/${guild.id}$`));
  await expect(candidate, "who is here can't be called").toHaveCount(0);
});

test("who was refused, or has left by the keyboard, finds the way in under it", async ({
  service,
  browser,
}) => {
  const [lev] = await service.people("Лев");
  const guild = await aGuild(lev);
  const page = await openGuild(browser, service, lev, guild);
  const { nodes } = voiceOf(service.service);
  // Keeps the real method, bound to its object, so that it can be put back after the refusal. It
  // has to be restored before the button is pressed, or the second attempt would be refused as
  // well.
  const open = nodes.open.bind(nodes);
  nodes.open = () => Promise.reject(refuse.right("Голосовые серверы недоступны."));
  await page.getByRole("link", { name: "Голосовой" }).click();
  const join = page.getByRole("button", { name: "Подключиться" });
  await expect(join).toBeVisible();
  nodes.open = open;
  await join.click();
  await expect(join).toBeHidden();

  await isIn(page);
  // Pressed by key, because the button vanishes with the room and the focus would be lost; it has
  // to pass to the button that leads back in.
  await control(page, "Выйти").press("Enter");
  await expect(join).toBeFocused();
  // So soon it would be the second press of a double one, which must not lead back in.
  await takeNotice(page);
  await page.keyboard.press("Enter");
  await isIn(page);
  // After entering by key the focus has to be in the room's controls, so that one Tab reaches the
  // next of them instead of starting at the top of the page.
  await page.keyboard.press("Tab");
  await expect(page.getByRole("button", { name: "Добавить участника" })).toBeFocused();
});

test("a room that could not be loaded without a line waits for a press, and not for the line", async ({
  service,
  browser,
}) => {
  const [lev] = await service.people("Лев");
  const guild = await aGuild(lev);
  const page = await openGuild(browser, service, lev, guild);
  const channel = page.getByRole("link", { name: "Голосовой" });
  const join = page.getByRole("button", { name: "Подключиться" });
  // Waits until the page has loaded and counts its member as present before the line is cut.
  await expect(page.getByText("Онлайн: 1")).toBeVisible();
  await page.context().setOffline(true);
  await channel.click();
  await expect(join).toBeVisible();
  await page.context().setOffline(false);
  // Sent by the test's own client and not by the page. The new channel can appear in the list only
  // after the page hears from the service again, which gives a page that enters by itself the
  // chance to do so.
  await lev.post(`/channels/${guild.id}/create`, { name: "новости", type: "text" });
  await expect(page.getByRole("link", { name: "новости" }), "the line is back").toBeVisible();
  // Still offered although the line is back: a microphone must not be switched on without a press.
  await expect(join).toBeVisible();
  await join.click();
  await isIn(page);
});

test("on a phone the way back to the room stands beside all that is used on other pages", async ({
  service,
  browser,
}) => {
  const [lev] = await service.people("Лев");
  const guild = await aGuild(lev);
  const page = await openGuild(browser, service, lev, guild);
  await enter(page);
  await page.setViewportSize({ width: 390, height: 700 });
  const back = page.getByRole("button", { name: "Вернуться к комнате" });
  // A trial click makes the checks of a real one, such as that nothing covers the button, without
  // pressing it.
  for (const title of ["Выйти", "Экран"]) await control(page, title).click({ trial: true });
  await expect(back, "who is there needs no way to it").toBeHidden();

  await page.getByRole("button", { name: "Каналы" }).click();
  await page.getByRole("link", { name: "общий" }).click();
  const field = page.getByRole("textbox");
  await field.fill("Я в комнате");
  // The click fails if the way back lies over this button, so it also proves that the two don't
  // overlap.
  await page.getByRole("button", { name: "Отправить" }).click();
  await expect(page.getByRole("article")).toContainText("Я в комнате");
  await back.click();
  await expect(control(page, "Выйти")).toBeInViewport();
  await expect(back).toBeHidden();
});

/** Somebody in the room who needs no browser, since he says nothing. */
async function takeSeat(
  { origin }: TestService,
  person: Client,
  channelId: number,
): Promise<Guest> {
  // The room may live on another node. The first attempt then answers with a redirect, and the
  // guest joins again over a connection to the address it names; otherwise the first attempt has
  // already seated him.
  const guest = await aGuest(person, { channelId });
  const { redirect } = guest.joined;
  if (!redirect) return guest;
  const connection = await person.connect(origin, redirect.wsUrl);
  return aGuest(person, { channelId }, { connection });
}

/** Of each tile that is seen whole: its width to its height, and whether it shows a screen. */
function tilesInSight(page: Page) {
  // Measures everything in a single call inside the page, so that the sizes belong to the same
  // layout.
  return page.locator(".voice-people").evaluate((people) => {
    const room = people.getBoundingClientRect();
    return [...people.querySelectorAll(".voice-tile")].flatMap((tile) => {
      const { width, height, top, bottom } = tile.getBoundingClientRect();
      // One pixel of tolerance on both edges allows for rounding: with the room starting at 100, a
      // tile at 99.5 counts as whole and one at 98 does not.
      const isWhole = top > room.top - 1 && bottom < room.bottom + 1;
      return isWhole ? [{ shape: width / height, isScreen: tile.matches(".is-screen") }] : [];
    });
  });
}

test("however many come, all have the shape of a picture, and a shared screen stays in sight", async ({
  service,
  browser,
}) => {
  const people = await service.people("Лев", "Майя", "Нина", "Олег", "Пётр", "Рита");
  const guild = await aGuild(...people);
  const page = await openGuild(browser, service, people[0], guild);
  await enter(page);
  // There is one room, so its key is the channel the guests have to join.
  const [channelId] = voiceOf(service.service).guildRooms.rooms.keys();
  // The number seen is how many tiles are whole in sight at that size once there are enough
  // people.
  const sizes = [
    { width: 1440, height: 900, seen: 6 },
    { width: 1000, height: 760, seen: 6 },
    { width: 390, height: 844, seen: 3 },
  ];
  const guests: Guest[] = [];
  for (const person of people.slice(1)) {
    guests.push(await takeSeat(service, person, channelId!));
    const count = guests.length + 1;
    await expect(page.locator(".voice-tile")).toHaveCount(count);
    for (const { seen, ...size } of sizes) {
      await page.setViewportSize(size);
      // The layout may still be settling after a change of size, so the measuring is repeated
      // until it fits.
      await expect(async () => {
        const shapes = (await tilesInSight(page)).map(({ shape }) => shape);
        // With four people the wide windows have to show 4 whole tiles and the phone 3.
        expect(shapes, `${count} at ${size.width} px`).toHaveLength(Math.min(seen, count));
        // The two limits leave room for 4:3, about 1.33, and 16:9, about 1.78, but not for a
        // square or a thin strip.
        expect(Math.min(...shapes)).toBeGreaterThan(1.3);
        expect(Math.max(...shapes)).toBeLessThan(2.2);
      }).toPass();
    }
  }

  // The first guest stays to share a screen, and the others make room to come back one by one. The
  // window keeps the phone's size, the last one of the loop above.
  for (const guest of guests.slice(1)) await guest.ask("leave");
  await expect(page.locator(".voice-tile")).toHaveCount(2);
  await guests[0]!.send("screen");
  await expect(page.locator(".voice-tile.is-screen")).toBeVisible();
  for (const [place, person] of people.slice(2).entries()) {
    await takeSeat(service, person, channelId!);
    // The page's own person, the guest with the screen and the first newcomer make 3, so a shared
    // screen takes the place of its owner's tile and adds none.
    await expect(page.locator(".voice-tile")).toHaveCount(place + 3);
    // The room grows to six while three fit into sight, so the screen has to keep a place among
    // those that are seen.
    expect((await tilesInSight(page)).some(({ isScreen }) => isScreen)).toBe(true);
  }
});
