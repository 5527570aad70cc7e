/*
 * Checks the general settings from the pure field functions up to the form with its requests. The
 * form tests open it through openGeneral with prepared answers, edit it, and then compare the
 * edits, the guild's record, the requests sent and the error. Tests about timing hold an answer
 * back and call pass(0), so that the save has reached that request before something else changes.
 * The tables and short tests at the end need no form.
 */
import { describe, expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import { recoverFromChunkLoadError } from "../../core/lazyImport";
import type { Guild } from "../../core/records";
import { aLateAnswer, someServerSettings } from "../aServerSettings.testing";
import { capabilitiesOf } from "../guildCapabilities";
import {
  generalChangesOf,
  hasGeneralChanges,
  guildInitials,
  normalizeTag,
  normalizeTagColor,
  shownFields,
} from "./generalFields";

/**
 * Both channels are set because findGeneralFault stops a save without them. PRO and tags are
 * absent, so a test that needs them lays them over this record.
 */
const GUILD: Guild = {
  id: 5,
  name: "Полуночники",
  description: "Вечером",
  owner: { id: 7 },
  mainChannelId: 11,
  systemChannelId: 12,
};
/**
 * The type is empty unless given, so "a.GIF" can be known as a GIF by its name alone.
 */
const aFile = (name: string, type = "") => new File(["x"], name, { type });

/**
 * The changes go both into the page's record and into the answer to GET, since a save reads the
 * guild again and builds its request from that. A test's own answers come last and win.
 */
async function openGeneral(
  changes: Partial<Guild> = {},
  answers: Record<string, unknown> = {},
  isReloaded = false,
) {
  const settings = await someServerSettings({
    isReloaded,
    guild: { ...GUILD, ...changes },
    answers: { "GET /guilds/5": { ...GUILD, ...changes }, ...answers },
  });
  const form = settings.general.getState;
  const record = () => settings.guild.getState().guild!;
  // The fields are worked out at each call, so shown() reflects the record and edits of that
  // moment.
  return { ...settings, form, record, shown: () => shownFields(record(), form().edits) };
}

describe("the general settings", () => {
  test("follow the guild's record, but for what was typed", async () => {
    const { form, guild, shown } = await openGeneral();
    form().change({ name: "Сов" });
    guild.getState().updateGuild({ name: "Иначе", description: "Ночью" });
    expect(shown()).toMatchObject({ name: "Сов", description: "Ночью" });
    // The record already has this name, so it is no edit any more, and the name follows the next
    // update.
    form().change({ name: "Иначе" });
    guild.getState().updateGuild({ name: "Ещё иначе" });
    expect(shown().name).toBe("Ещё иначе");
  });

  test("are saved whole without taking back another manager's change, and go on with what is typed", async () => {
    const late = aLateAnswer<Guild>();
    const settings = await openGeneral({}, { "PATCH /guilds/5": late.answer });
    const { form, shown, service } = settings;
    form().change({ name: "  Совы ", isPublic: true, publicCategory: "music" });
    // Only the service knows of this change. The save has to read the guild first, or it would
    // send the old description back.
    service.answers["GET /guilds/5"] = { ...GUILD, description: "Его слова" };
    void form().save();
    // A second press while the first save runs must add no request.
    void form().save();
    await settings.pass(0);
    expect(settings.sent("PATCH /guilds/5")).toEqual([
      {
        name: "Совы",
        description: "Его слова",
        image: "",
        banner: "",
        isPublic: true,
        publicCategory: "music",
        mainChannelId: 11,
        systemChannelId: 12,
      },
    ]);
    // Differs from what was sent, so the reply must not clear it.
    form().change({ name: "Совы и" });
    await late.give({ ...GUILD, name: "Совы", description: "Его слова", isPublic: true });
    expect(shown()).toMatchObject({ name: "Совы и", description: "Его слова", isPublic: true });
    expect(settings.steps.getState().notice).toBe("Настройки сохранены.");
  });

  test("end with their window, but for what was written", async () => {
    const settings = await openGeneral();
    settings.form().change({ name: "Совы", description: "Долгий рассказ" });
    // The listing and the pictures are choices, not texts, so they are expected to be gone after
    // the closing.
    settings.form().change({ isPublic: true, publicCategory: "music", banner: "" });
    await settings.form().pickAvatar(aFile("a.png"));
    settings.close();
    settings.open();
    expect(settings.form().edits).toEqual({ name: "Совы", description: "Долгий рассказ" });
    // Opened as after a reload, the form gets the texts back from its stored draft alone.
    const { form } = await openGeneral({}, {}, true);
    expect(form().edits).toEqual({ name: "Совы", description: "Долгий рассказ" });
    // A reset has to empty the stored draft too, or the next reload would bring the texts back.
    form().reset();
    expect((await openGeneral({}, {}, true)).form().edits).toEqual({});
  });

  test("give way to what somebody else has written since, and can be put back", async () => {
    const settings = await openGeneral();
    settings.form().change({ name: "Совы", description: "Долгий рассказ" });
    settings.close();
    // Changes the description while the window is closed. On opening, the typed name becomes an
    // edit again, but the overtaken description stays in kept.
    settings.guild.getState().updateGuild({ description: "Его слова" });
    settings.open();
    expect(settings.shown()).toMatchObject({ name: "Совы", description: "Его слова" });
    // One letter more is no word against them.
    settings.form().change({ description: "Его слова!" });
    // Typing has left the kept text alone, because change touches only edits and over. putBack
    // moves it into the edits and removes it from kept.
    settings.form().putBack("description");
    expect(settings.shown().description).toBe("Долгий рассказ");
    expect(settings.form().kept).toEqual({});
  });

  test("are no changes any more once the guild is so, also when the answer was lost", async () => {
    const cut = () => Promise.reject(new Error("cut"));
    const settings = await openGeneral({}, { "PATCH /guilds/5": cut });
    const { form, guild, error } = settings;
    form().change({ name: " Совы " });
    await form().save();
    expect(error()).not.toBeNull();
    // The answer was lost, but the record now has the name that was sent, without its blanks. That
    // counts as taken, so the edit and the error both go.
    guild.getState().updateGuild({ name: "Совы" });
    expect([form().edits, error()]).toEqual([{}, null]);
    // A later name from elsewhere must not revive "Совы" as a kept text at the next opening.
    guild.getState().updateGuild({ name: "Ночь" });
    settings.close();
    settings.open();
    expect([form().edits, form().kept]).toEqual([{}, {}]);
  });

  test("are done, too, when the record tells so before the answer is given up", async () => {
    let giveUp = (): void => {};
    // giveUp does nothing until the request is made, which is why pass(0) has to come before it is
    // called.
    const silence = () => new Promise((_, fail) => (giveUp = () => fail(new Error("silent"))));
    const { form, guild, error, pass } = await openGeneral({}, { "PATCH /guilds/5": silence });
    form().change({ name: "Совы" });
    const saving = form().save();
    await pass(0);
    // The save is still running, so settle returns at once here. Only the settle at the end of
    // save finds that the name was taken.
    guild.getState().updateGuild({ name: "Совы" });
    giveUp();
    await saving;
    expect([form().edits, error()]).toEqual([{}, null]);
  });

  test("stay unsent when they are reset before they have gone out", async () => {
    const late = aLateAnswer<Guild>();
    const { form, pass, sent } = await openGeneral({}, { "PATCH /guilds/5": late.answer });
    form().change({ name: "Совы" });
    // The name and the picture are two parts of one save, sent in turn. While the name's answer is
    // held back, the picture has not gone out.
    await form().pickAvatar(aFile("a.png"));
    const saving = form().save();
    await pass(0);
    // Raises the count of resets, so the picture no longer belongs to the current turn. The one
    // request is the name's, with the image still empty.
    form().reset();
    await late.give({ ...GUILD, name: "Совы" });
    await saving;
    expect(sent("PATCH /guilds/5")).toMatchObject([{ name: "Совы", image: "" }]);
  });

  test("stay unsent when a picture is taken back before its turn", async () => {
    const late = aLateAnswer<Guild>();
    const { form, pass, sent } = await openGeneral({}, { "PATCH /guilds/5": late.answer });
    form().change({ name: "Совы" });
    await form().pickAvatar(aFile("a.png"));
    const saving = form().save();
    await pass(0);
    // There is no upload to end yet, so the form has to remember that the picture was taken back
    // until its turn comes.
    form().takeBack("image");
    await late.give({ ...GUILD, name: "Совы" });
    await saving;
    expect(sent("PATCH /guilds/5")).toHaveLength(1);
  });

  test("stay when they are typed again after a reset that was quicker than the save", async () => {
    const late = aLateAnswer<Guild>();
    const { form, pass, service } = await openGeneral();
    form().change({ name: "Совы" });
    // Holds the save at reading the guild, before anything is sent.
    service.answers["GET /guilds/5"] = late.answer;
    const saving = form().save();
    await pass(0);
    form().reset();
    // The same word as before the reset, but typed anew. The old save sends nothing and must not
    // clear it as if it had been sent.
    form().change({ name: "Совы" });
    await late.give(GUILD);
    await saving;
    expect(form().edits).toEqual({ name: "Совы" });
  });

  test("keep the blank before the next word, whatever the service tells meanwhile", async () => {
    const saved = { ...GUILD, description: "Ночью" };
    const { form, guild } = await openGeneral({}, { "PATCH /guilds/5": saved });
    form().change({ description: "Ночью " });
    await form().save();
    form().change({ description: "Ночью " });
    // This update makes the form settle. The save that succeeded has emptied lastSent; otherwise
    // the text with its blank would look like the one already sent and be dropped.
    guild.getState().updateGuild({ coinsBalance: 3 });
    expect(form().edits).toEqual({ description: "Ночью " });
  });

  test("are gone with a sign-out, though their window closes after it", async () => {
    const settings = await openGeneral();
    settings.form().change({ description: "Долгий рассказ" });
    await settings.session.getState().logout();
    // Closing changes the form, which writes its draft. After the sign-out, that must leave
    // nothing in the storage.
    settings.close();
    expect(Object.keys(window.sessionStorage)).toEqual([]);
  });

  test("lose no picked picture to a page that reloads itself for a missing part", async () => {
    const settings = await openGeneral();
    await settings.form().pickAvatar(aFile("a.png"));
    // A picked picture is not part of the stored draft and would not outlast a reload, so the
    // reload has to be declined.
    expect(recoverFromChunkLoadError(new Error("ChunkLoadError"))).toBe(false);
    settings.close();
  });

  test("are saved without a picture that the service won't take", async () => {
    const settings = await openGeneral();
    settings.form().change({ name: "Совы" });
    await settings.form().pickAvatar(aFile("a.png"));
    // One answer for each part, in the order they go out: first the name, then the picture. The
    // refused picture leaves the edits, while the name stays saved.
    const answers = [{ ...GUILD, name: "Совы" }, refused(403, "Картинка не подходит.")];
    settings.service.answers["PATCH /guilds/5"] = () => answers.shift();
    await settings.form().save();
    expect(settings.record().name).toBe("Совы");
    expect([settings.form().edits, settings.error()]).toEqual([{}, "Картинка не подходит."]);
  });

  test("shorten a stored name that is too long, though nobody has typed anything", async () => {
    // Without edits, partsOf still yields one empty part, so a request goes out. Its name is cut
    // from 40 letters to 32.
    const settings = await openGeneral({ name: "о".repeat(40) });
    await settings.form().save();
    expect(settings.sent("PATCH /guilds/5")).toMatchObject([{ name: "о".repeat(32) }]);
  });

  test("are not told to be saved when all of it was taken back on its way", async () => {
    let end = (): void => {};
    const untilEnded = () => new Promise((_, fail) => (end = () => fail(new Error("ended"))));
    const settings = await openGeneral({}, { "PATCH /guilds/5": untilEnded });
    await settings.form().pickAvatar(aFile("a.png"));
    const saving = settings.form().save();
    await settings.pass(0);
    // The picture is the only part, so nothing is saved in the end. Ending it on purpose is
    // neither a success nor a failure, and both messages stay null.
    settings.form().takeBack("image");
    end();
    await saving;
    expect(settings.steps.getState()).toMatchObject({ notice: null, error: null });
  });

  test("keep what is changed back while they are being saved", async () => {
    const late = aLateAnswer<Guild>();
    const { form, pass, shown } = await openGeneral({}, { "PATCH /guilds/5": late.answer });
    form().change({ name: "Совы" });
    void form().save();
    await pass(0);
    // Equals the record at this moment, yet must stay an edit: the save on its way is about to
    // change the record to "Совы".
    form().change({ name: GUILD.name });
    await late.give({ ...GUILD, name: "Совы" });
    expect(shown().name).toBe(GUILD.name);
    expect(form().edits).toEqual({ name: GUILD.name });
  });

  test("go out whole also when another guild is opened before", async () => {
    const late = aLateAnswer<Guild>();
    const tagged = { ...GUILD, tagsEnabled: true };
    const { form, guild, pass, sent, service } = await openGeneral(tagged);
    form().change({ tag: "НОЧЬ" });
    service.answers["GET /guilds/5"] = late.answer;
    void form().save();
    await pass(0);
    // The page no longer holds the guild, so the right to tags has to come from the record just
    // read. Going by the page would leave the tag out.
    guild.setState({ guildId: 6, guild: null });
    await late.give(tagged);
    expect(sent("PATCH /guilds/5")).toMatchObject([{ tag: "НОЧЬ" }]);
  });

  test("drop a late answer when another guild is open", async () => {
    const late = aLateAnswer<Guild>();
    const { form, guild, pass, record } = await openGeneral({}, { "PATCH /guilds/5": late.answer });
    form().change({ name: "Совы" });
    void form().save();
    await pass(0);
    // The reply for guild 5 arrives while guild 6 is open and must not be laid over its record.
    guild.setState({ guildId: 6, guild: { ...GUILD, id: 6, name: "Другой" } });
    await late.give({ ...GUILD, name: "Совы" });
    expect(record().name).toBe("Другой");
  });

  // Each change breaks one rule of findGeneralFault. Being public is enough for the last one,
  // since GUILD has no category.
  test.each([
    [{ mainChannelId: "" }, "Выберите главный текстовый канал."],
    [{ systemChannelId: "" }, "Выберите системный канал."],
    [{ isPublic: true }, "Выберите категорию сервера."],
  ])("are not sent with %j", async (changes, error) => {
    const settings = await openGeneral();
    settings.form().change(changes);
    await settings.form().save();
    expect([settings.error(), settings.sent("PATCH /guilds/5")]).toEqual([error, []]);
  });

  test("lay only the new background over the record", async () => {
    // The reply carries an older name on purpose: only its background may reach the record.
    const settings = await openGeneral(
      { isPro: true },
      { "POST /guilds/5/background": { ...GUILD, name: "Старое", background: "/b.png" } },
    );
    await settings.form().uploadBackground(aFile("b.png"));
    expect(settings.record()).toMatchObject({ name: "Полуночники", background: "/b.png" });
    // Status 413 gets its own message, which replaces the general one for a failed upload once the
    // step is over.
    settings.service.answers["POST /guilds/5/background"] = refused(413, "Файл слишком большой.");
    await settings.form().uploadBackground(aFile("b.png"));
    expect(settings.error()).toContain("Уменьшите размер");
  });

  test("take a moving avatar only once it is paid for, and a moving banner never", async () => {
    const { form, guild, error, close } = await openGeneral();
    await form().pickAvatar(aFile("a.GIF"));
    expect(error()).toContain("GIF-аватар");
    guild.getState().updateGuild({ gifAvatarEnabled: true });
    await form().pickAvatar(aFile("a.GIF"));
    // The picked picture is held as a data URL, and picking it has cleared the earlier refusal.
    expect([form().edits.image?.slice(0, 5), error()]).toEqual(["data:", null]);
    // This time the name says nothing and only the type tells that it is a GIF.
    await form().pickBanner(aFile("b", "image/gif"));
    expect(error()).toContain("GIF-шапка");
    close();
    expect(error(), "the next opening begins without it").toBeNull();
  });
});

// A change must differ from the record and be open to the guild. The long name counts without any
// edit, as 32 shown letters differ from 40 stored, while removing a background that isn't there
// changes nothing.
test.each<[string, Partial<Guild>, Parameters<typeof shownFields>[1], boolean]>([
  ["a name that is too long by now", { name: "о".repeat(40) }, {}, true],
  ["a background without PRO", {}, { background: "/b" }, false],
  ["a background with PRO", { isPro: true }, { background: "" }, false],
  ["a removed background", { isPro: true, background: "/b" }, { background: "" }, true],
  ["a tag that is not paid for", {}, { tag: "НОЧЬ" }, false],
  ["a tag", { tagsEnabled: true }, { tag: "НОЧЬ" }, true],
])("%s counts as a change: %s", (_, changes, edits, isChange) => {
  const guild = { ...GUILD, ...changes };
  expect(hasGeneralChanges(guild, edits, capabilitiesOf(guild, null))).toBe(isChange);
});

test("an emptied name leaves the stored one", () => {
  const capabilities = capabilitiesOf(GUILD, null);
  // Three blanks are trimmed to an empty name, which is falsy, so the record's name is sent
  // instead.
  expect(generalChangesOf(GUILD, { name: "   " }, capabilities).name).toBe("Полуночники");
});

test("what is typed is brought into form", () => {
  // Without blanks and brackets this is ABCDEFG, which is then cut to five letters.
  expect(normalizeTag(" a b[c]defg")).toBe("ABCDE");
  expect([" #a1b2c3 ", "ff0000", "  "].map(normalizeTagColor)).toEqual(["#A1B2C3", "#FF0000", ""]);
  // The typed name comes first, then the stored one, and "VL" when neither gives any letters.
  expect([
    guildInitials("ab", GUILD),
    guildInitials("  ", GUILD),
    guildInitials("  ", null),
  ]).toEqual(["AB", "ПО", "VL"]);
});
