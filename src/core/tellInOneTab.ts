import { uniqueId } from "./uniqueId";

/** So much later than others a tab may hear the same news. */
const LATE_MS = 5000;

/** The marks of what this tab has told, or was asked to tell when another one had. */
let known: string[] = [];

/**
 * Tells a piece of news in the first tab of a browser that can, which is what `tell` resolves to. All tabs ask for
 * it, some later than others: each mark that another one has left answers one question of this one.
 */
export async function tellInOneTab(name: string, tell: () => Promise<boolean>): Promise<void> {
  // Missing on pages that the browser holds for insecure.
  const locks = navigator.locks as LockManager | undefined;
  if (!locks) {
    await tell();
    return;
  }
  await locks.request(name, async () => {
    const { held = [] } = await locks.query();
    const marks = held.map((lock) => lock.name ?? "").filter((mark) => mark.startsWith(`${name}:`));
    known = known.filter((mark) => marks.includes(mark));
    const elsewhere = marks.find((mark) => !known.includes(mark));
    if (elsewhere) known.push(elsewhere);
    else if (await tell()) known.push(await leaveMark(locks, `${name}:${uniqueId()}`));
  });
}

/** A lock of its own: what one tab holds, the others see at once. */
function leaveMark(locks: LockManager, mark: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const hold = (): Promise<void> => {
      resolve(mark);
      return new Promise((release) => void setTimeout(release, LATE_MS));
    };
    locks.request(mark, hold).catch(reject);
  });
}
