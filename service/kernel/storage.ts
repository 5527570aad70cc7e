import { openAsBlob } from "node:fs";
import { mkdir, readdir, readFile, rename, stat, unlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { CannotStart } from "./cannotStart";
import { freeBytes } from "./freeBytes";
import { holdFolder, type HeldFolder } from "./heldFolder";
import { refuse, Refusal } from "./refusal";
import type { World } from "./world";
import { append, linesOf, readWorld, writeAnew } from "./worldFile";

/** From one writing of changes to the next; after a longer silence a change is written at once. */
const SAVE_EVERY_MS = 500;
/** Once so much of its file is outdated, the world is written anew. */
const MOST_OUTDATED = 1 / 5;
/** Free bytes for what may come in until the next writing. */
const ROOM_TO_KEEP = 8_000_000;
/** In bytes. All of it is held in memory, too, and read at each start. */
const LARGEST_WORLD = 100_000_000;
/** What one request adds at the most, but for messages. */
const PLAIN_CHANGE = 10_000;
/** The names that uploads.ts gives. */
const UPLOAD = /\b[0-9a-f]{32}\.[a-z0-9]{1,8}\b/g;
/** Those that a row has for its own: somebody's text with a link brings back nothing that was deleted. */
const OWN_UPLOAD = /(?<=:"\/uploads\/)[0-9a-f]{32}\.[a-z0-9]{1,8}\b/g;
/**
 * Stands behind the name of a file that no longer belongs to the world, before the day. Behind a dot, older versions
 * would see an upload in it and delete it.
 */
const UNUSED = "_unused-";
/** A month: whoever puts a copy of the world back in this time finds all that it names. */
const UNUSED_KEPT_MS = 31 * 24 * 60 * 60 * 1000;

export type Pieces = Iterable<Uint8Array<ArrayBuffer>> | AsyncIterable<Uint8Array<ArrayBuffer>>;

/** Where the world and the uploaded files live: a folder, or memory when nothing is to be kept. */
export interface Storage {
  /** Null on the first start. */
  load(): Promise<World | null>;
  /** Others who want the same folder learn where the service is. */
  tellOrigin(origin: string): Promise<void>;
  /**
   * Refuses where a change could not be kept; to be asked before anything changes. What only takes something away has
   * the size 0, and is always welcome in a large world.
   */
  requireRoom(size?: number): void;
  /** The world has changed, by so many bytes at the most, and is written soon. */
  changed(world: World, size?: number): void;
  /** Writes what is still waiting. */
  close(): Promise<void>;
  /** Piece by piece, as they come. Where they fail with a refusal, nothing is kept. */
  writeFile(name: string, pieces: Pieces): Promise<void>;
  /** It is read while it is used, and not before. */
  readFile(name: string): Promise<Blob | null>;
  deleteFile(name: string): Promise<void>;
}

export function memoryStorage(): Storage {
  const files = new Map<string, Blob>();
  return {
    load: async () => null,
    async tellOrigin() {},
    requireRoom() {},
    changed() {},
    async close() {},
    async writeFile(name, pieces) {
      // In one piece a large file would hold everybody while it is copied.
      const parts: Blob[] = [];
      for await (const piece of pieces) parts.push(new Blob([piece]));
      files.set(name, new Blob(parts));
    },
    readFile: async (name) => files.get(name) ?? null,
    async deleteFile(name) {
      files.delete(name);
    },
  };
}

export function folderStorage(folder: string): Storage {
  const worldFile = join(folder, "world.json");
  const uploads = join(folder, "uploads");
  let held: HeldFolder | undefined;
  let waiting: World | null = null;
  let timer: NodeJS.Timeout | undefined;
  let writing = Promise.resolve();
  let nextSaveAt = -Infinity;
  let worldSize = 0;
  /** What may have come in since the last writing. */
  let added = 0;
  /** Infinite while nothing may be appended: there is no file, or it has to be written anew. */
  let fileSize = Infinity;
  let hasFailed = false;

  const write = (): Promise<void> => {
    clearTimeout(timer);
    timer = undefined;
    writing = writing.then(save, save);
    return writing;
  };
  const save = async (): Promise<void> => {
    if (!waiting) return;
    const world = waiting;
    waiting = null;
    nextSaveAt = performance.now() + SAVE_EVERY_MS;
    try {
      if (fileSize * (1 - MOST_OUTDATED) > world.size) {
        await writeAnew(worldFile, world);
        fileSize = world.size;
      } else {
        const changes = world.takeChanges();
        if (changes) fileSize += await append(worldFile, changes);
      }
      worldSize = world.size;
      added = 0;
      hasFailed = false;
    } catch (error) {
      waiting = world;
      fileSize = Infinity;
      if (!hasFailed) {
        console.error("The world can't be written, and takes no changes until it can:", error);
      }
      hasFailed = true;
      throw error;
    }
  };
  const saveSoon = (): void => {
    const wait = Math.max(0, nextSaveAt - performance.now());
    timer ??= setTimeout(() => {
      write().catch(saveSoon);
    }, wait);
  };
  const requireDisk = (bytes = 0): void => {
    // A new file is written beside the old one.
    const needed = worldSize + ROOM_TO_KEEP + bytes;
    if (hasFailed || freeBytes(folder) < needed) throw refuse.conflict(NO_ROOM);
  };
  const whileRoom = async function* (pieces: Pieces): AsyncGenerator<Uint8Array> {
    for await (const piece of pieces) {
      requireDisk(piece.length);
      yield piece;
    }
  };

  return {
    async load() {
      held = await takeFolder(folder, uploads);
      try {
        const bytes = await readFile(worldFile).catch(absent);
        if (!bytes) return null;
        const { lines, mayGrow } = linesOf(bytes);
        const world = readWorld(worldFile, lines);
        await sortUploads(uploads, world);
        if (held.isAfterCrash) world.skipIds();
        worldSize = world.size;
        if (mayGrow) fileSize = bytes.length;
        return world;
      } catch (error) {
        await held.release();
        throw error;
      }
    },
    tellOrigin: async (origin) => held?.tellOrigin(origin),
    requireRoom(size = PLAIN_CHANGE) {
      requireDisk();
      // Who writes a million letters is refused long before the others' few words are.
      const isTooLarge = size * 10 > LARGEST_WORLD - worldSize - added;
      if (size > 0 && isTooLarge) throw refuse.conflict(WORLD_IS_FULL);
    },
    changed(world, size = PLAIN_CHANGE) {
      added += size;
      waiting = world;
      saveSoon();
    },
    async close() {
      try {
        await write();
      } catch (error) {
        await held?.leaveAsCrashed();
        throw error;
      }
      await held?.release();
    },
    async writeFile(name, pieces) {
      const path = join(uploads, name);
      await writeFile(path, whileRoom(pieces)).catch(async (error: unknown) => {
        await unlink(path).catch(absent);
        if (error instanceof Refusal) throw error;
        console.error("A file could not be kept:", error);
        throw refuse.conflict(NO_ROOM);
      });
    },
    readFile: async (name) => {
      const path = join(uploads, name);
      return (await stat(path).catch(absent)) && openAsBlob(path);
    },
    deleteFile: async (name) => {
      await setAside(join(uploads, name)).catch(absent);
    },
  };
}

const WORLD_IS_FULL = "Сервис заполнен: удалите что-нибудь, чтобы добавить новое.";
const NO_ROOM = "Сервис не может ничего сохранить: проверьте, есть ли место на его диске.";

async function takeFolder(folder: string, uploads: string): Promise<HeldFolder> {
  try {
    await mkdir(uploads, { recursive: true });
    return await holdFolder(folder);
  } catch (error) {
    if (error instanceof CannotStart) throw error;
    throw new CannotStart(
      `The data folder ${folder} can't be written to (${(error as Error).message}). ` +
        "Choose another one in DATA_DIR.",
    );
  }
}

/**
 * Sets aside what nobody names any longer, such as replaced pictures and what a crash has left over, and brings back
 * what belongs to the world again.
 */
async function sortUploads(uploads: string, world: World): Promise<void> {
  // Not from the lines of its file: older ones name what has been deleted since.
  world.forgetWritten();
  const text = world.takeChanges();
  const [named, owned] = [new Set(text.match(UPLOAD)), new Set(text.match(OWN_UPLOAD))];
  const sort = async (file: string): Promise<void> => {
    const path = join(uploads, file);
    const [name = "", day] = file.split(UNUSED);
    if (name.match(UPLOAD)?.[0] !== name) return;
    if (!day) {
      if (!named.has(name)) await setAside(path);
    } else if (owned.has(name)) {
      await rename(path, join(uploads, name));
    } else if (Date.parse(day) < Date.now() - UNUSED_KEPT_MS) {
      await unlink(path);
    }
  };
  await Promise.all((await readdir(uploads)).map(sort));
}

async function setAside(path: string): Promise<void> {
  await rename(path, path + UNUSED + new Date().toISOString().slice(0, 10));
}

function absent(error: NodeJS.ErrnoException): null {
  if (error.code === "ENOENT") return null;
  throw error;
}
