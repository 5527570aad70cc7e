import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import { whileSignedIn } from "../../core/session/whileSignedIn";
import type { SessionSource } from "../../core/session/whileSignedIn";
import type { PendingFile } from "../chatKind";
import { keepCorrections } from "./corrections";
import type { Corrections } from "./corrections";
import { deliverLetters } from "./delivery";
import type { Destination, Outgoing } from "./destination";
import type { Letter } from "./letters";

/** What is being written in one place. It waits there while the user is somewhere else. */
export interface Draft {
  readonly text: string;
  readonly pendingFiles: readonly PendingFile[];
  readonly uploading: boolean;
  readonly uploadError: string | null;
  /** What a post has besides; both are allowed unless it says otherwise. */
  readonly post?: {
    readonly title: string;
    readonly allowComments: boolean;
    readonly allowReactions: boolean;
  };
}

export const NO_DRAFT: Draft = { text: "", pendingFiles: [], uploading: false, uploadError: null };

/** Whether a draft takes a letter's files as well: none gives way to another. */
export function hasRoomFor(
  { message: { files } }: Letter,
  { pendingFiles, uploading }: Pick<Draft, "pendingFiles" | "uploading">,
  maxFiles: number,
): boolean {
  return files.length === 0 || files.length + pendingFiles.length + Number(uploading) <= maxFiles;
}

/**
 * What the user has written, until others have it, whatever page is open and however often the
 * connection is lost. All of it belongs to the sign-in, and goes with it.
 */
export interface Outbox extends Corrections {
  /** Sent and not yet seen in its place, in the order of sending. */
  readonly letters: readonly Letter[];
  /** By the key of their place. */
  readonly drafts: ReadonlyMap<string, Draft>;
  /** `afterId` names the newest message known there; with null the outbox finds it out. */
  readonly send: (to: Destination, message: Outgoing, afterId: Id | null) => void;
  /** Forgets a letter that was refused. */
  readonly drop: (letter: Letter) => void;
  readonly draftOf: (placeKey: string) => Draft;
  readonly write: (placeKey: string, changes: Partial<Draft>) => void;
  /** Follows the connection until the result is called. */
  readonly start: () => () => void;
}

interface Dependencies {
  gateway: Gateway;
  session: SessionSource;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createOutbox({
  gateway,
  session,
  clock = pageClock,
}: Dependencies): StoreApi<Outbox> {
  return createStore<Outbox>((set, get) => {
    const delivery = deliverLetters({
      gateway,
      clock,
      letters: () => get().letters,
      setLetters: (letters) => set({ letters }),
    });
    const corrections = keepCorrections({
      gateway,
      clock,
      get: () => get().corrections,
      set: (changed) => set({ corrections: changed }),
    });
    return {
      ...corrections.state,
      corrections: [],
      letters: [],
      drafts: new Map(),
      send: delivery.send,
      drop: delivery.drop,
      draftOf: (placeKey) => get().drafts.get(placeKey) ?? NO_DRAFT,
      write(placeKey, changes) {
        const draft = { ...get().draftOf(placeKey), ...changes };
        set({ drafts: new Map(get().drafts).set(placeKey, draft) });
      },
      start: () =>
        whileSignedIn(session, (userId) => {
          const ends = [delivery.follow(userId), corrections.follow()];
          return () => {
            for (const end of ends) end();
            set({ drafts: new Map() });
          };
        }),
    };
  });
}
