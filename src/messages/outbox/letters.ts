import { toId } from "../../core/recordFields";
import type { DmMessage, GuildMessage, Id, Message } from "../../core/records";
import type { Destination, Outgoing } from "./destination";

/** A message that was sent, and not yet seen where it belongs. */
export interface Letter {
  readonly number: number;
  readonly to: Destination;
  readonly message: Outgoing;
  /** The newest message known there when it was sent; null until the history was read. */
  readonly afterId: Id | null;
  /** The connection into which it was written last; null while it waits for one. */
  readonly sentIn: number | null;
  /** By now that connection should have shown it. */
  readonly isOverdue: boolean;
  /** How many connections have ended with it, and with whatever was written into them later. */
  readonly losses: number;
  /** Most are shown before anybody could read of them: nothing is said of a fresh one. */
  readonly state: "fresh" | "waiting" | "refused";
}

/**
 * A message that the service finds too long ends each connection that carries it. After so many it comes back to
 * its author: else no connection would ever stand again.
 */
const MOST_LOSSES = 3;

interface NextSteps {
  /** These go out now, in this order. */
  send: Letter[];
  /** The history has to tell first which ones have arrived. */
  needsHistory: boolean;
}

/** What to do for the letters to one place, old to new. None overtakes one that is still in doubt. */
export function nextSteps(letters: readonly Letter[], connection: number): NextSteps {
  const send: Letter[] = [];
  let needsHistory = false;
  for (const letter of letters) {
    if (letter.state === "refused") continue;
    if (letter.sentIn === connection) {
      needsHistory ||= letter.isOverdue;
    } else if (letter.sentIn !== null || letter.afterId === null) {
      return { send, needsHistory: true };
    } else {
      send.push(letter);
    }
  }
  return { send, needsHistory };
}

/** The letter that a message may be: the service names none, and shows them in the order of sending. */
export function letterShownBy(letters: readonly Letter[], shown: Message): Letter | undefined {
  const text = (shown.content ?? "").trim();
  const equal = inDoubtFor(letters, shown).filter(({ message }) => message.content === text);
  const whole = equal.filter((letter) => hasAllFilesOf(shown, letter));
  // A file that has waited for too long stays behind, and the rest goes without it.
  const likely = whole.length > 0 ? whole : equal;
  // Whoever writes a refused message again sees the new one arrive.
  return likely.find(({ state }) => state !== "refused") ?? likely[0];
}

/** What a message that has arrived leaves of its letter: files that the service had no longer. */
export function leftBy(shown: Message, letter: Letter): Letter | null {
  const arrived = fileIdsOf(shown);
  const files = letter.message.files.filter(({ key }) => !arrived.includes(fileIdOf(key)));
  return files.length > 0 ? { ...letter, message: { content: "", files }, state: "refused" } : null;
}

/** What was sent before a message came, with the same sticker and all of its files. */
function inDoubtFor(letters: readonly Letter[], shown: Message): Letter[] {
  const arrived = fileIdsOf(shown);
  return letters.filter(({ sentIn, afterId, message }) => {
    const files = message.files.map(({ key }) => fileIdOf(key));
    return (
      sentIn !== null &&
      shown.id > (afterId ?? 0) &&
      (message.stickerId ?? null) === toId(shown.sticker?.id) &&
      arrived.every((file) => files.includes(file))
    );
  });
}

function hasAllFilesOf(shown: Message, { message }: Letter): boolean {
  return fileIdsOf(shown).length === message.files.length;
}

function fileIdsOf(message: Message): string[] {
  const { fileUrl, attachments } = message as Partial<GuildMessage & DmMessage>;
  if (fileUrl) return [fileIdOf(fileUrl)];
  return (attachments ?? []).map(({ id }) => String(id));
}

/** The name under which the service keeps a file: it may write the address around it in other ways. */
function fileIdOf(key: string): string {
  return key.replace(/[?#].*$/s, "").replace(/^.*\//s, "");
}

interface Settled {
  left: Letter[];
  /** The messages that were letters. */
  shownIds: Id[];
}

/**
 * The letters to one place after its history was read. What it lacks was lost with an earlier connection
 * and waits to be sent again; or this one has carried it, and the service has refused it.
 */
export function settledBy(
  letters: readonly Letter[],
  { own, newestId, connection }: { own: readonly Message[]; newestId: Id; connection: number },
): Settled {
  const shownIds: Id[] = [];
  let missing = letters;
  function takeOff(message: Message, shown: Letter | undefined): void {
    if (!shown) return;
    shownIds.push(message.id);
    missing = missing.flatMap((letter) =>
      letter === shown ? (leftBy(message, letter) ?? []) : letter,
    );
  }
  for (const message of own) takeOff(message, letterShownBy(missing, message));
  // What has other words by now has arrived all the same: sent again, the old ones would stand beside them.
  // What was refused is never sent by itself, and may be all that is left of its words.
  for (const message of own) {
    if (!message.editedAt || shownIds.includes(message.id)) continue;
    const inDoubt = inDoubtFor(missing, message).filter((letter) => hasAllFilesOf(message, letter));
    takeOff(
      message,
      inDoubt.find(({ state }) => state !== "refused"),
    );
  }
  const isLost = ({ state, sentIn }: Letter): boolean =>
    state !== "refused" && sentIn !== null && sentIn !== connection;
  const firstLost = missing.find(isLost);
  return {
    shownIds,
    left: missing.map((letter) => {
      if (letter.state === "refused") return letter;
      if (letter.sentIn !== connection) {
        const losses = letter.losses + Number(letter === firstLost);
        if (losses === MOST_LOSSES) return { ...letter, losses, state: "refused" };
        return { ...letter, losses, sentIn: null, afterId: letter.afterId ?? newestId };
      }
      return letter.isOverdue ? { ...letter, state: "refused" } : letter;
    }),
  };
}
