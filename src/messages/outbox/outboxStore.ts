import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id, Message } from "../../core/records";
import { keepCorrections } from "./corrections";
import type { Corrections } from "./corrections";
import { deliverLetters } from "./delivery";
import type { Destination, Outgoing } from "./destination";
import { NO_DRAFT } from "./draft";
import type { Draft } from "./draft";
import { fromKept, keptWritings, toKeep } from "./keptWritings";
import type { Letter } from "./letters";

/**
 * What the user has written, until others have it, whatever page is open and however often the
 * connection is lost. It waits for him alone, also through a reload, and goes when he signs out himself.
 */
export interface Outbox extends Corrections {
  /** Sent and not yet seen in its place, in the order of sending. */
  readonly letters: readonly Letter[];
  /** By the key of their place. */
  readonly drafts: ReadonlyMap<string, Draft>;
  /** `afterId` names the newest message known there; with null the outbox finds it out. */
  readonly send: (to: Destination, message: Outgoing, afterId: Id | null) => void;
  /** Puts a message beside the refused ones: it goes out only by its author's press. */
  readonly keepBack: (to: Destination, message: Outgoing) => void;
  /** Forgets a letter that was refused. */
  readonly drop: (letter: Letter) => void;
  readonly draftOf: (placeKey: string) => Draft;
  readonly write: (placeKey: string, changes: Partial<Draft>) => void;
  /** The messages of a place as they are now: they tell what of the user's has arrived after all. */
  readonly compare: (to: Pick<Destination, "key" | "room">, messages: readonly Message[]) => void;
  /** Follows the connection until the result is called. */
  readonly start: () => () => void;
}

const KEEP_AFTER_MS = 300;

interface Dependencies {
  gateway: Gateway;
  userId: Id;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createOutbox({
  gateway,
  userId,
  clock = pageClock,
}: Dependencies): StoreApi<Outbox> {
  return createStore<Outbox>((set, get, api) => {
    const delivery = deliverLetters({
      gateway,
      userId,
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

    /** Fills the outbox with what waits in the tab, and keeps there what is written from now on. */
    function keep(): () => void {
      const kept = keptWritings(userId);
      set(fromKept(kept.read()));
      let isKept = true;
      function store(): void {
        if (isKept) return;
        isKept = true;
        const written = toKeep(get());
        if (written) kept.write(written);
        else kept.remove();
      }
      const endFollowing = api.subscribe((now, before) => {
        const { drafts, letters, corrections: changed } = before;
        if (now.drafts === drafts && now.letters === letters && now.corrections === changed) return;
        // Some texts are long: not with every key.
        if (isKept) clock.after(KEEP_AFTER_MS, store);
        isKept = false;
      });
      window.addEventListener("pagehide", store);
      return () => {
        endFollowing();
        window.removeEventListener("pagehide", store);
        store();
      };
    }

    return {
      ...corrections.state,
      corrections: [],
      letters: [],
      drafts: new Map(),
      send: delivery.send,
      keepBack: delivery.keepBack,
      drop: delivery.drop,
      draftOf: (placeKey) => get().drafts.get(placeKey) ?? NO_DRAFT,
      write(placeKey, changes) {
        const draft = { ...get().draftOf(placeKey), ...changes };
        set({ drafts: new Map(get().drafts).set(placeKey, draft) });
      },
      compare({ key, room }, messages) {
        corrections.compare(room, messages);
        delivery.compare(key, messages);
      },
      start() {
        const endKeeping = keep();
        const ends = [delivery.follow(), corrections.follow()];
        return () => {
          endKeeping();
          for (const end of ends) end();
          for (const { uploading } of get().drafts.values()) {
            for (const { cancel } of uploading) cancel();
          }
        };
      },
    };
  });
}
