/*
 * Keeps a card for each face and lets it pass from entering to stable, and from leaving to gone,
 * by timers. Each new list of people is merged with the cards on show, and a timer is started only
 * for a card whose phase has just changed. The clock is passed in, so a test can move time itself.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Clock } from "../../core/clock";
import type { Id } from "../../core/records";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";

/** The stylesheet moves the cards for about as long. */
const ENTERING_MS = 320;
const LEAVING_MS = 460;

export interface PersonCard {
  readonly person: ParticipantEntry;
  readonly phase: "entering" | "stable" | "leaving";
}

/** The faces of a call: whoever comes or goes is seen to do so. */
export interface PersonCards {
  readonly cards: readonly PersonCard[];
  readonly show: (people: readonly ParticipantEntry[]) => void;
  readonly end: () => void;
}

export function createPersonCards({ after }: Clock): StoreApi<PersonCards> {
  // What cancels each timer, by phase and person, such as "leaving:2".
  const timers = new Map<string, () => void>();

  return createStore<PersonCards>((set, get) => {
    function later(phase: PersonCard["phase"], id: Id, delayMs: number, next: NextCard): void {
      const key = `${phase}:${id}`;
      // The same phase begun again starts its full time anew.
      timers.get(key)?.();
      // The cards are read when the timer fires, and the phase must still match: a leaving timer
      // does nothing to somebody who has come back and is entering.
      const job = (): void =>
        set({
          cards: get().cards.flatMap((card) =>
            card.person.id === id && card.phase === phase ? next(card) : card,
          ),
        });
      timers.set(key, after(delayMs, job));
    }

    return {
      cards: [],
      show(people) {
        const { cards } = get();
        const next = nextCards(cards, people);
        set({ cards: next });
        for (const { person, phase } of next) {
          // Whoever keeps his phase keeps his running timer; otherwise frequent updates could put
          // off its end again and again.
          if (cards.some((card) => card.person.id === person.id && card.phase === phase)) continue;
          if (phase === "entering") later(phase, person.id, ENTERING_MS, settle);
          // An empty list makes flatMap drop the card.
          if (phase === "leaving") later(phase, person.id, LEAVING_MS, () => []);
        }
      },
      end() {
        for (const cancel of timers.values()) cancel();
      },
    };
  });
}

type NextCard = (card: PersonCard) => PersonCard | PersonCard[];
const settle: NextCard = (card) => ({ ...card, phase: "stable" });

/** Who has just gone stays for a moment where he was. */
function nextCards(
  cards: readonly PersonCard[],
  people: readonly ParticipantEntry[],
): PersonCard[] {
  const held = new Map(cards.map((card) => [card.person.id, card]));
  const next: PersonCard[] = people.map((person) => {
    // Somebody who returns while leaving enters again; one who is entering or stable goes on as he
    // was.
    const phase = held.get(person.id)?.phase;
    return { person, phase: phase === undefined || phase === "leaving" ? "entering" : phase };
  });
  // Going up through the old places puts each card back where it stood: from 1, 2, 3 to 1, 3, the
  // card of 2 returns to index 1.
  for (const [place, { person }] of cards.entries()) {
    if (people.some(({ id }) => id === person.id)) continue;
    next.splice(place, 0, { person: { ...person, isRinging: false }, phase: "leaving" });
  }
  return next;
}
