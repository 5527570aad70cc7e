import { once } from "node:events";
import { readFile, rm, writeFile } from "node:fs/promises";
import { connect } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { CannotStart } from "./cannotStart";

/** Longer than a service that starts at the same moment needs from looking for this file to writing it. */
const CONTESTED_MS = 50;

/** A data folder with one service in it: a second one would write over what the first has kept. */
export interface HeldFolder {
  /** Tells whoever comes upon the folder where this service is to be found. */
  tellOrigin(origin: string): Promise<void>;
  release(): Promise<void>;
}

interface Holder {
  pid: number;
  /** Empty until the service listens. */
  origin: string;
}

export async function holdFolder(folder: string): Promise<HeldFolder> {
  const file = join(folder, "held-by.json");
  const write = (origin: string): Promise<void> =>
    writeFile(file, JSON.stringify({ pid: process.pid, origin } satisfies Holder));

  const before = await readHolder(file);
  if (before && (await isRunning(before))) throw held(folder, before);
  await write("");
  await wait(CONTESTED_MS);
  const after = await readHolder(file);
  if (after && after.pid !== process.pid) throw held(folder, after);
  return { tellOrigin: write, release: () => rm(file, { force: true }) };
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

async function readHolder(file: string): Promise<Holder | null> {
  try {
    return JSON.parse(await readFile(file, "utf8")) as Holder;
  } catch {
    // Missing, or cut short by a crash.
    return null;
  }
}
