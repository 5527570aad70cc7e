/*
 * Checks how news reaches a person: as toasts, rows behind the bell, a number on the badge, sounds
 * and unread counts. Most tests begin with two friends, where one has the browser and the other
 * acts on the service from outside it. The acts are functions keyed by the title that their notice
 * shows, so a test can cause news and look for it by the same words. Pages are opened through a
 * helper that waits for the socket, since news sent earlier could be missed. Sounds are noted by a
 * replaced audio player, which has to be in place before the pages load.
 */
import type { BrowserContext, Page } from "@playwright/test";
import { createAchievement, award } from "../service/guilds/achievements";
import { guilds } from "../service/guilds/rows";
import { aGuild, type Client, type TestService } from "../service/aService.testing";
import type { Channel, Dialog, Guild } from "../src/core/records";
import { inDesktopShell } from "./desktopShell";
import { befriend, expect, handSession, test } from "./service";

/** Ира's browser shows the client; Борис, at another one, has a guild that she is in. */
async function twoFriends(service: TestService, context: BrowserContext) {
  const [boris, ira] = await service.people("Борис", "Ира");
  await befriend(boris, ira);
  // The session goes into the context, so all tabs opened from it belong to the same person.
  await handSession(context, ira, service.origin);

  const guild = await aGuild(boris, ira);
  const dialog = await boris.post<Dialog>(`/dm/dialog/${ira.id}`);
  return { boris, ira, guild, dialog, news: await newsFrom(service, boris, ira, guild, dialog) };
}

/** All that others can do to be noticed. */
async function newsFrom(
  running: TestService,
  boris: Client,
  ira: Client,
  guild: Guild,
  dialog: Dialog,
) {
  const { service } = running;
  const gateway = await boris.connect();
  const vera = await running.person("Вера");
  const [channel] = await boris.get<Channel[]>(`/channels/${guild.id}`);
  const other = await boris.post<Guild>("/guilds", { name: "Двор" });
  // The row is taken from the service's own world, because creating and awarding achievements is
  // done there directly and not over a request.
  const row = guilds(service.world).get(guild.id)!;
  const achievement = createAchievement(service, row, { title: "Первый рейд" });
  // The keys keep their order, so a loop over them runs from the channel message to the
  // achievement. The friend request comes from a third person, as the first two are friends
  // already, and the invitation is to a second guild, as she is in the first.
  return {
    "#общий · Сад": () =>
      gateway.emit("message.send", { channelId: channel!.id, content: "Кто сегодня играет?" }),
    "Новое сообщение от Борис": (content = "Привет") =>
      gateway.emit("dm.send", { dialogId: dialog.id, content, attachmentIds: [] }),
    "Новая заявка в друзья": () => vera.post("/friends/request", { username: "Ира" }),
    "Приглашение на сервер": () =>
      boris.post(`/invites/${other.id}/invite-friend`, { friendId: ira.id }),
    "Новое достижение на сервере": () => award(service, row, achievement, ira.id),
  };
}

/** Opens the client and waits until it hears the channels. */
async function open(page: Page, path = "/homepage"): Promise<void> {
  // Taken before the page is loaded, since the socket may open while `goto` is still waiting.
  const gateway = page.waitForEvent("websocket");
  await page.goto(path);
  // An open socket is not enough: news of a channel could be sent before the page has joined it.
  // The frame that carries the join is the sign to go on.
  await (
    await gateway
  ).waitForEvent("framesent", ({ payload }) => String(payload).includes("channel.join"));
  // No toast goes by itself before the test has looked at it.
  await page.clock.setFixedTime(Date.now());
}

const toasts = (page: Page) => page.locator(".toast-item");
const rows = (page: Page) => page.locator(".notification-item");
const bell = (page: Page) => page.getByRole("button", { name: "Уведомления" });

test("what comes into the dialog or channel that the page was loaded with is no news", async ({
  page,
  context,
  service,
}) => {
  const { guild, dialog, news } = await twoFriends(service, context);
  await open(page, `/dm/${dialog.id}`);
  // Sent to the dialog that is open. The message must show in the list, and the toast check below
  // accepts exactly one toast, so one for this message would make it fail.
  news["Новое сообщение от Борис"]("Ты здесь?");
  await expect(page.locator(".message", { hasText: "Ты здесь?" })).toBeVisible();
  news["#общий · Сад"]();
  await expect(toasts(page)).toHaveText(/#общий/);

  // A full load, which drops the toast of the first half.
  await open(page, `/guilds/${guild.id}`);
  news["#общий · Сад"]();
  // Two, because the same words were already sent once while the dialog was open; the first of
  // them now comes with the channel's history.
  await expect(page.locator(".message", { hasText: "Кто сегодня играет?" })).toHaveCount(2);
  news["Новое сообщение от Борис"]();
  await expect(toasts(page)).toHaveText(/Борис/);
});

test("each kind of news makes one toast, one row and one on the badge", async ({
  page,
  context,
  service,
}) => {
  const { news } = await twoFriends(service, context);
  await open(page);
  let unread = 0;
  for (const [title, happen] of Object.entries(news)) {
    await happen();
    // Counted up by one for each kind, so a notice that is doubled or lost shows at the very kind
    // that caused it: after the third the badge must read 3.
    unread += 1;
    await expect(toasts(page).filter({ hasText: title })).toHaveCount(1);
    await expect(bell(page)).toHaveText(String(unread));
  }
  await bell(page).click();
  await expect(rows(page)).toHaveCount(unread);
  // Accepting the friend request takes its row away, so five rows become four.
  await page.getByRole("button", { name: "Принять" }).click();
  await expect(rows(page)).toHaveCount(unread - 1);
  await page.getByRole("button", { name: "Прочитать все" }).click();
  await expect(bell(page)).toHaveText("");
});

/** What begins to sound in any tab of a browser from now on. */
async function soundsIn(context: BrowserContext) {
  const sounds: { tab: Page; file: string }[] = [];
  // Joins all pages of the context to one list in the test. The binding tells which page called,
  // so a test can later close or use the very tab that sounded.
  await context.exposeBinding("noteSound", ({ page: tab }, file: string) => {
    sounds.push({ tab, file });
  });
  // Runs in each page before its own scripts, and just for loads that come after this call. Tabs
  // must therefore be opened after it.
  await context.addInitScript(() => {
    // The parent class is read before the assignment takes place, so the new class extends the
    // browser's own player and not itself.
    window.Audio = class extends Audio {
      // A player that is still sounding tells of no new beginning.
      override play() {
        const { noteSound } = window as Window & { noteSound?: (file: string) => void };
        noteSound?.(this.src);
        return super.play();
      }
    };
  });
  // Compares the end, because `src` gives the whole address of the file. The list is filtered anew
  // at each call, so polling sees sounds that came since.
  return (name: string) => sounds.filter(({ file }) => file.endsWith(name));
}

test("of several tabs one sounds, and the next one rings on when it goes", async ({
  context,
  service,
}) => {
  const { boris, dialog, news } = await twoFriends(service, context);
  const gateway = await boris.connect();
  const heard = await soundsIn(context);
  const late = await context.newPage();
  let newsHeardLate = 0;
  await late.routeWebSocket(/socket\.io/, (connection) => {
    // Handling the service's messages here stops them from being passed on by themselves, so each
    // is sent by hand, a second late. What the page sends still goes straight out.
    connection.connectToServer().onMessage((data) => {
      setTimeout(() => {
        connection.send(data);
        // Counted after the sending, so the number tells what the slow tab has really been given.
        if (data.includes("dm.notify")) newsHeardLate += 1;
      }, 1000);
    });
  });
  const tabs = [await context.newPage(), await context.newPage(), late];
  for (const tab of tabs) {
    await open(tab);
    // Browsers hold back sound from a page that nobody has touched. The click near the corner is
    // that touch.
    await tab.mouse.click(2, 2);
  }

  news["Новое сообщение от Борис"]();
  // Waiting for all three tabs, the slow one too, gives each its chance to sound before the sounds
  // are counted.
  for (const tab of tabs) await expect(toasts(tab)).toHaveCount(1);
  await expect.poll(() => heard("notification.wav").length).toBe(1);
  news["Новое сообщение от Борис"]();
  // The toasts can't tell whether the second message has come everywhere, as messages of one
  // dialog share a toast. The counter of the slow tab is used for that.
  await expect.poll(() => heard("notification.wav").length).toBe(2);
  // Else it would take over the sound of a tab that closes just then.
  await expect.poll(() => newsHeardLate).toBe(2);

  const call = { dialogId: dialog.id, callId: "a call", callType: "audio" };
  gateway.emit("dm.voice.invite", call);
  for (const tab of tabs)
    await expect(tab.getByRole("button", { name: "Отклонить" })).toBeVisible();
  await expect.poll(() => heard("calling-me.wav").length).toBe(1);
  // Closes the tab that rings. The call goes on, so a second entry in the list means that another
  // tab has taken over.
  await heard("calling-me.wav")[0]!.tab.close();
  await expect.poll(() => heard("calling-me.wav").length).toBe(2);

  // The last tab hears only later that the call is declined, and keeps quiet.
  const decline = (tab: Page) => tab.getByRole("button", { name: "Отклонить" });
  await decline(heard("calling-me.wav")[1]!.tab).click();
  // Two tabs are left of three. Once the button is gone from both, the slow one has heard of the
  // end too, and the counts below can show that it began no third ring.
  for (const tab of context.pages()) await expect(decline(tab)).toHaveCount(0);
  expect(heard("calling-me.wav")).toHaveLength(2);
  expect(heard("notification.wav")).toHaveLength(2);
});

test("a dialog that was muted on another device sounds no more once each tab has asked", async ({
  context,
  service,
}) => {
  const { ira, dialog, news } = await twoFriends(service, context);
  const heard = await soundsIn(context);
  const tabs = [await context.newPage(), await context.newPage()];
  for (const tab of tabs) {
    // A page other than the dialog itself, where its messages count as unread and may sound.
    await open(tab, "/dm?view=referrals");
    await tab.mouse.click(2, 2);
  }
  let unread = 0;
  // Sends one message, waits until both tabs show the new unread number, and returns how many
  // sounds there have been so far. The number must match exactly, so the calls can't overlap.
  const soundsAfterMessage = async () => {
    news["Новое сообщение от Борис"]();
    unread += 1;
    for (const tab of tabs) await expect(tab.getByLabel(`Непрочитанных: ${unread}`)).toBeVisible();
    return heard("notification.wav").length;
  };
  // Each try of the poll sends another message, until one has sounded. This shows that sound works
  // at all before its absence is checked.
  await expect.poll(soundsAfterMessage).toBeGreaterThan(0);
  // Sent by her client outside the browser, so the tabs are not the ones that changed it.
  await ira.patch(`/dm/dialog/${dialog.id}/preferences`, { muted: true });
  // The waits begin before the clocks are moved, or an early answer would be missed.
  const questions = tabs.map((tab) => tab.waitForResponse(`**/dm/dialog/${dialog.id}`));
  // The tabs ask every five seconds.
  for (const tab of tabs) await tab.clock.setFixedTime(Date.now() + 5000);
  await soundsAfterMessage();
  // Both tabs must have their answer before the sounds are counted; one that still holds the old
  // setting might sound rightly.
  await Promise.all(questions);
  const before = heard("notification.wav").length;
  // Six messages here and one more below make seven. A tab that still sounded would go well past
  // the one sound that is allowed.
  for (let count = 0; count < 6; count += 1) await soundsAfterMessage();
  // One from before may have been on its way.
  expect((await soundsAfterMessage()) - before).toBeLessThan(2);
});

test("nobody reads in a minimized window, though its page has kept the focus", async ({
  page,
  context,
  service,
}) => {
  const { ira, dialog, news } = await twoFriends(service, context);
  // The shell must stand before the page loads, so that the page finds it at its start.
  const shell = await inDesktopShell(page, { getWindowState: null });
  // Asks the service and not the page, so it tells what really counts as read.
  const unread = async () =>
    (await ira.get<{ unreadCount: number }[]>("/dm/unread"))[0]!.unreadCount;
  await open(page, `/dm/${dialog.id}`);
  const write = news["Новое сообщение от Борис"];
  write("Ты здесь?");
  await expect(page.locator(".message", { hasText: "Ты здесь?" })).toBeVisible();
  await expect.poll(unread).toBe(0);
  // Just the window's state changes. The page keeps its focus, so focus alone must not be taken
  // for reading.
  await shell.tell("onWindowState", { minimized: true });
  write("Ау");
  await expect(page.locator(".message", { hasText: "Ау" })).toBeVisible();
  // Asked once the message is on the screen, so being drawn in the list is shown not to count as
  // being read.
  expect(await unread()).toBe(1);
  await shell.tell("onWindowState", { minimized: false });
  // Nothing is pressed after the window is back; its return is enough to read what waits.
  await expect.poll(unread).toBe(0);
});

test("what comes during a cut is unread, also where all before it was read a moment ago", async ({
  page,
  context,
  service,
}) => {
  const { ira, guild, dialog, news } = await twoFriends(service, context);
  // Both kinds of place go through the same steps: where to read, who writes, which count to ask
  // for and which link leads away.
  const places = [
    {
      path: `/dm/${dialog.id}`,
      write: news["Новое сообщение от Борис"],
      counts: "/dm/unread",
      elsewhere: "Рефералы",
    },
    {
      path: `/guilds/${guild.id}`,
      write: news["#общий · Сад"],
      counts: "/messages/unread/channels",
      elsewhere: "события",
    },
  ];
  for (const { path, write, counts, elsewhere } of places) {
    // Sums all rows, as the answer may hold several places or none; with none the sum is 0.
    const unread = async () => {
      const rows = await ira.get<{ unreadCount: number }[]>(counts);
      return rows.reduce((sum, { unreadCount }) => sum + unreadCount, 0);
    };
    await open(page);
    // Something may be unread from the start, so the later counts are compared with this number
    // and not with zero.
    const before = await unread();
    write();
    await expect(toasts(page)).toHaveCount(1);
    // The line is too weak to tell that the mark has come.
    await context.route(`**/api${counts}`, (route) => route.abort());
    await toasts(page).getByRole("button").first().click();
    await page.waitForURL(`**${path}`);
    // Opening the place through its toast has read the message, which brings the count back to
    // where it was.
    await expect.poll(unread).toBe(before);
    await page.getByRole("link", { name: elsewhere }).click();
    // Cuts off the browser alone. The writer and the count go to the service from outside it, so
    // the message below is stored while the page hears nothing.
    await context.setOffline(true);
    write();
    await expect.poll(unread).toBe(before + 1);
    await context.unroute(`**/api${counts}`);
    await context.setOffline(false);
    // The page must find the missed message by itself after the line returns, and must not take it
    // for read along with those before it.
    await expect(page.getByLabel("Непрочитанных: 1")).toBeVisible();
    expect(await unread()).toBe(before + 1);
  }
});

test("in do-not-disturb news waits behind the bell", async ({ page, context, service }) => {
  const { ira, news } = await twoFriends(service, context);
  await ira.patch("/users/me/status", { status: "dnd" });
  await open(page);
  for (const happen of Object.values(news)) await happen();
  // Waited for first: with all five behind the bell, the missing toasts below can't be explained
  // by news still on its way.
  await expect(bell(page)).toHaveText("5");
  await expect(toasts(page)).toHaveCount(0);
});

test("messages of a dialog are one notice, and a press reads what it leads to", async ({
  page,
  context,
  service,
}) => {
  const { guild, dialog, news } = await twoFriends(service, context);
  await open(page);
  // Three messages in a row must leave one toast with the last text and one on the badge, not
  // three.
  for (const text of ["Привет", "Ты тут?", "Ау"]) news["Новое сообщение от Борис"](text);
  const toast = toasts(page).filter({ hasText: "Ау" });
  await expect(toast).toBeVisible();
  await expect(toasts(page)).toHaveCount(1);
  await expect(bell(page)).toHaveText("1");
  news["#общий · Сад"]();
  await expect(bell(page)).toHaveText("2");

  await page.getByRole("button", { name: "Новое сообщение от Борис Ау" }).click();
  await page.waitForURL(`**/dm/${dialog.id}`);
  await expect(toast).toHaveCount(0);
  // From 2 to 1: reading the dialog takes its own notice away and leaves that of the channel.
  await expect(bell(page)).toHaveText("1");

  await bell(page).click();
  await rows(page).getByRole("button", { name: "#общий · Сад" }).click();
  await page.waitForURL(`**/guilds/${guild.id}`);
  await expect(bell(page)).toHaveText("");
  await expect(rows(page)).toHaveCount(0);
});

/**
 * Runs inside the page through `evaluate`, so it may use the page's globals but nothing else from
 * this module. It compares the boxes of visible toasts with those of visible controls.
 */
function whatToastsCover() {
  const boxes = [...document.querySelectorAll(".toast-item")]
    .filter((one) => one.checkVisibility({ visibilityProperty: true }))
    .map((one) => one.getBoundingClientRect());
  // Leaves out the buttons of the toasts themselves, which would always lie under their own box,
  // and what belongs to messages, which toasts may cover.
  const controls = document.querySelectorAll(
    ":is(textarea, button, a):not(.toast-stack *, .message *)",
  );
  const covered = [...controls].filter((control) => {
    const { left, right, top, bottom } = control.getBoundingClientRect();
    // Two boxes overlap when each begins before the other ends, in both directions. Touching edges
    // don't count: a control that begins at 200 beside a toast that ends at 200 is free.
    const isUnder = (box: DOMRect) =>
      left < box.right && right > box.left && top < box.bottom && bottom > box.top;
    return control.checkVisibility({ visibilityProperty: true }) && boxes.some(isUnder);
  });
  // Gives the markup of the covered controls, so a failed comparison shows which ones they are.
  return { toasts: boxes.length, covered: covered.map((control) => control.outerHTML) };
}

test("sideways on a phone no more toasts show than have room above the taskbar", async ({
  page,
  context,
  service,
}) => {
  const { guild, news } = await twoFriends(service, context);
  await page.setViewportSize({ width: 740, height: 360 });
  await open(page, `/guilds/${guild.id}`);
  await expect(page.getByPlaceholder("Написать сообщение...")).toBeVisible();
  for (const happen of Object.values(news)) await happen();
  // Four of the five kinds, since the message goes to the channel that is open. All four are in
  // the document, while the check below finds just two of them visible.
  await expect(toasts(page)).toHaveCount(4);
  expect(await page.evaluate(whatToastsCover)).toEqual({ toasts: 2, covered: [] });
});

test("toasts leave fields and buttons free at every width", async ({ page, context, service }) => {
  const { guild, news } = await twoFriends(service, context);
  for (const width of [1440, 1000, 390]) {
    await page.setViewportSize({ width, height: 800 });
    // Loads the page anew for each width, so one toast is expected each time.
    await open(page, `/guilds/${guild.id}`);
    await expect(page.getByPlaceholder("Написать сообщение...")).toBeVisible();
    news["Новое сообщение от Борис"](`Ширина ${width}`);
    await expect(toasts(page)).toHaveCount(1);
    expect(await page.evaluate(whatToastsCover)).toEqual({ toasts: 1, covered: [] });

    const toast = (await toasts(page).boundingBox())!;
    // Puts a button right under the toast: with the toast at 100, 200 it begins at 120, 220 and
    // ends at 160, 260. The toast's place is handed over as an argument, as the function runs in
    // the page.
    await page.evaluate(({ x, y }) => {
      const late = document.createElement("button");
      late.style.cssText = `position: fixed; top: ${y + 20}px; left: ${x + 20}px; width: 40px; height: 40px`;
      document.querySelector(".app-shell")!.append(late);
    }, toast);
    // Polled, because the toast needs a moment to give way. One must still be visible, so hiding
    // it would not pass.
    await expect
      .poll(() => page.evaluate(whatToastsCover), "what is drawn late is left free too")
      .toEqual({ toasts: 1, covered: [] });
  }
});
