import { storedDraft } from "../../core/drafts";
import type { StoredPreference } from "../../core/storedPreference";
import type { Id, Message } from "../../core/records";
import { textLine } from "../textLine";
import type { Correction } from "./corrections";
import { NO_DRAFT } from "./draft";
import type { Draft } from "./draft";
import type { Letter } from "./letters";

interface Written {
  readonly drafts: ReadonlyMap<string, Draft>;
  readonly letters: readonly Letter[];
  readonly corrections: readonly Correction[];
}

/** As it is stored: of a letter's place only the names, since its requests belong to the page. */
interface Kept {
  readonly drafts: readonly (readonly [placeKey: string, draft: Draft])[];
  readonly letters: readonly (Omit<Letter, "to"> & { to: Pick<Letter["to"], "key" | "room"> })[];
  readonly corrections: readonly Correction[];
}

/** What somebody has written in all places, for the next page of this tab. */
export function keptWritings(userId: Id): StoredPreference<Kept> {
  return storedDraft({ userId, name: "chat" }, (stored) => {
    const { drafts, letters, corrections } = (stored ?? {}) as Partial<Kept>;
    return {
      drafts: listOf(
        drafts,
        ([, draft]) => isText(draft.text) && Array.isArray(draft.pendingFiles),
      ),
      letters: listOf(
        letters,
        ({ to, message }) =>
          isText(to.key) && isText(message.content) && Array.isArray(message.files),
      ),
      corrections: listOf(
        corrections,
        ({ content, was }) => isText(content) && isText(was.content),
      ),
    };
  });
}

/** Null when nothing is written. */
export function toKeep({ drafts, letters: all, corrections }: Written): Kept | null {
  // Only words can be stored.
  const letters = all.filter(({ message }) => !message.recording);
  const begun = [...drafts].filter(([, { text, pendingFiles, post }]) =>
    Boolean(text || pendingFiles.length > 0 || post),
  );
  if (begun.length + letters.length + corrections.length === 0) return null;
  return {
    drafts: begun,
    letters: letters.map(({ to: { key, room }, message, ...letter }) => ({
      ...letter,
      to: { key, room },
      message: { ...message, replyTo: message.replyTo && nameOnly(message.replyTo) },
    })),
    corrections,
  };
}

/**
 * All that was on its way is back: nobody knows how much later it is, so nothing goes out by itself. What has
 * arrived shows in the history of its place.
 */
export function fromKept({ drafts, letters, corrections }: Kept): Written {
  return {
    drafts: new Map(
      drafts.map(([key, draft]) => [
        key,
        { ...NO_DRAFT, ...draft, uploading: [], uploadError: null },
      ]),
    ),
    letters: letters.map((letter, place) => ({
      ...letter,
      // The new page counts its own from one.
      number: -1 - place,
      to: { ...letter.to, page: () => Promise.reject(new Error("It is not sent.")), send() {} },
      state: "refused",
    })),
    corrections: corrections.map((correction) => ({
      ...correction,
      state: correction.state === "open" ? "open" : "refused",
    })),
  };
}

/** Enough for "Ответ на". */
function nameOnly(message: Message): Message {
  const { id, createdAt, content, author, user } = message as Message & {
    author: unknown;
    user: unknown;
  };
  return { id, createdAt, content: textLine(content), author, user } as Message;
}

/** Another version of the client may have kept it. */
function listOf<T>(value: readonly T[] | undefined, isWhole: (one: T) => boolean): readonly T[] {
  if (!Array.isArray(value)) return [];
  return value.filter((one) => {
    try {
      return isWhole(one);
    } catch {
      return false;
    }
  });
}

function isText(value: unknown): boolean {
  return typeof value === "string";
}
