/*
 * Checks what a data folder keeps through restarts, crashes, cut files and failed writings: the
 * world in world.json, the uploads beside it, and held-by.json, which keeps a second service out.
 * Some tests run a whole service; others drive the storage alone, which is loaded first, told of
 * changes to the world, and closed at the end. Writing goes on in the background, so the tests
 * look at the file again and again for as long as PATIENCE_MS allows. They share only the folder
 * variable, which is set anew before each test.
 */
import {
  cp,
  mkdir,
  mkdtemp,
  open,
  readdir,
  readFile,
  rename,
  rm,
  stat,
  writeFile,
} from "node:fs/promises";
import type { FileHandle } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { aPicture, PATIENCE_MS, startTestService } from "../aService.testing";
import { folderStorage, type Storage } from "./storage";
import type { Table } from "./table";
import { World } from "./world";

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), "velmora-"))));
afterEach(() => rm(folder, { recursive: true, maxRetries: 5 }));

test("a restart keeps accounts, sessions and the files in use", async () => {
  const first = await startTestService({ dataDir: folder });
  const anna = await first.person("Анна");
  const { avatar } = await anna.upload<{ avatar: string }>("/users/me/avatar", aPicture());
  await first.close();
  // No record names this file, so the second start has to put it out of reach, while the avatar
  // named in an account stays.
  const unused = `/uploads/${"0".repeat(32)}.png`;
  await writeFile(join(folder, unused), "");

  const second = await startTestService({ dataDir: folder });
  const cookie = [...anna.cookies].map(([name, value]) => `${name}=${value}`).join("; ");
  const me = await fetch(`${second.origin}/api/auth/me`, { headers: { cookie } });
  expect(await me.json()).toMatchObject({ id: anna.id, avatar });
  expect((await fetch(second.origin + avatar)).status).toBe(200);
  expect((await fetch(second.origin + unused)).status).toBe(404);
  expect((await second.person("Борис")).id).toBeGreaterThan(anna.id);
  await second.close();
});

test("a folder serves one service at a time, and a crash sets it free", async () => {
  const first = await startTestService({ dataDir: folder });
  const second = () => startTestService({ dataDir: folder });
  await expect(second()).rejects.toThrow(
    `${folder} is in use by the service that runs at ${first.origin}`,
  );
  // The copy brings held-by.json along, with the number and origin of a service that still runs.
  // It opens all the same, since that service holds another folder.
  const copy = `${folder}-copy`;
  await cp(folder, copy, { recursive: true });
  await (await startTestService({ dataDir: copy })).close();
  await rm(copy, { recursive: true });
  await first.close();
  // Linux gives out no process numbers above 2 ** 22, so this stands for a holder that has
  // crashed.
  await writeFile(join(folder, "held-by.json"), JSON.stringify({ pid: 2 ** 30, origin: "" }));
  await (await second()).close();
  // Here the number belongs to a living process, but the service at that origin has closed. The
  // number alone must not keep the folder shut.
  await writeFile(
    join(folder, "held-by.json"),
    JSON.stringify({ pid: process.pid, origin: first.origin }),
  );
  await (await second()).close();
});

test("a file is out of reach once the world doesn't name it, and there again with a copy that does", async () => {
  const [file, name] = [join(folder, "world.json"), `${"0".repeat(32)}.png`];
  const path = join(folder, "uploads", name);
  /** Tells whether the file was there, and keeps one row more. */
  const isThere = async (row = {}, isDeleted = false): Promise<boolean> => {
    // Each call is a whole life of a storage, from load to close. The file is looked for before
    // the row is added, so what a call writes shows only in the result of the next one.
    const storage = folderStorage(folder);
    const world = (await storage.load()) ?? new World();
    const upload = await storage.readFile(name);
    if (isDeleted) await storage.deleteFile(name);
    // Row 2 is the one that names the file: the first call below adds row 1, the second adds row 2
    // with the path.
    if (isDeleted) world.table("things").delete(2);
    world.table("things").insert(row);
    storage.changed(world);
    await storage.close();
    return upload !== null;
  };
  await isThere();
  const older = await readFile(file);
  await isThere({ path: `/uploads/${name}` });
  const right = await readFile(file);
  await writeFile(path, "");

  // Two ways to lose the row: an older world file, and none at all. The first call after either
  // still starts and ends normally, the second finds the file out of reach, and putting the right
  // world back makes it readable again.
  for (const wrong of [older, null]) {
    await (wrong ? writeFile(file, wrong) : rm(file));
    await isThere();
    expect(await isThere()).toBe(false);
    await writeFile(file, right);
    expect(await isThere()).toBe(true);
  }
  await isThere({ text: `Смотри: http://127.0.0.1/uploads/${name}` }, true);
  expect(await isThere(), "a link to it brings nothing back that was deleted").toBe(false);
  // Even the deletion can be undone this way: the earlier world still names the file by its path,
  // and so gets it back.
  await writeFile(file, right);
  expect(await isThere()).toBe(true);

  await writeFile(file, older);
  // The date in the name lies years back, so the file is no longer kept for a world that might
  // return: one more run removes it for good.
  await rename(path, `${path}_unused-2020-02-20`);
  await isThere();
  expect(await readdir(join(folder, "uploads"))).toEqual([]);
});

test.each(["", "{}", "[1]", '{"users": {"lastId": 1, "rows": [{"id": 1', '{"users": 5}'])(
  "a broken world file %j stays as it is",
  async (text) => {
    const file = join(folder, "world.json");
    await writeFile(file, text);
    // A first attempt that moved the broken file away or wrote a new one would let the second
    // start with an empty world, so both must fail.
    for (const attempt of [1, 2]) {
      await expect(startTestService({ dataDir: folder }), `${attempt}`).rejects.toThrow(
        `The world in ${file} can't be read`,
      );
    }
    expect(await readFile(file, "utf8")).toBe(text);
  },
);

test("a world without its end is refused and left as it is, whose last changes alone are missing opens", async () => {
  const storage = folderStorage(folder);
  await storage.load();
  const world = new World();
  const upload = `${"0".repeat(32)}.png`;
  for (const name of ["things", "pictures"]) {
    for (let count = 0; count < 5; count += 1) {
      world.table(name).insert({ text: "x".repeat(100_000), upload } as object);
    }
  }
  const afterChange = (size: number): Promise<string> => {
    storage.changed(world, 0);
    return vi.waitFor(async () => {
      const text = await readFile(join(folder, "world.json"), "utf8");
      expect(text.length).toBeGreaterThan(size);
      return text;
    }, PATIENCE_MS);
  };
  const whole = (await afterChange(0)).length;
  world.table("things").insert({});
  const text = await afterChange(whole);
  await storage.close();

  const firstEnd = text.indexOf("\n");
  // All these cuts fall within the first writing: around the end of its first line, a little into
  // the second, and just before its end. Even one missing character has to be noticed, or whole
  // tables could vanish silently.
  for (const length of [firstEnd, firstEnd + 1, firstEnd + 9, whole - 9, whole - 1]) {
    const copy = await folderWith(text.slice(0, length));
    await mkdir(join(copy, "uploads"));
    await writeFile(join(copy, "uploads", upload), "");
    await expect(folderStorage(copy).load(), `${length}`).rejects.toThrow("Its end is missing");
    expect(await readFile(join(copy, "world.json"), "utf8")).toHaveLength(length);
    // The rows name this upload. A refused load must leave it in place, or a repaired world would
    // miss its pictures.
    expect(await readdir(join(copy, "uploads"))).toEqual([upload]);
  }
  // From here on the first writing is complete. Cut at its end or nine characters later, the sixth
  // row is missing or broken and gets dropped, which leaves five; only the full text gives six.
  for (const length of [whole, whole + 9, text.length]) {
    const left = (await folderStorage(await folderWith(text.slice(0, length))).load())!;
    expect(left.table("things").all()).toHaveLength(length < text.length ? 5 : 6);
    expect(left.table("pictures").all()).toHaveLength(5);
  }

  // A file of an older version lacks the marks that tell this, and gets them at once.
  const old = await folderWith(text.replaceAll(/^ /gm, ""));
  const after = folderStorage(old);
  // The marks are the spaces that begin the lines, stripped above. Nothing in the world differs,
  // yet reporting a change is enough to bring them back.
  after.changed((await after.load())!);
  await after.close();
  expect(await readFile(join(old, "world.json"), "utf8")).toMatch(/^ .*\n /);
});

test("the world reaches the disk while somebody changes it without a pause", async () => {
  const storage = folderStorage(folder);
  await storage.load();
  const world = new World();
  const thing = world.table("things").insert({}) as { id: number; time?: number };
  // Each round arms the next, so there is no quiet moment. A storage that put its writing off with
  // every change would never produce the file.
  const change = (): void => {
    thing.time = performance.now();
    storage.changed(world, 0);
    pause = setImmediate(change);
  };
  let pause = setImmediate(change);
  await vi.waitFor(async () => expect(await readdir(folder)).toContain("world.json"), PATIENCE_MS);
  clearImmediate(pause);
  await storage.close();
});

test("what can't be kept is refused and changes nothing", async () => {
  const running = await startTestService({ dataDir: folder });
  const anna = await running.person("Анна");
  const live = await anna.connect();
  await anna.post("/guilds", { name: "Сад" });
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  // With its folder gone the service can't write. Requests then get a 409 and socket events an
  // error text, instead of a success that the next restart would undo.
  await rename(folder, `${folder}-away`);
  await expect(anna.post("/guilds", { name: "Двор" })).rejects.toMatchObject({ status: 409 });
  await expect(anna.upload("/users/me/avatar", aPicture())).rejects.toMatchObject({ status: 409 });
  expect(await live.ask("message.send", { channelId: 1, content: "Эй" })).toMatchObject({
    error: expect.stringContaining("не может ничего сохранить"),
  });
  // Joining a channel, renewing the session and reading still work. The list holds one guild, so
  // the refused one has left no trace in memory either.
  expect(await live.ask("channel.join", { channelId: 1 })).toEqual({});
  await anna.post("/auth/refresh");
  expect(await anna.get("/guilds")).toHaveLength(1);

  await rename(`${folder}-away`, folder);
  await vi.waitFor(() => anna.post("/guilds", { name: "Двор" }), PATIENCE_MS);
  complaint.mockRestore();
  await running.close();
  expect(await readFile(join(folder, "world.json"), "utf8")).toContain("Двор");
});

test("a world that is nearly full takes no more long texts, but words, and lets everything go", async () => {
  const storage = folderStorage(folder);
  await storage.load();
  // Asking for room and reporting the change are separate steps, and only the second takes the
  // room. That is why the hundred bare questions below cost nothing, while a hundred pairs of the
  // same size fill the service.
  const letIn = (size?: number, times = 1): void => {
    for (let time = 0; time < times; time += 1) {
      storage.requireRoom(size);
      storage.changed(new World(), size);
    }
  };
  // What is refused for other reasons takes nobody's place.
  for (let time = 0; time < 100; time += 1) storage.requireRoom(5_000_000);
  expect(() => letIn(5_000_000, 100)).toThrow("Сервис заполнен");
  // After the long texts are refused a change of the default size still fits, until very many of
  // them use up the rest. A size of 0 is let in even then, so that people can still remove things.
  letIn();
  expect(() => letIn(undefined, 100_000)).toThrow("Сервис заполнен");
  letIn(0);
  await storage.close();
});

test("nothing new comes under the id of what a crash has taken", async () => {
  const storage = folderStorage(folder);
  await storage.load();
  const world = new World();
  const things = world.table("things");
  things.insert({});
  storage.changed(world);
  await vi.waitFor(async () => expect(await readdir(folder)).toContain("world.json"), PATIENCE_MS);
  // No change is reported after this insert, so the row exists in memory alone, as at a crash. Its
  // id has been given out nevertheless, and a later start must skip it.
  const lost = things.insert({});
  const nextId = async () => (await folderStorage(folder).load())!.table("things").insert({}).id;
  expect(await nextId()).toBeGreaterThan(lost.id);

  // An end that can't write takes as much.
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  const file = join(folder, "world.json");
  // Without the file the last writing fails, and close has to say so. Once the file is back, its
  // ids must still lead past the lost row.
  await rename(file, `${file}-away`);
  storage.changed(world);
  await expect(storage.close()).rejects.toThrow("ENOENT");
  // With the number of this process some other program would keep the folder shut.
  expect(await readFile(join(folder, "held-by.json"), "utf8")).toBe("");
  await rename(`${file}-away`, file);
  expect(await nextId()).toBeGreaterThan(lost.id);
});

test("changes reach the disk by themselves, and a failed attempt is made up for", async () => {
  const storage = folderStorage(folder);
  await storage.load();
  const world = new World();
  world.table("things").insert({});
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});

  await rm(folder, { recursive: true });
  storage.changed(world);
  await vi.waitFor(() => expect(complaint).toHaveBeenCalledOnce(), PATIENCE_MS);

  // This load serves to make the folder again. The first storage, which still has the unsaved row
  // in its world, can then write there.
  await folderStorage(folder).load();
  storage.changed(world);
  await vi.waitFor(async () => expect(await readdir(folder)).toContain("world.json"), PATIENCE_MS);
  expect((await folderStorage(folder).load())?.table("things").all()).toEqual([{ id: 1 }]);
  await storage.close();
});

test("a writing that breaks off costs only what it should have kept, and is made up for", async () => {
  const file = join(folder, "world.json");
  const guildsOf = (world: World) =>
    world.table("guilds") as unknown as Table<{ id: number; name: string }>;
  const add = (name: string, world: World, storage: Storage): void => {
    guildsOf(world).insert({ name });
    storage.changed(world);
  };
  const [world, storage] = [new World(), folderStorage(folder)];
  await storage.load();
  add("Сад", world, storage);
  await vi.waitFor(async () => expect(await readFile(file, "utf8")).toContain("Сад"), PATIENCE_MS);

  // FileHandle is imported as a type alone, so an opened file lends its prototype. A spy on that
  // also catches the handles which the storage opens itself.
  const probe = await open(join(folder, "probe"), "w");
  await probe.close();
  vi.spyOn(console, "error").mockImplementation(() => {});
  let broken = "";
  vi.spyOn(Object.getPrototypeOf(probe) as FileHandle, "writeFile").mockImplementationOnce(
    async function (this: FileHandle, changes) {
      const line = changes as Buffer;
      // All but the last two bytes reach the file before the error, which leaves a line without
      // its end.
      await this.write(line.subarray(0, line.length - 2));
      broken = await readFile(file, "utf8");
      throw new Error("No space left on the disk");
    },
  );
  add("Двор", world, storage);
  await vi.waitFor(() => expect(broken).toContain("Двор"), PATIENCE_MS);
  const copy = await folderWith(broken);
  // The first round drops the half-written guild, keeps the older one and adds a third. The second
  // round reads that third one back, which shows that it wasn't joined to the broken line and lost
  // with it.
  for (const names of [["Сад"], ["Сад", "Лес"]]) {
    const after = folderStorage(copy);
    const left = (await after.load())!;
    expect(guildsOf(left).all()).toMatchObject(names.map((name) => ({ name })));
    add("Лес", left, after);
    await after.close();
  }

  // No further change is reported here: the storage has to repeat the failed writing by itself
  // until both guilds can be read.
  await vi.waitFor(async () => {
    const mended = await folderWith(await readFile(file, "utf8"));
    expect((await folderStorage(mended).load())?.table("guilds").all()).toHaveLength(2);
  }, PATIENCE_MS);
  vi.restoreAllMocks();
  await storage.close();
});

test("a world of an older version opens, and its file grows by changes alone, but not for ever", async () => {
  const size = async (): Promise<number> => (await stat(join(folder, "world.json"))).size;
  const rows = [{ id: 1, text: "a" }, { id: 3 }];
  await writeFile(join(folder, "world.json"), JSON.stringify({ things: { lastId: 5, rows } }));
  const storage = folderStorage(folder);
  const world = (await storage.load())!;
  const things = world.table("things") as unknown as Table<{ id: number; text?: string }>;
  // The id follows lastId, which is 5, and not the highest row, which is 3.
  expect(things.insert({}).id).toBe(6);
  things.delete(3);
  // The number tells how many texts of 10,000 letters the file then holds. The change to c is
  // added behind b, which makes two; with d the file is written anew and holds one; e is added
  // again. Waiting after each letter matters, as changes written together would leave fewer texts.
  for (const [letter, texts] of Object.entries({ b: 1, c: 2, d: 1, e: 2 })) {
    things.get(1)!.text = letter.repeat(10_000);
    storage.changed(world);
    await vi.waitFor(
      async () => expect(Math.floor((await size()) / 10_000)).toBe(texts),
      PATIENCE_MS,
    );
  }
  await storage.close();
  const after = (await folderStorage(folder).load())!.table("things");
  expect(after.all()).toEqual([{ id: 1, text: "e".repeat(10_000) }, { id: 6 }]);
});

/** A data folder that some other service has left with this world. */
async function folderWith(world: string): Promise<string> {
  // It lies inside the test's own folder and is removed with it. Each call gets a new name, so
  // copies don't disturb each other.
  const copy = await mkdtemp(join(folder, "copy-"));
  await writeFile(join(copy, "world.json"), world);
  return copy;
}
