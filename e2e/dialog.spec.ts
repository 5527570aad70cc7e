/*
 * Lets two people talk from two browser contexts and checks that what one does shows on the
 * other's page. `twoTalk` makes the people and their dialog and returns once both pages are
 * connected and ready for writing, so that tests begin from the same state. Two tests step in
 * between the page and the service's socket, to hold messages back or to break the line. They set
 * their routes before `twoTalk`, because a route catches only sockets opened after it. Connections
 * made by a client alone act as a further device or a writer without a page.
 */
import type { BrowserContext, Locator, Page, WebSocketRoute } from "@playwright/test";
import type { Client, TestService } from "../service/aService.testing";
import type { Dialog } from "../src/core/records";
import { press, takeNotice } from "./hand";
import { expect, handSession, test } from "./service";

// Recording needs a microphone and leave to use it. These switches give Chromium an invented
// device and have it grant the request unasked. The other launch options are kept, while `args`
// takes the place of any given before.
test.use({
  launchOptions: async ({ launchOptions }, provide) => {
    const args = ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"];
    await provide({ ...launchOptions, args });
  },
});

/**
 * Each cut comes with forty messages, so three of them make a hundred and twenty.
 */
const CUTS = 3;
/** For a second or longer. */
const SPOKEN = /[1-9]$/;

const field = (page: Page): Locator => page.locator(".composer textarea");
/**
 * Finds by a part of the text, and a reply contains what it quotes. Once "Смотри" has been
 * answered, it finds both the message and the reply.
 */
const said = (page: Page, text: string | RegExp): Locator =>
  page.locator(".message").filter({ hasText: text });

/**
 * `fill` replaces what stood in the field, so an unsent text would be lost here.
 */
async function say(page: Page, text: string): Promise<void> {
  await field(page).fill(text);
  await field(page).press("Enter");
}

/**
 * Serves for the reactions too, since they are entries of the same menu.
 */
async function choose(page: Page, text: string, entry: string): Promise<void> {
  await said(page, text).click({ button: "right" });
  await page.getByRole("menuitem", { name: entry }).click();
}

/** Anna's page and Boris's, each with their dialog open. */
async function twoTalk(page: Page, otherContext: BrowserContext, service: TestService) {
  // The cast tells the compiler that both are there, so the tests can use them without further
  // checks.
  const [anna, boris] = (await service.people("Анна", "Борис")) as [Client, Client];
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  await handSession(page.context(), anna, service.origin);
  await handSession(otherContext, boris, service.origin);
  const other = await otherContext.newPage();
  await Promise.all([page.goto(`/dm/${id}`), other.goto(`/dm/${id}`)]);
  const { gateway } = service.service;
  // Counts people and not connections, so two means Anna and Boris both. A drawn page may not be
  // listening yet, and what is sent before it does would not reach it live.
  await expect.poll(() => gateway.connectedUserIds().size).toBe(2);
  await expect(field(page)).toBeVisible();
  await expect(field(other)).toBeVisible();
  return { anna, boris, other, dialogId: id };
}

// One long conversation in which each step builds on the one before: the message with files is
// answered, and the answer is then given a reaction, pinned and edited.
test("two people talk, and each sees what the other does", async ({
  page,
  otherContext,
  service,
}) => {
  const { other } = await twoTalk(page, otherContext, service);
  const heading = other.getByRole("heading", { name: "Диалог с Анна" });
  await expect(heading).toBeVisible();
  // It goes soon after the last letter.
  const typing = expect(other.getByText("Анна печатает...")).toBeVisible();
  // Gives a key press for each letter, as a hand would. The expectation above is already watching
  // while they come, and is only awaited afterwards.
  await field(page).pressSequentially("Смотри");
  await typing;

  // The wait begins before the click, as the event could otherwise pass before anybody listens.
  const chooser = page.waitForEvent("filechooser");
  await page.getByTitle("Прикрепить файлы").click();
  await (
    await chooser
  ).setFiles([
    { name: "чай.txt", mimeType: "text/plain", buffer: Buffer.from("чай") },
    { name: "вид.png", mimeType: "image/png", buffer: await page.screenshot() },
    { name: "лишний.txt", mimeType: "text/plain", buffer: Buffer.from("чай") },
  ]);
  // The last of the three is the one named as superfluous. Taking it out before sending must leave
  // the other two in place.
  await page.locator(".composer-file").last().getByTitle("Удалить вложение").click();
  // The text typed above is still in the field, so it goes out as one message with the files.
  await page.getByTitle("Отправить").click();
  const seen = said(other, "Смотри");
  await expect(seen.getByRole("link", { name: "чай.txt" })).toBeVisible();
  await expect(seen.getByRole("img", { name: "вид.png" })).toBeVisible();
  await expect(seen).not.toContainText("лишний");
  // Boris has the dialog open, so the message counts as read without his doing anything.
  await expect(said(page, "Смотри").getByTitle("Прочитано")).toHaveText("✓✓");
  await expect(other.getByText("Анна печатает...")).toBeHidden();

  await choose(other, "Смотри", "Ответить");
  // No field is named: choosing to answer must itself have put the focus where the words belong.
  await other.keyboard.type("Вижу");
  await other.keyboard.press("Enter");
  await expect(said(page, "Вижу").locator(".message-quote")).toContainText("Смотри");
  await choose(page, "Вижу", "🔥");
  await expect(said(other, "Вижу").getByRole("button", { name: "🔥 1" })).toBeVisible();
  await choose(other, "Вижу", "Закрепить");
  await expect(page.locator(".pinned-panel")).toContainText("Вижу");
  await choose(other, "Вижу", "Редактировать");
  // The letters must land at the end of the old text, which turns "Вижу" into "Вижу всё".
  await other.keyboard.type(" всё");
  await other.keyboard.press("Enter");
  await expect(said(page, "Вижу всё").first()).toContainText("Отредактировано");

  const voices = other.getByRole("button", { name: /Проиграть/ });
  // Two quick presses must come to one recording, not to a beginning and an end. What `press`
  // returns is kept, so that the recording can be ended at the same place.
  const place = await press(page, page.getByTitle("Голосовое сообщение"), { times: 2 });
  // A counter that ends in 0 doesn't match, one that ends in 1 does, so the recording is not ended
  // before it has lasted a second.
  await expect(page.locator(".composer-recording")).toContainText(SPOKEN);
  await press(page, place);
  await expect(voices).toHaveCount(1);
});

// The same button begins and ends a recording, so it must neither move nor lose the focus
// meanwhile. This is tried by keys first, and then by presses with a text in the field.
test("on a phone, too, a voice message is ended where it was begun, by keys and beside a text", async ({
  page,
  otherContext,
  service,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  const { other } = await twoTalk(page, otherContext, service);
  const voices = other.getByRole("button", { name: /Проиграть/ });
  const begin = page.getByTitle("Голосовое сообщение");
  await begin.focus();
  await page.keyboard.press("Enter");
  await expect(page.locator(".composer-recording")).toContainText(SPOKEN);
  // Goes to the focused element; it ends the recording only if the focus has stayed on the button
  // since the first Enter.
  await page.keyboard.press("Enter");
  await expect(voices).toHaveCount(1);
  await expect(begin).toBeFocused();

  await takeNotice(page);
  const place = await press(page, begin);
  await expect(page.locator(".composer-recording")).toContainText(SPOKEN);
  // Writing during the recording must not change what the button's place does.
  await field(page).fill("Слушай");
  await press(page, place);
  // The count includes the message from the first half, so two means that one more has come.
  await expect(voices).toHaveCount(2);
  // The voice message goes alone, and the text waits in the field for its own sending.
  await expect(field(page)).toHaveValue("Слушай");
});

test("a phone's keyboard leaves in view what is being edited", async ({
  page,
  otherContext,
  service,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await twoTalk(page, otherContext, service);
  // Twenty lines are more than the screen holds, so the list has something to scroll when it is
  // made lower.
  for (let line = 1; line <= 20; line += 1) await say(page, `Строка ${line}.`);
  // The space and the full stop make this one message: "Строка 19." has another digit after the
  // space.
  await choose(page, "Строка 9.", "Редактировать");
  // A keyboard of 384 pixels is played by lowering the window from 844 to 460. The editor must
  // then be in view whole, which is what a ratio of 1 asks.
  await page.setViewportSize({ width: 390, height: 460 });
  await expect(page.locator(".message-editor")).toBeInViewport({ ratio: 1 });
});

// While Anna looks at another page, messages in the dialog are edited, deleted and added. At her
// return the list has to show the outcome and not what it held when she left.
test("a dialog left for another page shows at the return what was done meanwhile", async ({
  page,
  otherContext,
  service,
}) => {
  const { anna, other, dialogId } = await twoTalk(page, otherContext, service);
  await say(other, "Чай в пять");
  await say(other, "Лишнее");
  await expect(said(page, "Лишнее")).toBeVisible();
  // A link and a step back leave the change of page to the client, whereas `goto` would load
  // everything anew and test nothing of what it remembers.
  await page.getByRole("link", { name: "Главная" }).click();
  await expect(page).toHaveURL(/homepage/);

  await choose(other, "Чай в пять", "Редактировать");
  await other.keyboard.type(" тридцать");
  await other.keyboard.press("Enter");
  await choose(other, "Лишнее", "Удалить");
  // With the box ticked the message goes for Anna too, so it must be missing from her page at the
  // return.
  await other.getByRole("checkbox").check();
  await other.getByRole("dialog").getByRole("button", { name: "Удалить" }).click();
  // A second device of Anna's own, so even what she has written herself comes from elsewhere than
  // this page.
  const phone = await anna.connect();
  phone.emit("dm.send", { dialogId, content: "Приду", attachmentIds: [] });
  // Makes sure that the last change has reached the service before she goes back.
  await expect(said(other, "Приду")).toBeVisible();

  await page.goBack();
  // Given an array, the expectation asks for exactly these texts in this order: an old wording,
  // the deleted message or a double would each break it.
  await expect(page.locator(".message .message-text")).toHaveText(["Чай в пять тридцать", "Приду"]);
});

test("a message goes for one or for both, as one chooses", async ({
  page,
  otherContext,
  service,
}) => {
  const { other } = await twoTalk(page, otherContext, service);
  for (const text of ["Раз", "Два"]) await say(page, text);
  await expect(said(other, "Два")).toHaveCount(1);

  // Boris deletes what Anna has written. He is offered no choice about her side, and so it goes
  // from his page alone.
  await choose(other, "Раз", "Удалить");
  await expect(other.getByRole("checkbox")).toHaveCount(0);
  await other.getByRole("button", { name: "Удалить" }).click();
  await expect(said(other, "Раз")).toHaveCount(0);
  // Her own message offers the choice, and with the box ticked it goes from both pages.
  await choose(page, "Два", "Удалить");
  await page.getByRole("checkbox", { name: "Удалить также для Борис" }).check();
  await page.getByRole("button", { name: "Удалить" }).click();
  await expect(said(other, "Два")).toHaveCount(0);
  await expect(said(page, "Два")).toHaveCount(0);
  await expect(said(page, "Раз"), "the other one deleted it for himself").toHaveCount(1);
});

// The page's messages to the service are kept back, which stretches the moment between the press
// and the deletion so that it can be looked at.
test("the question stays until the message has gone", async ({ page, otherContext, service }) => {
  // Null lets everything through at once; an array collects what is to be sent later.
  let held: (() => void)[] | null = null;
  await page.routeWebSocket(/socket\.io/, (connection) => {
    const line = connection.connectToServer();
    // Once a handler is set, the page's messages are no longer passed on by themselves, so each
    // has to be sent from here. What the service says still comes through unaided.
    connection.onMessage((told) => {
      if (held) held.push(() => line.send(told));
      else line.send(told);
    });
  });
  const { other } = await twoTalk(page, otherContext, service);
  await say(page, "Лишнее");
  // Boris has the question open about the same message, so that his must close when Anna's
  // deletion makes it pointless.
  await choose(other, "Лишнее", "Удалить");
  await choose(page, "Лишнее", "Удалить");
  await page.getByRole("checkbox").check();
  // Begun only now, so that connecting, writing and opening the questions were not delayed.
  held = [];
  const question = page.getByRole("dialog");
  await question.getByRole("button", { name: "Удалить" }).click();
  await expect.poll(() => held!.length).toBeGreaterThan(0);
  await expect(question.getByRole("button", { name: "Удалить" })).toHaveAttribute("aria-busy");
  // Sent in the order they came. Nothing is awaited between this loop and the reset below, so no
  // message can be added to the array after it has been gone through.
  for (const tell of held) tell();
  held = null;
  await expect(question).toBeHidden();
  await expect(said(other, "Лишнее")).toHaveCount(0);
  await expect(other.getByRole("dialog"), "there is nothing left to ask about").toBeHidden();
});

// The socket is closed again and again while Boris writes, both before and after each cut. At the
// end the whole list is read, and each of the numbered messages must be there once.
test("a line that breaks again and again loses and doubles nothing", async ({
  page,
  otherContext,
  service,
}) => {
  // Triples the time allowed, as each cut has to wait for a new connection.
  test.slow();
  const connections = new Set<WebSocketRoute>();
  await page.routeWebSocket(/socket\.io/, (connection) => {
    // With no handlers set, messages pass both ways by themselves; the connection is only kept so
    // that it can be closed.
    connection.connectToServer();
    connections.add(connection);
  });
  const { boris, dialogId } = await twoTalk(page, otherContext, service);
  // The route belongs to Anna's page alone, so this connection keeps writing while hers is down.
  const live = await boris.connect();
  let count = 0;
  const writeSome = (): void => {
    // `end` is reckoned once at the start, while `count` lives on between calls: the first writes
    // 0 to 19, the second 20 to 39.
    for (const end = count + 20; count < end; count += 1) {
      live.emit("dm.send", { dialogId, content: `Письмо ${count}.`, attachmentIds: [] });
    }
  };
  await say(page, "Пиши!");
  await choose(page, "Пиши!", "Ответить");
  // An unsent text and the answer it belongs to must outlive the cuts as well; both are looked at
  // after the last one.
  await field(page).fill("Недописан");
  for (let cut = 0; cut < CUTS; cut += 1) {
    writeSome();
    // The twenty before this may still be on their way when the line goes, and the twenty after it
    // are written with the line down.
    for (const connection of connections) await connection.close();
    connections.clear();
    writeSome();
    // The last number written, 39 after the first round. Seeing it once means that the page is
    // connected again and has caught up to the end.
    await expect(said(page, `Письмо ${count - 1}.`)).toHaveCount(1, { timeout: 30_000 });
  }
  await expect(field(page)).toHaveValue("Недописан");
  await expect(page.locator(".composer-reply")).toContainText("Пиши!");

  // Message ids with the numbers they carry. The ids are kept beside the numbers because one text
  // under two ids would be a double.
  const seen = new Map<string, string>();
  const list = page.locator(".message-list-scroller > div");
  // The wheel turns whatever lies under the pointer, so the pointer has to be over the list.
  await list.hover();
  await expect
    .poll(
      async () => {
        const drawn = await list.evaluate((element) =>
          [...element.querySelectorAll(".message")].map(({ id, textContent }) => [id, textContent]),
        );
        // What is drawn now is added to what was seen before, so messages needn't be in the page
        // at the same time. Those without a number, such as "Пиши!", are passed over.
        for (const [id, text] of drawn) {
          const number = /Письмо \d+/.exec(text!)?.[0];
          if (number) seen.set(id!, number);
        }
        // Upwards, towards the older ones, a little after each reading, until a hundred and twenty
        // ids have been met.
        await page.mouse.wheel(0, -400);
        return seen.size;
      },
      { intervals: [20], timeout: 60_000 },
    )
    .toBe(count);
  // As many different numbers as there are ids means one message for each number. A hundred and
  // twenty ids with only 119 numbers would be one lost and one doubled.
  expect(new Set(seen.values()).size).toBe(count);
});
