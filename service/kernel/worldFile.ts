/**
 * The file of a world has a line of JSON for each writing: first the whole world in pieces, then what has changed since.
 * A piece with others to come begins with a blank, so that a world without its end is told from one without its last
 * changes.
 */
import { constants } from "node:fs";
import { open, rename } from "node:fs/promises";
import { CannotStart } from "./cannotStart";
import { freeBytes } from "./freeBytes";
import { World } from "./world";

/** Letters of the world that are made into text at once. Between two such pieces everybody is served. */
const PIECE = 300_000;
const MORE = " ";
const LINE_END = "\n".charCodeAt(0);

/**
 * Without the one that a sudden end has cut. Nothing may be appended to a file that ends in its middle, nor to a large
 * one of an older version, in which no blanks tell whether its end is there: these are written anew.
 */
export function linesOf(bytes: Buffer): { lines: string[]; mayGrow: boolean } {
  const lines: string[] = [];
  let start = 0;
  for (let end; (end = bytes.indexOf(LINE_END, start)) >= 0; start = end + 1) {
    lines.push(bytes.toString("utf8", start, end));
  }
  // Older versions wrote one line, and no end of it.
  if (lines.length === 0) lines.push(bytes.toString());
  const isMarked = lines[0]!.startsWith(MORE) || lines[0]!.length < PIECE;
  return { lines, mayGrow: isMarked && bytes.length > 0 && start === bytes.length };
}

export function readWorld(file: string, lines: string[]): World {
  const world = new World();
  try {
    for (const line of lines) world.restore(line);
    if (lines.at(-1)!.startsWith(MORE)) throw new Error("Its end is missing");
    return world;
  } catch (error) {
    throw new CannotStart(
      `The world in ${file} can't be read (${(error as Error).message}) and was left as it is. ` +
        "Put a good copy in its place, or begin a new world in another folder, named in DATA_DIR.",
    );
  }
}

/** Gives the bytes written. */
export async function append(path: string, changes: string): Promise<number> {
  const line = Buffer.from(`${changes}\n`);
  // Changes alone are no world: a file that has gone must not begin with them.
  const file = await open(path, constants.O_WRONLY | constants.O_APPEND);
  try {
    await file.writeFile(line);
    await file.sync();
  } finally {
    await file.close();
  }
  return line.length;
}

/** A crash in the middle leaves the old file whole. */
export async function writeAnew(path: string, world: World): Promise<void> {
  const temporary = `${path}.new`;
  // It holds what opens accounts, so nobody else on this machine may read it.
  const file = await open(temporary, "w", 0o600);
  try {
    if (freeBytes(temporary) < world.size) throw new Error("The disk is full");
    world.forgetWritten();
    for (let start = MORE; start;) {
      const piece = world.takeChanges(PIECE);
      // Among many people something has always changed meanwhile: that is appended later, as any change.
      start = world.hasChanges ? MORE : "";
      await file.writeFile(`${start}${piece}\n`);
    }
    await file.sync();
  } finally {
    await file.close();
  }
  await rename(temporary, path);
}
