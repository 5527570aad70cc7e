import type { Locator, Page, WebSocketRoute } from "@playwright/test";
import { aReader } from "./reader";
import { expect, test } from "./service";
import { members } from "../service/guilds/rows";

const field = (page: Page): Locator => page.locator(".composer textarea");
const messages = (page: Page): Locator => page.locator(".message");

async function say(page: Page, text: string): Promise<void> {
  await field(page).fill(text);
  await field(page).press("Enter");
  // An emptied field shows that the message was taken over by the page, not that it has reached
  // the service.
  await expect(field(page)).toHaveValue("");
}

/** A line between page and service that can fail in either direction, and be cut. */
async function aLine(page: Page) {
  // Switches for a line that stays open: messages in the chosen direction vanish without an error,
  // and all else passes.
  const line = { carriesOut: true, carriesIn: true };
  const connections = new Set<WebSocketRoute>();
  let isCut = false;
  await page.routeWebSocket(/socket\.io/, (connection) => {
    const service = connection.connectToServer();
    connections.add(connection);
    connection.onMessage((data) => {
      // While the line is cut nothing goes out. Otherwise a frame is dropped just when it carries
      // a message to send and `carriesOut` is off.
      if (!isCut && (line.carriesOut || !String(data).includes("message.send"))) service.send(data);
    });
    service.onMessage((data) => {
      if (line.carriesIn || !String(data).includes(":message")) connection.send(data);
      // Only one that has begun can end: else the client waits for its beginning.
      if (isCut) void connection.close();
    });
  });
  return {
    line,
    cut: async (): Promise<void> => {
      // Set before the closing, so that a client which connects again at once meets a cut line.
      isCut = true;
      for (const connection of connections) await connection.close();
      connections.clear();
    },
    // Opens nothing itself. It lets the next connection live, and the client has to make that one.
    mend: (): void => {
      Object.assign(line, { carriesOut: true, carriesIn: true });
      isCut = false;
    },
  };
}

test("what is sent over a lost line arrives once, in order, whatever page is open", async ({
  page,
  service,
}) => {
  const { line, cut, mend } = await aLine(page);
  const { open, channel, otherChannel, textsIn, write } = await aReader(page, service);
  await open();
  await say(page, "До обрыва");
  await expect(messages(page)).toHaveText(/До обрыва/);
  // This one arrives, but the page doesn't hear of it.
  line.carriesIn = false;
  // The service stores it but the page gets no word of it, so the page must keep it as waiting and
  // may send it again.
  await say(page, "Дошло");
  await expect.poll(() => textsIn(channel)).toHaveLength(2);
  await cut();
  // Puts sixty messages of others in the channel while the page is away.
  write(channel, 60);
  await say(page, "Слышно?");
  await say(page, "Слышно?");
  // Three: the one that arrived unheard and the two that were written after the cut.
  await expect(page.getByText("Ждут отправки (3)")).toBeVisible();

  await page.getByRole("link", { name: "второй" }).click();
  await say(page, "В другой канал");
  await field(page).fill("Не отправлено");
  await page.getByRole("link", { name: "Главная" }).click();
  await expect(field(page)).toHaveCount(0);
  mend();
  // The first 62 texts are the two from before the cut and the sixty written meanwhile. The two
  // equal ones must both follow, as equal words don't make them the same message.
  await expect.poll(() => textsIn(channel).slice(62)).toEqual(["Слышно?", "Слышно?"]);
  await expect.poll(() => textsIn(otherChannel)).toEqual(["В другой канал"]);

  await page.goBack();
  await expect(messages(page).last()).toContainText("Слышно?");
  await expect(field(page)).toHaveValue("");
  await page.getByRole("link", { name: "второй" }).click();
  await expect(field(page)).toHaveValue("Не отправлено");
  // It was on the waiting list although it was stored, so sending the list again must not store it
  // twice.
  expect(textsIn(channel).filter((text) => text === "Дошло")).toHaveLength(1);
});

test("a message that was emptied by mistake comes back", async ({ page, service }) => {
  const { open } = await aReader(page, service);
  await open();
  await field(page).click();
  await page.keyboard.type("Почти готово");
  await page.keyboard.press("ControlOrMeta+a");
  await page.keyboard.press("Delete");
  await expect(field(page)).toHaveValue("");
  await page.keyboard.press("ControlOrMeta+z");
  await expect(field(page)).toHaveValue("Почти готово");
});

test("what the service refuses can be taken back into the field", async ({ page, service }) => {
  const { line } = await aLine(page);
  const { open, channel, textsIn } = await aReader(page, service);
  await open();
  // The message gets no answer at all from here on, which is why the notice below is given up to
  // 20 seconds.
  line.carriesOut = false;
  await say(page, "Нельзя");
  await field(page).fill("дальше");
  const refused = page.getByRole("alert").filter({ hasText: "Нельзя" });
  await expect(refused).toBeVisible({ timeout: 20_000 });
  await refused.getByRole("button", { name: "Вернуть" }).click();
  // What comes back is put before the words already in the field, on a line of its own, so neither
  // text is lost.
  await expect(field(page)).toHaveValue("Нельзя\nдальше");
  await expect(refused).toHaveCount(0);
  await page.reload();
  await expect(field(page), "what is written outlasts the page").toHaveValue("Нельзя\nдальше");
  expect(textsIn(channel)).toEqual([]);
});

test("new words that the service refuses come back to their message", async ({ page, service }) => {
  const { open, channel, otherChannel, textsIn, write } = await aReader(page, service);
  await open();
  await say(page, "Было");
  const text = messages(page).filter({ hasText: "Было" });
  await text.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Редактировать" }).click();
  const editor = page.getByLabel("Новое сообщение");
  await editor.fill("Стало");
  // Whoever looks elsewhere finds them where he left them, also when the list doesn't reach so far any more.
  await page.getByRole("link", { name: "второй" }).click();
  await expect(editor).toHaveCount(0);
  // So many new messages that the edited one is no longer among the latest when the channel is
  // opened again.
  write(channel, 60);
  await page.getByRole("link", { name: "общий" }).click();
  await expect(editor).toHaveValue("Стало");
  // Skips the first member of the guild and takes the second, the reader. The row is changed in
  // the service's world directly, so the page isn't asked to do it.
  const [, reader] = members(service.service.world).where("guildId", channel.guildId);
  reader!.mutedUntil = new Date(Date.now() + 60_000).toISOString();
  await editor.press("Enter");
  const refused = page.getByRole("alert").filter({ hasText: "Стало" });
  await expect(refused).toBeVisible({ timeout: 20_000 });
  await refused.getByRole("button", { name: "Вернуть" }).click();
  await expect(editor).toHaveValue("Стало");
  await expect(editor, "he writes on there").toBeFocused();
  // The stored message still has its old words, and the check below shows that the new ones didn't
  // land in the other channel.
  expect(textsIn(channel)[0]).toBe("Было");
  expect(textsIn(otherChannel)).toEqual([]);
});

test("a page that was missed in a short cut opens with the next press, while a message still waits", async ({
  page,
  service,
}) => {
  const { line } = await aLine(page);
  const { open } = await aReader(page, service);
  await open();
  // The page must not reload itself now: the message would be lost.
  line.carriesOut = false;
  await say(page, "Слышно?");
  let loads = 0;
  // Listens after the first load, so any number above zero means that the page has loaded itself
  // again.
  page.on("load", () => (loads += 1));

  // Stops just the script of the one page that is opened next, as if the line had failed at that
  // moment.
  const part = /StorePage.*\.js/;
  await page.route(part, (route) => route.abort());
  await page.getByRole("link", { name: "Магазин" }).click();
  const again = page.getByRole("button", { name: "Повторить" });
  await expect(again).toBeVisible();
  await page.unroute(part);
  await again.click();
  await expect(page.getByRole("heading", { name: /^Подними уровень/ })).toBeVisible();
  expect(loads).toBe(0);
});
