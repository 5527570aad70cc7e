/*
 * Runs the stickers store against a fake service and checks what is left in its forms after slow,
 * cut or refused requests. Where something has to happen during a request, the fake's answer is a
 * function that changes the store before the reply.
 */
import { expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { createStickers } from "./stickersStore";

test("a new pack that comes late leaves the one that was chosen meanwhile", async () => {
  const service = fakeService({
    "GET /stickers": [],
    "GET /stickers/packs": [{ name: "Ночь" }, { name: "Утро" }, { name: "День" }],
  });
  const store = createStickers((error) => expect(error).toBeNull(), 7);
  store.getState().load();
  // Nothing was chosen, so the first pack of the list is taken.
  await expect.poll(() => store.getState().upload.pack).toBe("Ночь");
  const createPack = async (chosen: string): Promise<string> => {
    // Stands for staff choosing a pack while the new one is still being created.
    service.answers["POST /stickers/packs"] = () => store.getState().setUpload({ pack: chosen });
    store.setState({ newPack: "День" });
    await store.getState().createPack();
    // createPack doesn't wait for the reading of packs it starts, and the choice is set only after
    // that.
    await settled();
    return store.getState().upload.pack;
  };
  // The first time the choice goes from "Ночь" to "Утро" during the request, so it stays. The
  // second time it is "Утро" before and after, so the new pack takes its place.
  expect([await createPack("Утро"), await createPack("Утро")]).toEqual(["Утро", "День"]);
});

test("a sticker leaves its form once it is there, and stays in it when it was taken back", async () => {
  const service = fakeService({
    "GET /stickers": [],
    "GET /stickers/packs": [{ id: 1, name: "Ночь" }],
  });
  const stickers = createStickers((error) => expect(error).toBeNull(), 7).getState;
  stickers().load();
  await expect.poll(() => stickers().upload.pack).toBe("Ночь");
  const file = new File(["x"], "кот.png");
  stickers().setUpload({ name: "Кот", file });
  // The upload is taken back while it is on its way, and then breaks off. That is no error to
  // show, and the form keeps all it had.
  service.answers["POST /stickers"] = () => {
    stickers().takeBackSticker();
    throw new Error("cut");
  };
  await stickers().submitSticker();
  expect(stickers().upload).toEqual({ pack: "Ночь", name: "Кот", file });

  service.answers["POST /stickers"] = () => {
    // The packs are read anew meanwhile, and the next name is begun.
    stickers().load();
    stickers().setUpload({ name: "Кот спит" });
  };
  await stickers().submitSticker();
  // "Кот" was sent and the field held "Кот спит" by then, so only the part typed since remains.
  // The file is the one that was sent, so it goes.
  expect(stickers().upload).toEqual({ pack: "Ночь", name: " спит", file: null });
});

test("the pack of the next sticker stays chosen when staff give it another name", async () => {
  const service = fakeService({
    "GET /stickers": [],
    "GET /stickers/packs": [
      { id: 1, name: "Ночь" },
      { id: 2, name: "Утра" },
    ],
  });
  const stickers = createStickers((error) => expect(error).toBeNull(), 7).getState;
  stickers().load();
  await settled();
  stickers().setUpload({ pack: "Утра" });
  // The same id under another name: only the id can tell that "Утра" became "Утро". Without it the
  // choice would fall back to "Ночь".
  service.answers["GET /stickers/packs"] = [
    { id: 1, name: "Ночь" },
    { id: 2, name: "Утро" },
  ];
  stickers().load();
  await settled();
  expect(stickers().upload.pack).toBe("Утро");
});

test("a deleted sticker is gone, also when the list can't be read now", async () => {
  const service = fakeService({
    "GET /stickers": [{ id: 1 }, { id: 2 }],
    "GET /stickers/packs": [],
  });
  const { load, stickers, deleteSticker } = createStickers(() => {}, 7).getState();
  load();
  await settled();
  // Refused from here on, so the expected list can only come from the change made on the spot, not
  // from a new reading.
  service.answers["GET /stickers"] = refused(503, "");
  await deleteSticker(1);
  await settled();
  expect(stickers.getState().value).toEqual([{ id: 2 }]);
});
