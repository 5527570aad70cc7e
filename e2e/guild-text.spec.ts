/*
 * Drives a guild's text channel as its users meet it: writing, answering, editing, files,
 * scrolling, sound and colour. Each test enters through the same helper, which signs in and waits
 * for the channel's heading. After that it works through the composer, or posts straight into the
 * running service where many messages or another person's are needed. The checks are on what a
 * user would notice, such as text, focus, the painted place of a message or whether a sound still
 * plays. Pages and service run independently, so steps wait for their visible effect before going
 * on.
 */
import type { Locator, Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import { postMessage } from "../service/guilds/messages";
import { channels } from "../service/guilds/rows";
import type { RunningService } from "../service/start";
import type { Id } from "../src/core/records";
import { readableColor } from "../src/ui/people/readableColor";
import { expect, test } from "./service";

/** Signs in beside the page and opens a channel of the demo world. */
async function open(
  page: Page,
  { service, accounts }: RunningService,
  name: string,
  channelName = "общий",
) {
  // The first account whose address begins with the name is taken, and its password comes from the
  // running service.
  const { email, password } = accounts.find((account) => account.email.startsWith(name))!;
  // Requests made through the page share its cookies, so this login already holds when the page is
  // opened and no form has to be filled in.
  await page.request.post("/api/auth/login", { data: { email, password } });
  const channel = channels(service.world).find((one) => one.name === channelName)!;
  await page.goto(`/guilds/${channel.guildId}?channel=${channel.id}`);
  // The heading shows that the wanted channel is open. Before that, text could go into a field
  // about to be replaced.
  await expect(page.getByRole("heading", { name: `#${channelName}` })).toBeVisible();
  return channel;
}

const field = (page: Page): Locator => page.locator(".composer textarea");
const said = (page: Page, text: string | RegExp): Locator =>
  page.locator(".message").filter({ hasText: text });

async function say(page: Page, text: string): Promise<void> {
  // The text must be new to the channel: exactly one message may contain it afterwards, which also
  // catches a message drawn twice, once when sent and once when it comes back.
  await field(page).fill(text);
  await field(page).press("Enter");
  await expect(said(page, text)).toHaveCount(1);
}

async function choose(page: Page, message: Locator, entry: string): Promise<void> {
  await message.click({ button: "right" });
  await page.getByRole("menuitem", { name: entry }).click();
}

test("two people talk, and each sees everything once", async ({ page, otherContext, service }) => {
  const other = await otherContext.newPage();
  await Promise.all([open(page, service, "boris"), open(other, service, "vera")]);

  const typing = other.getByText("Борис Климов печатает...");
  // It goes soon after the last letter, and whoever comes later isn't told.
  await expect(async () => {
    // Every attempt starts from an empty field, since typing adds to what is there and a second
    // try would leave "Кто идётКто идёт". The notice is awaited while the letters are still being
    // typed, because it may be gone by the time they are done.
    await field(page).fill("");
    await Promise.all([
      expect(typing).toBeVisible({ timeout: 3000 }),
      field(page).pressSequentially("Кто идёт"),
    ]);
  }).toPass();
  await field(page).press("Shift+Enter");
  await field(page).pressSequentially("в поход?");
  await page.getByTitle("Отправить").click();
  await expect(field(page), "the user writes on").toBeFocused();
  // The question has two lines, and the pattern accepts whatever whitespace the page puts between
  // them.
  const question = said(other, /Кто идёт\s*в поход\?/);
  await expect(question).toHaveCount(1);
  await expect(field(page)).toHaveValue("");

  await choose(other, question, "Ответить");
  await expect(other.getByText("Ответ на Борис Климов")).toBeVisible();
  await expect(field(other)).toBeFocused();
  await other.keyboard.type("Я, и @бор");
  // Held too long it neither chooses again nor sends.
  await other.keyboard.down("Enter");
  // A second press without a release arrives as the key's auto-repeat, just as from a finger that
  // stays down. The first press completes the name; the repeat must do nothing.
  await other.keyboard.down("Enter");
  await other.keyboard.up("Enter");
  await expect(field(other), "Enter completes the name").toHaveValue("Я, и @Борис Климов");
  await other.keyboard.press("Enter");
  const answer = said(page, "Я, и @Борис Климов");
  await expect(answer.locator(".message-mention")).toHaveText("@Борис Климов");
  await expect(answer.locator(".message-quote")).toContainText("Кто идёт");

  await answer.click({ button: "right" });
  await page.getByRole("menuitem", { name: "🔥" }).click();
  // The 1 is Boris's own reaction. Vera presses the same button and joins it, so Boris sees 2,
  // still marked as pressed because one of the two is his.
  const reaction = said(other, "Я, и @Борис Климов").getByRole("button", { name: "🔥 1" });
  await reaction.click();
  await expect(answer.getByRole("button", { name: "🔥 2", pressed: true })).toBeVisible();

  // The answer quotes the question and so can contain the same words; `first` takes the earlier
  // message, the question itself.
  await choose(page, said(page, "в поход?").first(), "Редактировать");
  const editor = page.getByPlaceholder("Новое сообщение...");
  await expect(editor).toBeFocused();
  await expect(editor).toHaveValue("Кто идёт\nв поход?");
  await page.keyboard.press("Shift+Enter");
  await page.keyboard.type("У фонтана");
  await page.keyboard.press("Enter");
  await expect(said(page, "У фонтана").first(), "the keyboard goes on from there").toBeFocused();
  const edited = said(other, "У фонтана").first();
  await expect(edited).toContainText("Отредактировано");
  // innerText keeps the line breaks as they are rendered, whereas the text assertions treat all
  // whitespace alike. Only this line shows that the three lines stayed three.
  expect(await edited.locator(".message-text").innerText()).toBe("Кто идёт\nв поход?\nУ фонтана");

  await choose(page, said(page, "У фонтана").first(), "Закрепить");
  await expect(other.getByRole("button", { name: "Борис Климов Кто идёт" })).toBeVisible();
  // The message is pinned when Vera deletes it, so it has to leave both the list and the pinned
  // bar on Boris's page.
  await choose(other, edited, "Удалить");
  await expect(field(other), "she writes on").toBeFocused();
  await expect(said(page, "У фонтана")).toHaveCount(0);
  await expect(page.getByRole("button", { name: "Борис Климов Кто идёт" })).toHaveCount(0);
});

test("files, pictures, stickers and links show what they are", async ({
  page,
  otherContext,
  service,
}) => {
  // The link previewed at the end leads to the service itself, so its loopback address goes on the
  // list before any message is sent.
  service.service.settings.previewAddresses.push("127.0.0.1");
  const other = await otherContext.newPage();
  await Promise.all([open(page, service, "boris"), open(other, service, "vera")]);
  const chooseFile = async (name: string, mimeType: string, buffer: Buffer): Promise<void> => {
    // The wait begins before the click, because a chooser that opens before anybody listens would
    // be missed. It is awaited only afterwards.
    const chooser = page.waitForEvent("filechooser");
    await page.getByTitle("Прикрепить файл").click();
    await (await chooser).setFiles({ name, mimeType, buffer });
    // The file must be shown as attached before the message is sent, or the message could go
    // without it.
    await expect(page.locator(".composer").getByText(name)).toBeVisible();
    await page.getByTitle("Отправить").click();
  };

  await chooseFile("Список дел.txt", "text/plain", Buffer.from("чай"));
  // Three Cyrillic letters take two bytes each in UTF-8, hence 6 B.
  await expect(other.getByRole("link", { name: "Список дел.txt 6 B" })).toBeVisible();

  // A screenshot of the page's own header is a real PNG, so no picture has to be kept beside the
  // tests.
  await chooseFile("закат.png", "image/png", await page.locator(".guild-header").screenshot());
  const picture = other.getByRole("img", { name: "закат.png" });
  await expect(picture).toBeInViewport({ ratio: 0.99 });
  await picture.click();
  await expect(other.getByRole("dialog", { name: "закат.png" })).toBeVisible();
  await other.keyboard.press("Escape");
  await picture.click({ button: "right" });
  const download = other.waitForEvent("download");
  await other.getByRole("menuitem", { name: "Сохранить изображение" }).click();
  expect((await download).suggestedFilename()).toBe("закат.png");
  // Playwright may have scrolled a little to press the picture, and who has left the end is left alone.
  await other.keyboard.press("End");

  await field(page).fill("Доброй ночи 🌙");
  // The emoji in the text makes the composer offer a sticker, and pressing the offer sends the
  // sticker without Enter.
  await page.locator(".composer").getByTitle(/🌙/).click();
  const sticker = other.getByRole("button", { name: "Спокойной ночи" });
  await expect(sticker).toBeInViewport({ ratio: 0.99 });
  await sticker.click();
  await expect(other.getByRole("dialog", { name: "Ночные" })).toBeVisible();
  await other.keyboard.press("Escape");

  await say(page, `Правила: ${service.origin}/terms/`);
  // The address ends like a picture but has none behind it, so the message must fall back to a
  // plain link.
  await say(page, `${service.origin}/нет-такой.png`);
  await expect(
    said(other, "нет-такой.png").getByRole("link"),
    "there is no picture to show",
  ).toBeVisible();
  const card = said(other, "Правила").locator(".link-preview");
  // The card belongs to the message before the last. Its arrival makes the list taller, and a
  // reader at the end must still have it in view.
  await expect(card).toBeInViewport({ ratio: 0.99 });
});

/** From the top of the window to the words of a message, as they are painted: a list puts its rows right before that. */
const placeOf = (page: Page, id: Id): Promise<number> =>
  page.locator(`#message-${id}`).evaluate(async (message) => {
    // A frame callback runs before the paint, and a timeout set inside it runs after. Measured at
    // once, the message could be caught after new rows have pushed it down but before the list has
    // corrected its scroll.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return message.getBoundingClientRect().top;
  });

test("older messages come in above the reader, who stays where he was", async ({
  page,
  service: running,
}) => {
  const { service } = running;
  const channel = channels(service.world).find(({ name }) => name === "фото")!;
  const [anna, boris] = ["anna", "boris"].map(
    (name) => users(service.world).find(({ email }) => email.startsWith(name))!.id,
  );
  // The page's edge runs through a long speech of Анна; the last word is the reader's own.
  const ids = Array.from({ length: 120 }, (_, place) => {
    // The lengths differ on purpose: place 70 repeats the sentence 490 % 12 = 10 times, place 12
    // not at all. With rows of equal height, a list that only guessed at heights could pass.
    const content = `${place + 1}. ${"Тихо шуршат листья. ".repeat((place * 7) % 12)}`;
    // Places 61 to 79 are all Анна's; elsewhere even places are hers and odd ones Борис's. Place
    // 119, the last, is therefore his, and he is the reader.
    const authorId = (place > 60 && place < 80) || place % 2 === 0 ? anna : boris;
    const pinnedAt = place === 75 ? new Date().toISOString() : null;
    return postMessage(service, channel, authorId!, { content, pinnedAt }).id;
  });
  // Of the 120 messages, places 70 to 119 are the latest fifty. Place 70 is thus the topmost row
  // until older ones are fetched.
  const first = ids[70]!;

  await open(page, running, "boris", "фото");
  await expect(page.locator(`#message-${ids.at(-1)}`)).toBeInViewport({ ratio: 0.99 });
  const list = page.locator(".message-list-scroller > *");
  let answer = (): void => {};
  // The executor runs at once, so `answer` is the real resolver before any request can come. Until
  // it is called, older messages are held back and the place before their arrival can be measured
  // in peace.
  const isAnswered = new Promise<void>((resolve) => (answer = resolve));
  // Only requests for older messages carry beforeId; the channel's first load passes unhindered.
  await page.route("**/messages/history/*beforeId=*", async (route) => {
    await isAnswered;
    await route.continue();
  });
  await expect(async () => {
    await list.evaluate((element) => (element.scrollTop = 0));
    await expect(page.getByText("Загрузка старых сообщений...")).toBeAttached({ timeout: 500 });
  }).toPass();
  await expect(page.locator(`#message-${first} .message-header`)).toBeVisible();
  const before = await placeOf(page, first);
  answer();
  await expect(page.locator(`#message-${ids[69]}`)).toBeAttached();
  // Once place 69, also by Анна, stands above it, place 70 continues her speech and loses its
  // header. The list therefore changes above the reader and in his own row, yet the row may move
  // by one pixel at most.
  await expect(page.locator(`#message-${first} .message-header`)).toHaveCount(0);
  expect(Math.abs((await placeOf(page, first)) - before)).toBeLessThanOrEqual(1);
  // The button is there because the reader has left the end, but it shows no number: older
  // messages don't count as new.
  await expect(page.getByRole("button", { name: "К последним сообщениям" })).toHaveText("");

  postMessage(service, channel, anna!, { content: "Кто видел луну?" });
  await expect(page.getByRole("button", { name: "К последним сообщениям" })).toHaveText("1");
  expect(Math.abs((await placeOf(page, first)) - before)).toBeLessThanOrEqual(1);
  // Writing something himself takes the reader back to the end, unlike the message of somebody
  // else just before.
  await say(page, "Я видел");
  await expect(said(page, "Я видел")).toBeInViewport({ ratio: 0.99 });
  // Each size wraps the rows anew and changes the height of the list, which must still hold on to
  // its end. Only 390 is below 721, so only there does the phone's bar appear.
  for (const [width, height] of [[390, 844] as const, [844, 390] as const, [1440, 900] as const]) {
    await page.setViewportSize({ width, height });
    await expect(page.locator(".phone-channel-bar")).toHaveCount(width < 721 ? 1 : 0);
    await expect(said(page, "Я видел"), "the end stays the end").toBeInViewport();
    await expect(page.getByRole("button", { name: "К последним сообщениям" })).toHaveCount(0);
  }

  // The pinned message is place 75, whose text begins with "76." because the numbering in the
  // texts starts at one. Pressing it must bring it into view from the far end.
  await page.getByRole("button", { name: "Анна Соколова 76." }).click();
  await expect(page.locator(`#message-${ids[75]}`)).toBeInViewport({ ratio: 0.99 });
});

test("the composer's menus leave the text and the keyboard where they were", async ({
  page,
  service: running,
}) => {
  const channel = await open(page, running, "anna");
  const vera = users(running.service.world).find(({ email }) => email.startsWith("vera"))!;

  await field(page).pressSequentially("Привет, @вер");
  await expect(page.getByRole("option")).toHaveText("Вера Лисицына");
  await page.keyboard.press("Escape");
  await field(page).fill("Привет, @here");
  await expect(page.getByRole("option")).toHaveCount(1);
  // The name is already whole, so Tab must neither change the text nor take the focus away;
  // otherwise Home and the letters after it would land elsewhere.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Home");
  await page.keyboard.type("Да. ");
  await expect(field(page), "nothing was left to complete").toHaveValue("Да. Привет, @here");

  await page.getByTitle("Эмодзи / Стикеры").click();
  const search = page.getByPlaceholder("Поиск эмодзи");
  // The focus is moved into the picker, so that Escape has to bring it back to the composer. The
  // Enter below relies on that to send the text.
  await search.focus();
  await page.keyboard.press("Escape");
  await expect(search).toBeHidden();
  await expect(field(page)).toBeFocused();
  await page.keyboard.press("Enter");

  await said(page, "Да. Привет").click({ button: "right" });
  const menu = page.getByRole("menu", { name: /сообщени/i });
  await expect(menu).toBeVisible();
  // Five arrivals redraw the list under the open menu, which belongs to a row that has to survive
  // them.
  for (let number = 1; number <= 5; number += 1) {
    postMessage(running.service, channel, vera.id, { content: `И тебе ${number}` });
  }
  await expect(said(page, "И тебе 5")).toBeVisible();
  await expect(menu, "others don't close it").toBeVisible();
  await page.keyboard.press("Escape");

  // As under a finger that rests, which leaves the keyboard in the field.
  await field(page).focus();
  await said(page, "Да. Привет").dispatchEvent("contextmenu", { clientX: 700, clientY: 400 });
  await page.getByRole("menuitem", { name: "Редактировать" }).click();
  // Typed without a click, so the mark reaches the editor only if the edit has taken the focus
  // from the composer. Escape then drops the change, and no message may show it.
  await page.keyboard.type("!");
  await page.keyboard.press("Escape");
  await expect(said(page, "Да. Привет")).toBeFocused();
  await expect(said(page, "@here!")).toHaveCount(0);
});

test("a sound plays on while its listener reads elsewhere, and ends with its place", async ({
  page,
  service: running,
}) => {
  await page.addInitScript(() => {
    // No part of the page: it plays on without its row.
    window.Audio = class extends Audio {
      constructor(address?: string) {
        super(address);
        // An element that isn't in the document can't be found by a locator, so the latest one is
        // kept on the window for isPlaying to read.
        Object.assign(window, { lastSound: this });
      }
    };
  });
  const isPlaying = () =>
    page.evaluate(() => !(window as unknown as { lastSound: HTMLAudioElement }).lastSound.paused);
  const channel = await open(page, running, "boris");
  const vera = users(running.service.world).find(({ email }) => email.startsWith("vera"))!;
  await sendSilence(page, 60);
  const toggle = page.getByRole("button", { name: "Проиграть" });
  await expect(page.locator(".audio-time")).toHaveText("0:00 / 1:00");
  await toggle.click();
  await expect(toggle).toHaveAttribute("aria-pressed", "true");
  // With the keyboard in it the row would stay.
  await field(page).focus();

  // Eighty rows push the sound so far up that the list no longer draws its row. The missing button
  // proves that the row is gone, and only then does it mean something that the sound still plays.
  for (let number = 1; number <= 80; number += 1) {
    postMessage(running.service, channel, vera.id, { content: `Строка ${number}` });
  }
  await expect(toggle).toHaveCount(0);
  expect(await isPlaying()).toBe(true);
  // Wheel events go to whatever is under the mouse, so it has to rest on the list first.
  await page.locator(".message-list-scroller > *").hover();
  await expect(async () => {
    await page.mouse.wheel(0, -400);
    await expect(toggle).toBeInViewport({ timeout: 100 });
  }).toPass();
  // The row was drawn anew and must take its state from the sound already playing, not start out
  // as paused.
  await expect(toggle, "the row shows what it finds").toHaveAttribute("aria-pressed", "true");
  await page.getByRole("link", { name: "фото" }).click();
  await expect.poll(isPlaying).toBe(false);

  // The same again for the other way out: first another channel of the guild, now leaving the
  // guild altogether.
  await sendSilence(page, 60);
  await toggle.click();
  await expect.poll(isPlaying).toBe(true);
  await page.getByRole("link", { name: "Главная" }).click();
  await expect.poll(isPlaying).toBe(false);
});

test("a sound that would fill the memory is played, but not decoded", async ({ page, service }) => {
  await page.addInitScript(() => {
    const decoded: number[] = [];
    window.OfflineAudioContext = class extends OfflineAudioContext {
      override decodeAudioData(file: ArrayBuffer) {
        // The length is noted before the call, as decoding detaches the buffer and its byteLength
        // would then read 0.
        decoded.push(file.byteLength);
        return super.decodeAudioData(file);
      }
    };
    Object.assign(window, { decoded });
  });
  await open(page, service, "boris");
  await sendSilence(page, 660);
  await expect(page.locator(".audio-time")).toHaveText("0:00 / 11:00");
  // The short sound follows the long one as a control: once it has been decoded, the recorder is
  // known to work and the long one has had its turn.
  await sendSilence(page, 1);
  await expect(page.locator(".audio-time").last()).toHaveText("0:00 / 0:01");
  const decoded = () => page.evaluate(() => (window as unknown as { decoded: number[] }).decoded);
  // One second is 8000 samples and a head of 44 bytes, so 8044. Had the long file been decoded
  // too, its 660 * 8000 + 44 = 5280044 would stand in the list as well.
  await expect.poll(decoded).toEqual([8044]);
});

test("a guild's tag can be read in every theme, whatever its colour", async ({ page, service }) => {
  await open(page, service, "anna");
  // The list opens at its end: the first rows that it draws go again.
  const tag = page.locator(".message .user-name-tag").last();
  for (const color of ["#ffff00", "#00ffff", "#0000ff", "#ff00ff", "#000000", "#ffffff"]) {
    // readableColor runs here in the test and only its result is handed to the page, where the
    // function must manage with its arguments and what the browser offers.
    const contrasts = await tag.evaluate(contrastsOf, readableColor(color));
    // 4.5 is the least contrast that WCAG's AA level asks for in text of normal size. The lowest
    // of the four themes decides.
    expect(Math.min(...contrasts), color).toBeGreaterThanOrEqual(4.5);
  }
});

/** Between the letters of a tag and what they stand on, in each theme. */
function contrastsOf(tag: Element, color: string): number[] {
  // A single pixel does the blending: translucent colours are painted over each other as the
  // browser would do it, and the result is read back as plain red, green and blue.
  const pen = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true })!;
  const lightOf = (fills: readonly string[]): number => {
    for (const fill of fills) {
      pen.fillStyle = fill;
      pen.fillRect(0, 0, 1, 1);
    }
    const [red = 0, green = 0, blue = 0] = Array.from(
      pen.getImageData(0, 0, 1, 1).data,
      (part) => (part / 255) ** 2.2,
    );
    // The relative luminance, with the 0.05 that the contrast formula adds to both sides. White
    // gives 1.05 and black 0.05, a ratio of 21.
    return 0.05 + 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  };
  (tag as HTMLElement).style.setProperty("--user-tag-color", color);
  return ["dark", "blue", "gray", "light"].map((theme) => {
    document.body.dataset.theme = theme;
    // Ordered from back to front, since each colour is painted over the one before. The body's has
    // to be opaque to cover what the last call left in the pixel.
    const grounds = [document.body, tag.closest(".panel")!, tag].map(
      (element) => getComputedStyle(element).backgroundColor,
    );
    const [ground, letters] = [
      lightOf(grounds),
      lightOf([...grounds, getComputedStyle(tag).color]),
    ];
    // Larger over smaller, so the ratio comes out the same for light letters on dark and dark
    // letters on light.
    return Math.max(ground, letters) / Math.min(ground, letters);
  });
}

/**
 * Returns once the send button is pressed, without waiting for the message; callers have to wait
 * for the player before they use it.
 */
async function sendSilence(page: Page, seconds: number): Promise<void> {
  const chooser = page.waitForEvent("filechooser");
  await page.getByTitle("Прикрепить файл").click();
  const file = { name: "тишина.wav", mimeType: "audio/wav", buffer: silence(seconds) };
  await (await chooser).setFiles(file);
  await page.getByTitle("Отправить").click();
}

/** A file of nothing to hear: eight thousand quiet samples a second. */
function silence(seconds: number): Buffer {
  // Each sample is one byte, so the number of samples is also the size of the data in bytes.
  const size = seconds * 8000;
  const head = Buffer.alloc(44);
  head.write("RIFF", 0);
  // A RIFF size leaves out the first eight bytes, its own field included: 44 - 8 = 36, plus the
  // samples.
  head.writeUInt32LE(36 + size, 4);
  head.write("WAVEfmt ", 8);
  head.writeUInt32LE(16, 16);
  // Uncompressed PCM on one channel. With one byte per sample, the sample rate and the byte rate
  // below are both 8000, and players work out the length from them.
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(8000, 24);
  head.writeUInt32LE(8000, 28);
  head.writeUInt16LE(1, 32);
  head.writeUInt16LE(8, 34);
  head.write("data", 36);
  head.writeUInt32LE(size, 40);
  // Eight-bit samples are unsigned, so silence is the middle value 128 and not 0.
  return Buffer.concat([head, Buffer.alloc(size, 128)]);
}
