/*
 * Tests the collection's store without any components, against a fake service and a clock that is
 * moved by hand. Before each test a collection for user 7 loads two own packs, and the record of
 * requests is emptied, so that a test sees just its own. The tests put typed text straight into
 * the store, call a method and compare the state and the requests.
 */
import { beforeEach, expect, test } from "vitest";
import { aClock, settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import type { StickerPack } from "../../core/records";
import { createStickerCollection } from "./stickerCollection";
import type { StickerCollection } from "./stickerCollection";

const LIST = "GET /stickers/packs/me";
const aPack = (id: number, name: string): StickerPack => ({
  id,
  name,
  isOwned: true,
  isInstalled: false,
  stickers: [],
});

let service: FakeService;
let time: ReturnType<typeof aClock>;
let collection: StickerCollection;
const work = () => collection.work.getState();
/**
 * Hands over the requests so far and empties the record, so a second call tells only what came
 * after the first.
 */
const askedNow = () => service.asked.splice(0);

beforeEach(async () => {
  // Drafts must not pass from one test to the next.
  sessionStorage.clear();
  service = fakeService({ [LIST]: [aPack(1, "Ночные"), aPack(2, "Чайные")] });
  time = aClock();
  collection = createStickerCollection(7, time.clock);
  await collection.packs.getState().load();
  askedNow();
});

// The second createPack starts while the first is busy and returns at once, hence one POST. The
// read that follows is not awaited by createPack, so settled has to come before the check.
test("one thing is done at a time, told for a moment, and read back", async () => {
  collection.work.setState({ newPack: " Лесные " });
  await Promise.all([work().createPack(), work().createPack()]);
  await settled();
  expect(askedNow()).toEqual(["POST /stickers/packs", LIST]);
  // Index 0 belongs to the list read in beforeEach; askedNow empties the requests but not the
  // bodies.
  expect(service.bodies[1]).toEqual({ name: "Лесные" });
  expect([work().done, work().newPack]).toEqual(["Стикер-пак создан.", ""]);
  // Exactly as long as a note stays.
  time.pass(2200);
  expect(work().done).toBeNull();
});

// Two more collections stand for a later visit: the same user finds the name again, another one
// finds nothing.
test("the name of a new pack waits for who looks into a dialog meanwhile", () => {
  collection.work.setState({ newPack: "Лесные" });
  const nameFor = (userId: number) => createStickerCollection(userId).work.getState().newPack;
  expect([nameFor(7), nameFor(8)]).toEqual(["Лесные", ""]);
});

test("what was done without an answer is told as done, and what is typed meanwhile stays", async () => {
  // The pack is made but the answer is lost: the list already holds it when the error is thrown.
  // The user has typed on meanwhile, so "Лесные и" less the sent "Лесные" leaves " и".
  service.answers["POST /stickers/packs"] = () => {
    collection.work.setState({ newPack: "Лесные и" });
    service.answers[LIST] = [aPack(3, "Лесные")];
    throw new Error("cut");
  };
  collection.work.setState({ newPack: "Лесные" });
  await work().createPack();
  expect([work().error, work().done, work().newPack]).toEqual([null, "Стикер-пак создан.", " и"]);
});

// The upload is taken back from inside the fake answer, while it is surely under way. Neither an
// error nor a note may follow.
test("a sticker can be taken back on its way, and stays chosen", async () => {
  const newSticker = { pack: "Чайные", emoji: "🐈", file: new File(["x"], "кот.png") };
  work().chooseForSticker(newSticker);
  service.answers["POST /stickers"] = async () => {
    expect(work().isUploading).toBe(true);
    work().takeBackSticker();
    throw new Error("cut");
  };
  await work().addSticker();
  expect(work()).toMatchObject({ busy: false, isUploading: false, error: null, done: null });
  expect(work().newSticker).toEqual(newSticker);
});

test("what was refused stays as it was typed", async () => {
  service.answers["PATCH /stickers/packs/%D0%9D%D0%BE%D1%87%D0%BD%D1%8B%D0%B5"] = refused(
    409,
    "Занято.",
  );
  const packName = { of: "Ночные", text: "Чайные" };
  collection.work.setState({ packName });
  await work().renamePack();
  expect([work().error, work().packName, work().done]).toEqual(["Занято.", packName, null]);
  // A refusal ends the job, so the list is not read again.
  expect(askedNow()).toHaveLength(1);
});

// Both cases close the editor without a request: the same name, and nothing but spaces.
test.each(["Ночные", "  "])("a pack named anew as %j keeps its name", async (text) => {
  collection.work.setState({ packName: { of: "Ночные", text } });
  await work().renamePack();
  expect([work().packName, askedNow()]).toEqual([null, []]);
});

// The sticker's pack is chosen before the rename. Were the choice not renamed too, addSticker
// would look for a pack named "Чайные" and not find it.
test("a sticker goes into the chosen pack, also when that one was renamed", async () => {
  const file = new File(["x"], "кот.png");
  work().chooseForSticker({ pack: "Чайные", emoji: "🐈", file });
  collection.work.setState({ packName: { of: "Чайные", text: "Кофейные" } });
  await work().renamePack();
  await work().addSticker();
  expect(service.bodies.find(Array.isArray)).toEqual([
    ["name", "🐈"],
    ["emoji", "🐈"],
    ["packName", "Кофейные"],
    ["file", file],
  ]);
  // The pack stays chosen for the next sticker; the emoji and the file are used up.
  expect(work().newSticker).toEqual({ pack: "Кофейные", emoji: "", file: null });
});
