/*
 * Drives the sticker settings against a fake service whose answers are keyed by method and
 * address. A test fills the form's state, runs one of the form's actions and then looks at the
 * stores: the form for what is kept, the steps for the error or notice, the lists for what was
 * read. Answers are refused, delayed or cut off to show what survives each. The last table needs
 * no service and checks the words that describe a file.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import { CHANGE_UNKNOWN } from "../../core/api/refusal";
import { aLateAnswer, someServerSettings } from "../aServerSettings.testing";
import { describeStickerFile } from "./stickerFile";

const PACKS = "GET /guilds/5/stickers/packs";
const STICKERS = "GET /guilds/5/stickers";
const NEW_PACK = "POST /guilds/5/stickers/packs";
const NEW_STICKER = "POST /guilds/5/stickers";

const aFile = (): File => new File(["."], "кот.png", { type: "image/png" });

test("a pack that was made can be used at once, also when the list can't be read", async () => {
  const { stickers, pass, sent } = await someServerSettings({
    answers: { [PACKS]: refused(500, "") },
  });
  // The spaces are there to be trimmed: " Коты " goes out, and is chosen, as "Коты".
  stickers.form.setState({ newPack: " Коты " });
  await stickers.form.getState().createPack();
  await pass(0);
  expect(sent(NEW_PACK)).toEqual([{ name: "Коты" }]);
  expect(stickers.form.getState()).toMatchObject({ newPack: "", pack: "Коты" });
  // Value and error stand side by side: the failed reading doesn't take away the pack that was
  // just made.
  expect(stickers.packs.getState()).toMatchObject({
    value: [{ name: "Коты" }],
    error: "Не удалось загрузить стикеры.",
  });
  // The failed reading is told by the list alone; the step itself counts as done.
  expect(stickers.steps.getState()).toMatchObject({ error: null, notice: "Стикер-пак создан." });
});

test("a new pack that comes late leaves the one that was chosen meanwhile", async () => {
  const late = aLateAnswer<unknown>();
  const { stickers, pass } = await someServerSettings({ answers: { [NEW_PACK]: late.answer } });
  stickers.form.setState({ newPack: "Коты" });
  // Not awaited, since it can't end before the late answer is given below.
  void stickers.form.getState().createPack();
  await pass(0);
  stickers.form.setState({ pack: "Собаки" });
  await late.give(undefined);
  // The typed name is cleared as after any success, but the choice made meanwhile wins over the
  // new pack.
  expect(stickers.form.getState()).toMatchObject({ newPack: "", pack: "Собаки" });
});

test("a sticker bears its emoji's name; what was refused stays to be sent again", async () => {
  const { stickers, service, sent } = await someServerSettings({
    answers: { [NEW_STICKER]: refused(409, "Достигнут лимит стикеров сервера.") },
  });
  const file = aFile();
  // Taken before the form is filled and used again later, so it has to read the form's state at
  // the time of the call.
  const { upload } = stickers.form.getState();
  stickers.form.setState({ emoji: "🐈", file });
  await upload("Коты");
  // The emoji goes out twice, as name and as emoji; the pack's name comes from the argument.
  expect(sent(NEW_STICKER)).toEqual([
    [
      ["name", "🐈"],
      ["emoji", "🐈"],
      ["packName", "Коты"],
      ["file", expect.any(File)],
    ],
  ]);
  expect(stickers.steps.getState().error).toBe("Достигнут лимит стикеров сервера.");
  expect(stickers.form.getState()).toMatchObject({ emoji: "🐈", file });

  delete service.answers[NEW_STICKER];
  // Left running, so that another file can be chosen before the answer comes.
  const sending = upload("Коты");
  const next = aFile();
  stickers.form.setState({ file: next });
  await sending;
  // Only what was sent is cleared: the emoji is still the sent one and goes, the file has been
  // replaced and stays.
  expect(stickers.form.getState(), "the next one waits").toMatchObject({ emoji: "", file: next });
});

test("a lost sticker is not taken for an older one of the same emoji", async () => {
  const { stickers, pass } = await someServerSettings({
    answers: {
      [STICKERS]: [{ id: 1, emoji: "🐈", url: "/1.png" }],
      // The request breaks off without an answer, so the sender can't tell from it whether the
      // sticker was stored.
      [NEW_STICKER]: () => Promise.reject(new Error("cut")),
    },
  });
  const file = aFile();
  stickers.form.setState({ emoji: "🐈", file });
  const { upload } = stickers.form.getState();
  await upload("Коты");
  expect(stickers.steps.getState().error, "before the list was read").toBe(CHANGE_UNKNOWN);
  // From now on sticker 1 is known to be older than the next upload.
  await stickers.stickers.getState().load();
  void upload("Коты");
  await pass(0);
  await pass(3000);
  // The list still holds only sticker 1, which was there before, so its equal emoji proves nothing
  // and the upload counts as failed.
  expect(stickers.steps.getState().error).toBe("Не удалось загрузить стикер.");
  expect(stickers.form.getState()).toMatchObject({ emoji: "🐈", file });
});

test("a pack whose refusal was lost is not taken for the older one of its name", async () => {
  const { stickers } = await someServerSettings({
    answers: {
      [PACKS]: [{ name: "Коты" }],
      [NEW_PACK]: () => Promise.reject(new Error("cut")),
    },
  });
  await stickers.packs.getState().load();
  stickers.form.setState({ newPack: "Коты" });
  await stickers.form.getState().createPack();
  // Finding "Коты" in the list would prove nothing, as it was there before the request. The
  // outcome stays unknown and the typed name is kept.
  expect(stickers.steps.getState()).toMatchObject({ notice: null, error: CHANGE_UNKNOWN });
  expect(stickers.form.getState().newPack).toBe("Коты");
});

test("a sticker deleted while the list is read is gone from it afterwards", async () => {
  const { stickers, service, pass } = await someServerSettings({ answers: { [STICKERS]: [] } });
  const first = stickers.stickers.getState().load();
  // The first reading is still under way when the list changes and the deletion starts.
  service.answers[STICKERS] = [{ id: 2, url: "/2.png" }];
  await stickers.form.getState().remove(1);
  await Promise.all([first, pass(0)]);
  // The empty list of the earlier reading must not have the last word.
  expect(stickers.stickers.getState().value).toMatchObject([{ id: 2 }]);
});

test("nothing is sent without the right, or without a name or a pack", async () => {
  const { stickers, guild, service, pass } = await someServerSettings();
  const { createPack, upload, remove } = stickers.form.getState();
  // Opening the settings may have asked for something already, so only the difference counts.
  const asked = service.asked.length;
  const errors: unknown[] = [];
  const attempt = async (step: () => Promise<void>): Promise<void> => {
    await step();
    // Noted after each step, because the next one replaces it.
    errors.push(stickers.steps.getState().error);
  };
  await attempt(createPack);
  // Emoji and file are given, so that only the pack is lacking; a name of mere spaces counts as
  // none.
  stickers.form.setState({ emoji: "🐈", file: aFile() });
  await attempt(() => upload(" "));
  // With another owner the right to manage stickers is gone.
  guild.getState().updateGuild({ owner: { id: 8 } });
  await attempt(() => remove(1));
  await pass(0);
  expect(errors).toEqual([
    "Название стикер-пака обязательно.",
    "Сначала создайте стикер-пак и выберите его.",
    "Недостаточно прав для управления стикерами.",
  ]);
  expect(service.asked).toHaveLength(asked);
});

// Exactly 1024 * 1024 bytes are still told in KB, with one decimal; 1.5 times as much is told in
// MB, with two. An empty type becomes UNKNOWN.
test.each([
  ["image/png", 2048, "PNG - 2.0 KB"],
  ["image/gif", 1024 * 1024, "GIF - 1024.0 KB"],
  ["", 1.5 * 1024 * 1024, "UNKNOWN - 1.50 MB"],
])("%j of %d bytes", (type, size, words) => {
  expect(describeStickerFile({ type, size })).toBe(words);
});
