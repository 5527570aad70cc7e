import { refusalStatus } from "../../core/api/refusal";
import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { CatchAllListener, Gateway } from "../../core/gateway/listenTo";
import { authorOf, toId } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
import { withOneId } from "../feed/messageOrder";
import type { Destination, Outgoing } from "./destination";
import { leftBy, letterShownBy, nextSteps, settledBy } from "./letters";
import type { Letter } from "./letters";
import { readBackTo } from "./readBackTo";

/** What takes longer is worth a word to the user. */
export const FRESH_MS = 1000;
/** What a standing connection has not shown by then was refused. */
export const OVERDUE_MS = 10_000;
const RETRY_MS = 3000;

interface Dependencies {
  gateway: Gateway;
  /** Whose letters they are. */
  userId: Id;
  clock: Clock;
  letters: () => readonly Letter[];
  setLetters: (letters: readonly Letter[]) => void;
}

interface Delivery {
  send: (to: Destination, message: Outgoing, afterId: Id | null) => void;
  /** Puts a message beside the refused ones: it goes out only by its author's press. */
  keepBack: (to: Destination, message: Outgoing) => void;
  drop: (letter: Letter) => void;
  /** Takes off the list what an earlier page has sent, once it shows in its place. */
  compare: (key: string, messages: readonly Message[]) => void;
  /** Looks after the letters; the result forgets them. */
  follow: () => () => void;
}

/**
 * Sees each letter through. The service acknowledges no message, but shows each one in its room: that
 * takes its letter off the list. What a lost connection has left in doubt is looked for in the history
 * of its place, and only what is missing there goes out again.
 */
export function deliverLetters(dependencies: Dependencies): Delivery {
  const { gateway, userId, clock, letters, setLetters } = dependencies;
  /** Counted, because a letter may have gone down with an earlier one. */
  let connection = 0;
  let lastNumber = 0;
  /** The places that letters wait for, each with what lets go of its room. */
  const places = new Map<string, (() => void) | undefined>();
  /** In which connection a place's history is being read. */
  const readings = new Map<string, number>();
  /** Messages that have taken a letter off the list: none takes a second one. */
  const taken = new Set<string>();

  const lettersTo = ({ key }: Destination): Letter[] =>
    letters().filter(({ to }) => to.key === key);
  const isFree = (room: string, message: Message): boolean =>
    toId(authorOf(message)?.id) === userId && !taken.has(`${room} ${message.id}`);

  /** What is left of the letters to a place. */
  function put(to: Destination, left: readonly Letter[]): void {
    const { key } = to;
    setLetters([...letters().filter((letter) => letter.to.key !== key), ...left]);
    if (left.length === 0) {
      places.get(key)?.();
      places.delete(key);
    } else if (!places.has(key)) {
      places.set(key, to.hold?.());
    }
  }

  function change({ number, to }: Letter, changesOf: (now: Letter) => Partial<Letter>): void {
    const isIt = (letter: Letter): boolean => letter.number === number;
    if (!letters().some(isIt)) return;
    put(
      to,
      lettersTo(to).map((letter) => (isIt(letter) ? { ...letter, ...changesOf(letter) } : letter)),
    );
  }

  function goOn(to: Destination): void {
    if (!gateway.connected) return;
    const { send, needsHistory } = nextSteps(lettersTo(to), connection);
    send.forEach(post);
    if (needsHistory) void lookFor(to);
  }

  function post(letter: Letter): void {
    const sentIn = connection;
    change(letter, () => ({ sentIn, isOverdue: false }));
    letter.to.send(letter.message);
    clock.after(OVERDUE_MS, () => {
      change(letter, (now) => ({ isOverdue: now.sentIn === sentIn }));
      goOn(letter.to);
    });
  }

  /** Learns from the history of a place which letters have arrived. */
  async function lookFor(to: Destination): Promise<void> {
    const during = connection;
    if (readings.get(to.key) === during) return;
    readings.set(to.key, during);
    const inDoubt = lettersTo(to).filter(({ sentIn }) => sentIn !== null);
    const oldestId = Math.min(...inDoubt.map(({ afterId }) => afterId ?? 0));
    const answer = await readBackTo(oldestId, to).catch((error: unknown) => ({ error }));
    // The next connection reads it again.
    if (during !== connection) return;
    readings.delete(to.key);

    if (Array.isArray(answer)) {
      const own = answer.filter((message) => isFree(to.room, message));
      const newestId = answer.at(-1)?.id ?? 0;
      const { left, shownIds } = settledBy(lettersTo(to), { own, newestId, connection });
      for (const id of shownIds) taken.add(`${to.room} ${id}`);
      put(to, left);
      goOn(to);
    } else if ([403, 404].includes(refusalStatus(answer.error) ?? 0)) {
      put(
        to,
        lettersTo(to).map((letter) => ({ ...letter, state: "refused" })),
      );
    } else {
      clock.after(RETRY_MS, () => goOn(to));
    }
  }

  function write(
    to: Destination,
    message: Outgoing,
    afterId: Id | null,
    state: Letter["state"],
  ): Letter {
    const number = (lastNumber += 1);
    const letter: Letter = {
      number,
      to,
      message,
      afterId,
      sentIn: null,
      isOverdue: false,
      losses: 0,
      state,
    };
    put(to, [...lettersTo(to), letter]);
    return letter;
  }

  const noteShown: CatchAllListener = (event, payload) => {
    if (letters().length === 0 || !event.endsWith(":message")) return;
    const message = withOneId((payload ?? {}) as Message);
    const room = event.slice(0, -":message".length);
    if (!message || !isFree(room, message)) return;
    const inRoom = letters().filter(({ to }) => to.room === room && (to.has?.(message) ?? true));
    const shown = letterShownBy(inRoom, message);
    if (!shown) return;
    taken.add(`${room} ${message.id}`);
    replace(shown, leftBy(message, shown));
  };

  function replace({ to, number }: Letter, left: Letter | null): void {
    put(
      to,
      lettersTo(to).flatMap((letter) => (letter.number === number ? (left ?? []) : letter)),
    );
  }

  const drop = (letter: Letter): void => replace(letter, null);

  function loseConnection(): void {
    connection += 1;
    setLetters(
      letters().map((letter) =>
        letter.state === "fresh" ? { ...letter, state: "waiting" } : letter,
      ),
    );
  }

  function goOnEverywhere(): void {
    for (const to of new Map(letters().map((letter) => [letter.to.key, letter.to])).values()) {
      goOn(to);
    }
  }

  return {
    send(to, message, afterId) {
      const letter = write(to, message, afterId, gateway.connected ? "fresh" : "waiting");
      clock.after(FRESH_MS, () =>
        change(letter, (now) => ({ state: now.state === "fresh" ? "waiting" : now.state })),
      );
      goOn(to);
    },
    keepBack: (to, message) => void write(to, message, null, "refused"),
    drop,
    compare(key, messages) {
      const returned = letters().filter(
        ({ to, state, sentIn }) => to.key === key && state === "refused" && sentIn !== null,
      );
      const [first] = returned;
      if (!first) return;
      const own = messages.filter((message) => isFree(first.to.room, message));
      const { left, shownIds } = settledBy(returned, { own, newestId: 0, connection });
      if (shownIds.length === 0) return;
      for (const id of shownIds) taken.add(`${first.to.room} ${id}`);
      for (const letter of returned) {
        replace(letter, left.find(({ number }) => number === letter.number) ?? null);
      }
    },
    follow() {
      const endListening = listenTo(gateway, {
        disconnect: loseConnection,
        // After the other listeners, which join the rooms: the letters must be heard there.
        connect: () => void clock.after(0, goOnEverywhere),
      });
      gateway.onAny(noteShown);
      return () => {
        endListening();
        gateway.offAny(noteShown);
        connection += 1;
        for (const { to } of letters()) put(to, []);
        taken.clear();
      };
    },
  };
}
