import { once } from "node:events";
import { readFile, rename, rm, stat, writeFile } from "node:fs/promises";
import { connect } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { CannotStart } from "./cannotStart";

/** An empty file belongs to a service that is just writing it, or to one that crashed while it did. */
const BEING_WRITTEN_MS = 300;

/** A data folder with one service in it: a second one would write over what the first has kept. */
export interface HeldFolder {
  /** The service before has ended without a word: what it did last may be missing. */
  readonly isAfterCrash: boolean;
  /** Tells whoever comes upon the folder where this service is to be found. */
  tellOrigin(origin: string): Promise<void>;
  release(): Promise<void>;
  /** Sets it free, too, but what was done last is missing. */
  leaveAsCrashed(): Promise<void>;
}

interface Holder {
  pid: number;
  /** Empty while the service doesn't listen: before and after. */
  origin: string;
  /** The number of the folder: a copy of it has another one. Older versions wrote none. */
  folder?: number;
}

export async function holdFolder(folder: string): Promise<HeldFolder> {
  const file = join(folder, "held-by.json");
  const { ino } = await stat(folder);
  const record = (origin: string): string =>
    JSON.stringify({ pid: process.pid, origin, folder: ino } satisfies Holder);

  let isAfterCrash = false;
  while (!(await create(file, record("")))) {
    const text = await readText(file);
    const holder =
      holderIn(text) ?? holderIn(await wait(BEING_WRITTEN_MS).then(() => readText(file)));
    const isCopy = (holder?.folder ?? ino) !== ino;
    if (holder && !isCopy && (await isRunning(holder))) throw held(folder, holder);
    await remove(file, text);
    isAfterCrash = true;
  }
  return {
    isAfterCrash,
    tellOrigin: (origin) => writeFile(file, record(origin)),
    release: () => rm(file, { force: true }),
    // Takes no room on a full disk.
    leaveAsCrashed: () => writeFile(file, "").catch(console.error),
  };
}

/** Of several that try at the same moment one succeeds. */
async function create(file: string, text: string): Promise<boolean> {
  try {
    await writeFile(file, text, { flag: "wx" });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "EEXIST") return false;
    throw error;
  }
}

/** Takes away what a crash has left, and nothing that somebody else has put in its place meanwhile. */
async function remove(file: string, text: string): Promise<void> {
  const aside = `${file}.${process.pid}`;
  try {
    await rename(file, aside);
  } catch (error) {
    // Somebody else was faster.
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return;
    throw error;
  }
  if ((await readText(aside)) === text) await rm(aside, { force: true });
  else await rename(aside, file);
}

function held(folder: string, { pid, origin }: Holder): CannotStart {
  const where = origin ? ` at ${origin}` : "";
  return new CannotStart(
    `The data folder ${folder} is in use by the service that runs${where} (process ${pid}). ` +
      "Use that one, end it first, or give this one a folder of its own in DATA_DIR.",
  );
}

/** A crash leaves the file behind, and its process number may have passed to some other program. */
async function isRunning({ pid, origin }: Holder): Promise<boolean> {
  try {
    process.kill(pid, 0);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ESRCH") return false;
  }
  if (!origin) return pid !== process.pid;
  const { hostname, port } = new URL(origin);
  const socket = connect(Number(port), hostname.replace(/^\[|\]$/g, ""));
  try {
    await once(socket, "connect");
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}

async function readText(file: string): Promise<string> {
  return readFile(file, "utf8").catch(() => "");
}

function holderIn(text: string): Holder | null {
  try {
    return JSON.parse(text) as Holder;
  } catch {
    return null;
  }
}
