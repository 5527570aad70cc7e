import { mkdir, open, readdir, readFile, rename, unlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { World, type StoredWorld } from "./world";

const SAVE_DELAY_MS = 500;
/** The names that uploads.ts gives. */
const UPLOAD = /\b[0-9a-f]{32}\.[a-z0-9]{1,8}\b/g;

/** Where the world and the uploaded files live: a folder, or memory when nothing is to be kept. */
export interface Storage {
  /** Null on the first start. */
  load(): Promise<World | null>;
  /** The world has changed: it is written within the next second. */
  changed(world: World): void;
  /** Writes what is still waiting. */
  close(): Promise<void>;
  writeFile(name: string, bytes: Uint8Array): Promise<void>;
  readFile(name: string): Promise<Uint8Array<ArrayBuffer> | null>;
  deleteFile(name: string): Promise<void>;
}

export function memoryStorage(): Storage {
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  return {
    load: async () => null,
    changed() {},
    async close() {},
    async writeFile(name, bytes) {
      files.set(name, new Uint8Array(bytes));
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
  let waiting: World | null = null;
  let timer: NodeJS.Timeout | undefined;
  let writing = Promise.resolve();

  const write = (): Promise<void> => {
    clearTimeout(timer);
    timer = undefined;
    // After a failure too: the next change tries again.
    writing = writing.then(save, save);
    return writing;
  };
  const save = async (): Promise<void> => {
    if (!waiting) return;
    const world = waiting;
    waiting = null;
    try {
      await replaceFile(worldFile, JSON.stringify(world));
    } catch (error) {
      waiting = world;
      throw error;
    }
  };

  return {
    async load() {
      await mkdir(uploads, { recursive: true });
      const text = await readFile(worldFile, "utf8").catch(absent);
      const world = text === null ? null : new World(JSON.parse(text) as StoredWorld);
      await dropUnused(uploads, text ?? "");
      return world;
    },
    changed(world) {
      waiting = world;
      timer ??= setTimeout(() => {
        write().catch((error: unknown) => console.error("The world could not be written:", error));
      }, SAVE_DELAY_MS);
    },
    close: write,
    writeFile: (name, bytes) => writeFile(join(uploads, name), bytes),
    readFile: async (name) => {
      const bytes = await readFile(join(uploads, name)).catch(absent);
      return bytes && new Uint8Array(bytes);
    },
    deleteFile: async (name) => {
      await unlink(join(uploads, name)).catch(absent);
    },
  };
}

/** Files that the world no longer names: replaced pictures, and what a crash or a refusal has left over. */
async function dropUnused(uploads: string, world: string): Promise<void> {
  const used = new Set(world.match(UPLOAD));
  const unused = (await readdir(uploads)).filter((name) => name.match(UPLOAD) && !used.has(name));
  await Promise.all(unused.map((name) => unlink(join(uploads, name))));
}

/** A crash in the middle leaves the old file whole. */
async function replaceFile(path: string, text: string): Promise<void> {
  const temporary = `${path}.new`;
  // It holds what opens accounts, so nobody else on this machine may read it.
  const file = await open(temporary, "w", 0o600);
  try {
    await file.writeFile(text);
    await file.sync();
  } finally {
    await file.close();
  }
  await rename(temporary, path);
}

function absent(error: NodeJS.ErrnoException): null {
  if (error.code === "ENOENT") return null;
  throw error;
}
