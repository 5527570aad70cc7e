import { toId } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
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
  /** Most are shown before anybody could read of them: nothing is said of a fresh one. */
  readonly state: "fresh" | "waiting" | "refused";
}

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
export function letterShownBy(
  letters: readonly Letter[],
  { id, content, sticker }: Message,
): Letter | undefined {
  return letters.find(
    ({ sentIn, afterId, message }) =>
      sentIn !== null &&
      id > (afterId ?? 0) &&
      message.content === (content ?? "").trim() &&
      (message.stickerId ?? null) === toId(sticker?.id),
  );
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
  for (const message of own) {
    const shown = letterShownBy(missing, message);
    if (!shown) continue;
    shownIds.push(message.id);
    missing = missing.filter((letter) => letter !== shown);
  }
  return {
    shownIds,
    left: missing.map((letter) => {
      if (letter.state === "refused") return letter;
      if (letter.sentIn !== connection) {
        return { ...letter, sentIn: null, afterId: letter.afterId ?? newestId };
      }
      return letter.isOverdue ? { ...letter, state: "refused" } : letter;
    }),
  };
}
