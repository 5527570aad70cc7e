/*
 * Tests the picker's lists and suggestions, the store of stickers a composer may send, and the
 * store behind a pack's preview. The list functions are pure and get plain stickers. The stores
 * send their requests to a fake service whose answers are keyed by method and path; a test
 * replaces an answer between two calls to play a change on the server. Answers held back by hand
 * and a clock moved by hand settle the order in which loads end and retries begin.
 */
import { describe, expect, it, vi } from "vitest";
import { aClock, settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { getGuildStickers } from "../../core/api/guildStickers";
import { getGlobalStickers } from "../../core/api/stickers";
import type { Sticker } from "../../core/records";
import { createSendableStickers } from "./sendableStickers";
import { matchTrailingEmoji, pickerLists, suggestStickers } from "./stickerLists";
import { createStickerPackPreview } from "./stickerPackPreview";

/**
 * Only the id and the url are given, so a test that names no pack or emoji meets the fallbacks.
 */
const aSticker = (id: number, fields: Partial<Sticker> = {}): Sticker => ({
  id,
  url: `/stickers/${id}/file`,
  ...fields,
});

describe("the picker", () => {
  const stickers = [
    aSticker(1, { packName: " Коты " }),
    aSticker(2, { emoji: "🔥" }),
    aSticker(3, { packName: "Коты", emoji: "🔥" }),
  ];

  it("groups stickers by pack, in the order of their first ones, and keeps only recents that are left", () => {
    // The blank search filters nothing out. Sticker 9 is among the recents but not among the
    // sendable ones, so it goes; " Коты " and "Коты" are one pack once trimmed.
    const lists = pickerLists({
      tab: "stickers",
      search: " ",
      stickers,
      recentStickers: [aSticker(9), aSticker(3)],
    });
    expect(lists.stickerGroups).toEqual([
      ["Коты", [stickers[0], stickers[2]]],
      ["Стикеры", [stickers[1]]],
    ]);
    expect(lists.recentStickers.map(({ id }) => id)).toEqual([3]);
  });

  it("searches emojis on their own tab only", () => {
    const options = { search: "🔥", stickers, recentStickers: [] };
    expect(pickerLists({ ...options, tab: "emoji" }).emojiList).toEqual(["🔥"]);
    // On the stickers tab the emoji list is filtered with an empty search and stays whole, while
    // the stickers are still narrowed to those with 🔥.
    const lists = pickerLists({ ...options, tab: "stickers" });
    expect(lists.emojiList.length).toBeGreaterThan(300);
    expect(lists.stickers.map(({ id }) => id)).toEqual([2, 3]);
  });
});

it("a text that ends with an emoji calls up at most six of its stickers", () => {
  const hearts = Array.from({ length: 8 }, (_, index) => aSticker(index + 1, { emoji: "❤️" }));
  // Spaces at the end are cut before matching, and of the eight hearts the first six are kept.
  expect(suggestStickers("люблю ❤️  ", hearts)).toEqual(hearts.slice(0, 6));
  expect(suggestStickers("❤️ люблю", hearts)).toEqual([]);
  expect(suggestStickers(" ", hearts)).toEqual([]);
  // The text ends with both entries, since the joined emoji itself ends in 💻. The longer match
  // wins, whatever the order of the list.
  expect(matchTrailingEmoji("ok 👨‍💻", ["💻", "👨‍💻"])).toBe("👨‍💻");
});

describe("the stickers of a composer", () => {
  const guild5 = "GET /guilds/5/stickers";
  const guild6 = "GET /guilds/6/stickers";
  // The order matters: of two stickers with one id, the earlier source's copy is kept.
  const ofGuild = (id: number) => [() => getGuildStickers(id), getGlobalStickers];
  const everywhere = "GET /stickers";

  it("are the guild's, then those for everywhere, none twice; they stay until others are read", async () => {
    const own = aSticker(2, { packName: "Свои" });
    const service = fakeService({ [guild5]: [own], [everywhere]: [aSticker(1), aSticker(2)] });
    const stickers = createSendableStickers();
    stickers.getState().loadFrom(ofGuild(5));
    // Already true without waiting, because loadFrom starts a load that sets it before its first
    // await.
    expect(stickers.getState().loading).toBe(true);
    await vi.waitFor(() => expect(stickers.getState().loading).toBe(false));
    expect(stickers.getState().stickers).toEqual([own, aSticker(1)]);

    // An answer that is no list counts as an empty one and doesn't fail the load.
    service.answers[everywhere] = null;
    const reading = stickers.getState().load();
    // Looked at before the answer is in: a reload shows as loading only when there are no stickers
    // to show.
    expect(stickers.getState()).toMatchObject({ stickers: [own, aSticker(1)], loading: false });
    await reading;
    expect(stickers.getState().stickers).toEqual([own]);
  });

  it("never come from the guild left behind", async () => {
    let answerLate: (stickers: Sticker[]) => void = () => {};
    const late = new Promise<Sticker[]>((resolve) => {
      answerLate = resolve;
    });
    // Guild 5's answer is held back until guild 6's stickers are there. The second loadFrom marks
    // all earlier loads as answered, so the late list is dropped whenever it comes.
    fakeService({ [guild5]: () => late, [guild6]: [aSticker(6)], [everywhere]: [] });
    const stickers = createSendableStickers();
    stickers.getState().loadFrom(ofGuild(5));
    stickers.getState().loadFrom(ofGuild(6));
    await vi.waitFor(() => expect(stickers.getState().loading).toBe(false));
    answerLate([aSticker(5)]);
    await late;
    await Promise.resolve();
    expect(stickers.getState().stickers).toEqual([aSticker(6)]);
  });

  it("come with the first answer, also when they were asked for again", async () => {
    const answers: ((stickers: Sticker[]) => void)[] = [];
    fakeService({ [everywhere]: () => new Promise((resolve) => answers.push(resolve)) });
    const stickers = createSendableStickers();
    stickers.getState().loadFrom([getGlobalStickers]);
    void stickers.getState().load();
    void stickers.getState().load();
    const ids = () => stickers.getState().stickers.map(({ id }) => id);
    // All three requests must be under way before one is answered, or the order below would mean
    // nothing.
    await vi.waitFor(() => expect(answers).toHaveLength(3));
    answers[0]!([aSticker(1)]);
    await vi.waitFor(() => expect(ids()).toEqual([1]));
    answers[2]!([aSticker(3)]);
    await vi.waitFor(() => expect(ids()).toEqual([3]));
    // The three loads are numbered 2, 3 and 4, as loadFrom takes 1 for itself. After 4 has
    // answered, 3 is no longer above the last answered number and is ignored; 2 counted earlier
    // because nothing newer had answered yet.
    answers[1]!([aSticker(2)]);
    await settled();
    expect(ids(), "what is older than what stands there").toEqual([3]);
  });

  it("come as soon as the service answers again", async () => {
    // The store takes its clock as an argument, so the retry's five seconds pass without real
    // waiting.
    const time = aClock();
    const service = fakeService({ [everywhere]: [] });
    const stickers = createSendableStickers(time.clock);
    stickers.getState().loadFrom([getGlobalStickers]);
    await vi.waitFor(() => expect(stickers.getState().loading).toBe(false));
    service.answers[everywhere] = refused(502, "Сбой");
    // The caller gets the failure even though a retry is already planned.
    await expect(stickers.getState().load()).rejects.toThrow("Сбой");
    expect(stickers.getState().loading, "nobody is told that there are none").toBe(true);
    service.answers[everywhere] = [aSticker(1)];
    // As long as the retry delay. The retry runs only if no other load has begun since the failed
    // one.
    await time.passSettling(5000);
    await vi.waitFor(() => expect(stickers.getState().loading).toBe(false));
    expect(stickers.getState().stickers).toEqual([aSticker(1)]);
  });

  it("stay when a later load fails", async () => {
    const service = fakeService({ [everywhere]: [aSticker(1)] });
    const stickers = createSendableStickers();
    stickers.getState().loadFrom([getGlobalStickers]);
    await vi.waitFor(() => expect(stickers.getState().loading).toBe(false));
    service.answers[everywhere] = refused(500, "Сбой");
    await expect(stickers.getState().load()).rejects.toThrow("Сбой");
    expect(stickers.getState()).toMatchObject({ stickers: [aSticker(1)], loading: false });
  });
});

describe("the preview of a pack", () => {
  // The slug "c/d" has to travel as one path segment, so its slash is encoded.
  const preview = "GET /stickers/packs/preview/c%2Fd";
  const install = "POST /stickers/packs/c%2Fd/install";

  it("opens with the pack, adds it and tells so", async () => {
    const pack = { name: "Коты", shareSlug: "c/d", isInstalled: false, stickers: [] };
    const service = fakeService({ [preview]: pack });
    const onChange = vi.fn<(change: string) => void>();
    const store = createStickerPackPreview({ onChange });
    await store.getState().open(" c/d ");
    expect(store.getState().pack).toEqual(pack);

    // Set before installing, because the store reads the preview again after the request and takes
    // isInstalled from that answer, not from a guess of its own.
    service.answers[preview] = { ...pack, isInstalled: true };
    await store.getState().install();
    expect(service.asked).toContain(install);
    expect(store.getState()).toMatchObject({
      pack: { isInstalled: true },
      busy: false,
      error: null,
    });
    // The callback is awaited within the action, after the pack was read again.
    expect(onChange).toHaveBeenCalledWith("installed");
  });

  it("shows what went wrong: the service's words, else its own", async () => {
    const service = fakeService({
      [preview]: refused(404, "Не найдено."),
      [install]: refused(500, ""),
    });
    const store = createStickerPackPreview();
    await store.getState().open("c/d");
    // A failed opening still leaves a pack with its slug. Without that slug the install below
    // would return before asking anything.
    expect(store.getState()).toMatchObject({
      pack: { shareSlug: "c/d", stickers: [] },
      error: "Не найдено.",
    });
    await store.getState().install();
    expect(store.getState().error).toBe("Не удалось добавить стикер-пак.");
    // One preview and one install: the failed request ends the action before the pack is read
    // again.
    expect(service.asked).toHaveLength(2);
  });

  it("stays closed when it was closed before the answer", async () => {
    fakeService({ [preview]: { name: "Коты" } });
    const store = createStickerPackPreview();
    const opening = store.getState().open("c/d");
    // Closing doesn't stop the request; it replaces the subject, so the answer no longer belongs
    // to what is open and isn't taken.
    store.getState().close();
    await opening;
    expect(store.getState()).toMatchObject({ pack: null, loading: false });
  });
});
