/*
 * Plays through the life of stickers over HTTP and the live connection: made in a pack, shared by
 * link, sent in messages, deleted. The common start, a pack with one sticker, comes from withPack,
 * for a user or for a guild depending on the path. A refused message throws nothing here: the
 * tests wait with settled and then read the history.
 */
import { expect, test } from "vitest";
import type {
  CursorPage,
  Dialog,
  DmMessage,
  Guild,
  Sticker,
  StickerPack,
} from "../../src/core/records";
import { guilds } from "../guilds/rows";
import { aPicture, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

async function withPack(client: Client, path = "/stickers"): Promise<Sticker> {
  await client.post(`${path}/packs`, { name: "Коты" });
  await client.upload(path, aPicture(), { name: "🐈", emoji: "🐈", packName: "Коты" });
  // The last in the list is taken for the one just uploaded.
  return (await client.get<Sticker[]>(path)).at(-1)!;
}

test("a pack is shared by its link, and edited by its owner alone", async () => {
  const [anna, boris] = [await running.person("Анна"), await running.person("Борис")];
  const sticker = await withPack(anna);
  expect(sticker).toMatchObject({ emoji: "🐈", packName: "Коты" });
  const { headers } = await boris.fetch(`/api/stickers/${sticker.id}/file`);
  expect(headers.get("content-type")).toBe("image/png");
  // In another world its id may be that of another picture.
  expect(headers.get("cache-control")).toBe("private, no-cache");
  // Despite "no-cache" a browser may keep the picture; it has to ask again with the etag, and 304
  // spares the transfer.
  const known = { headers: { "if-none-match": headers.get("etag")! } };
  expect((await boris.fetch(`/api/stickers/${sticker.id}/file`, known)).status).toBe(304);
  expect(await boris.get("/stickers")).toEqual([]);
  const preview = () => boris.get<StickerPack>(`/stickers/packs/preview/${sticker.packSlug}`);
  expect(await preview()).toMatchObject({ isOwned: false, isInstalled: false });
  await boris.post(`/stickers/packs/${sticker.packSlug}/install`);
  expect(await preview()).toMatchObject({ isInstalled: true, stickers: [sticker] });
  expect(await boris.get("/stickers")).toEqual([sticker]);

  // The two refusals differ for a reason: a sticker is found by its id and then turns out to be
  // another's (403), while a pack is searched by name among Boris's own (404).
  await expect(boris.delete(`/stickers/${sticker.id}`)).rejects.toMatchObject({ status: 403 });
  const path = `/stickers/packs/${encodeURIComponent("Коты")}`;
  await expect(boris.delete(path)).rejects.toMatchObject({ status: 404 });
  // The name with a slash also has to survive the address when the pack is deleted below.
  await anna.post("/stickers/packs", { name: "Собаки / псы" });
  await expect(anna.patch(path, { newName: "Собаки / псы" })).rejects.toMatchObject({
    status: 409,
  });
  // The spaces around the second name don't help it past the check.
  for (const name of [".", " .. "]) {
    await expect(anna.post("/stickers/packs", { name })).rejects.toThrow(/точками/);
    await expect(anna.patch(path, { newName: name })).rejects.toThrow(/точками/);
  }
  await anna.delete(`/stickers/packs/${encodeURIComponent("Собаки / псы")}`);
  await anna.delete(path);
  // Boris had it installed, so removing the pack takes it away from him too.
  expect(await boris.get("/stickers")).toEqual([]);
});

test("packs made by staff are there for everybody", async () => {
  const admin = await running.person("Ада", { staff: true });
  const second = await running.person("Грейс", { staff: true });
  const user = await running.person("Вера");
  const sticker = await withPack(admin);
  expect(await user.get("/stickers")).toEqual([sticker]);
  // The second admin edits what the first made, as staff share one owner. The emoji isn't given
  // and stays.
  await second.patch(`/stickers/${sticker.id}`, { name: "Кот" });
  expect(await user.get("/stickers")).toMatchObject([{ name: "Кот", emoji: "🐈" }]);
});

test("a guild takes as many stickers as it may have, also of many at once", async () => {
  const anna = await running.person("Анна");
  const { id } = await anna.post<Guild>("/guilds", { name: "Сад" });
  // The negative purchase brings the limit down to 2. One place is filled by withPack, so one of
  // the three uploads fits and two are refused.
  guilds(running.service).get(id)!.boughtStickers = 2 - 50;
  await withPack(anna, `/guilds/${id}/stickers`);
  const upload = () => anna.upload(`/guilds/${id}/stickers`, aPicture(), { packName: "Коты" });
  const outcomes = await Promise.allSettled([upload(), upload(), upload()]);
  expect(outcomes.filter(({ status }) => status === "fulfilled")).toHaveLength(1);
});

test("a deleted sticker stays in its messages, and is sent no more", async () => {
  const [anna, boris] = [await running.person("Анна"), await running.person("Борис")];
  const { id: stickerId } = await withPack(anna);
  const { id: dialogId } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const live = await anna.connect();
  const send = () => live.emit("dm.send", { dialogId, content: "", attachmentIds: [], stickerId });
  send();
  await live.settled();
  await anna.delete(`/stickers/${stickerId}`);
  // The second try comes after the deletion, and the history below shows that just the first
  // arrived.
  send();
  await live.settled();
  const page = await boris.get<CursorPage<DmMessage>>(`/dm/${dialogId}`);
  expect(page.items).toMatchObject([{ sticker: { id: stickerId, name: "🐈" } }]);
  expect((await boris.fetch(`/api/stickers/${stickerId}/file`)).status).toBe(200);
  // By now the sticker has no pack, so it can't be deleted again: 404, not 403.
  await expect(anna.delete(`/stickers/${stickerId}`)).rejects.toMatchObject({ status: 404 });
});

test("a guild's stickers are sent in its channels, not in dialogs", async () => {
  const [anna, boris] = [await running.person("Анна"), await running.person("Борис")];
  const guild = await anna.post<Guild>("/guilds", { name: "Сад" });
  const { id: stickerId } = await withPack(anna, `/guilds/${guild.id}/stickers`);
  const dialog = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const live = await anna.connect();
  // The same sticker goes to a dialog and to a channel, so that the place alone makes the
  // difference.
  live.emit("dm.send", { dialogId: dialog.id, content: "", attachmentIds: [], stickerId });
  live.emit("message.send", { channelId: guild.mainChannelId, content: "", stickerId });
  await live.settled();
  expect(await anna.get(`/dm/${dialog.id}`)).toMatchObject({ items: [] });
  expect(await anna.get(`/messages/history/${guild.mainChannelId}`)).toMatchObject({
    items: [{ sticker: { id: stickerId, name: "🐈" } }],
  });
});
