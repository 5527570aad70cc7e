import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { CatchAllListener, Gateway } from "../../core/gateway/listenTo";
import type { GuildMessage, Id, Message } from "../../core/records";
import { messageIdOf } from "../feed/messageOrder";
import { clearedRoom } from "./clearedRoom";
import { FRESH_MS, OVERDUE_MS } from "./delivery";

/** What a message says; posts have a title too. */
export interface Words {
  readonly content: string;
  readonly title?: string;
}

/** A message that is written anew in its place: from the first key until others can read it. */
export interface Correction extends Words {
  readonly messageId: Id;
  /** The room of its message: "channel:5". */
  readonly room: string;
  /** The key of the place above whose field its user hears of it: the room's, or "post:9" for a comment. */
  readonly place: string;
  /** What it said when the change began. */
  readonly was: Words;
  /** Being written, on its way, or back. A fresh one is shown soon, most likely. */
  readonly state: "open" | "fresh" | "waiting" | "refused";
}

export interface Corrections {
  readonly corrections: readonly Correction[];
  /** Begins one, or goes on with what was written before. Each room has one open at a time. */
  readonly openCorrection: (begun: Omit<Correction, "state">) => void;
  readonly changeCorrection: (room: string, words: Partial<Words>) => void;
  /** `post` hands it to the gateway, and is left alone while there is no connection. */
  readonly sendCorrection: (correction: Correction, post: () => void) => void;
  readonly dropCorrection: (correction: Pick<Correction, "room" | "messageId">) => void;
}

interface Dependencies {
  gateway: Gateway;
  clock: Clock;
  get: () => readonly Correction[];
  set: (corrections: readonly Correction[]) => void;
}

interface CorrectionsPart {
  state: Omit<Corrections, "corrections">;
  /** The messages of a room as they are now: whatever reads as it should has arrived. */
  compare: (room: string, messages: readonly Message[]) => void;
  /** Follows the gateway; the result forgets everything. */
  follow: () => () => void;
}

/**
 * The service answers no change, but shows the changed message in its room. What has got lost comes back to
 * its user and goes out again only when he sends it: somebody may have changed the message since.
 */
export function keepCorrections({ gateway, clock, get, set }: Dependencies): CorrectionsPart {
  function dropWhere(isGone: (correction: Correction) => boolean): void {
    if (get().some(isGone)) set(get().filter((one) => !isGone(one)));
  }

  function put(correction: Correction): void {
    set([...get().filter((one) => !isSame(one, correction)), correction]);
  }

  function moveOn(sent: Correction, state: Correction["state"]): void {
    const now = get().find((one) => isSame(one, sent));
    if (now?.state === "fresh" || now?.state === "waiting") put({ ...now, state });
  }

  /** A change that a standing connection has not shown after a while was refused. */
  function refuseWhenOverdue(sent: Correction): void {
    clock.after(OVERDUE_MS, () => {
      if (gateway.connected) moveOn(sent, "refused");
    });
  }

  function compare(room: string, messages: readonly Message[]): void {
    if (!get().some((one) => one.room === room)) return;
    const byId = new Map(messages.map((message) => [messageIdOf(message), message]));
    const left = get().flatMap((one) => {
      const message = one.room === room ? byId.get(one.messageId) : undefined;
      if (!message) return one;
      return one.state !== "open" && isSaidBy(one, message) ? [] : onTopOf(message, one);
    });
    if (left.length < get().length || left.some((one, place) => one !== get()[place])) set(left);
  }

  const noteEvent: CatchAllListener = (name, payload) => {
    if (get().length === 0) return;
    const cleared = clearedRoom(name, payload);
    if (cleared) dropWhere((one) => one.room === cleared);
    const [, room, event] = /^(\w+:\d+):(message\.(?:edit|delete|hide))$/.exec(name) ?? [];
    if (!room) return;
    const message = (payload ?? {}) as Message;
    if (event === "message.edit") compare(room, [message]);
    else dropWhere((one) => one.room === room && one.messageId === messageIdOf(message));
  };

  return {
    state: {
      openCorrection(begun) {
        const { room } = begun;
        const known = get().find((one) => isSame(one, begun));
        for (const one of get()) {
          if (one === known || one.room !== room || one.state !== "open") continue;
          // What its user has written there is still his.
          if (isChanged(one)) put({ ...one, state: "refused" });
          else dropWhere((other) => other === one);
        }
        put({ ...(known ?? begun), state: "open" });
      },
      changeCorrection(room, words) {
        const open = openIn(get(), room);
        if (open) put({ ...open, ...words });
      },
      sendCorrection(correction, post) {
        if (!gateway.connected) {
          put({ ...correction, state: "refused" });
          return;
        }
        post();
        put({ ...correction, state: "fresh" });
        clock.after(FRESH_MS, () => moveOn(correction, "waiting"));
        refuseWhenOverdue(correction);
      },
      dropCorrection: (gone) => dropWhere((one) => isSame(one, gone)),
    },
    compare,
    follow() {
      // The history that is read anew tells what has arrived.
      const endListening = listenTo(gateway, {
        connect: () =>
          get()
            .filter(({ state }) => state !== "open")
            .forEach(refuseWhenOverdue),
      });
      gateway.onAny(noteEvent);
      return () => {
        endListening();
        gateway.offAny(noteEvent);
        set([]);
      };
    },
  };
}

type Named = Pick<Correction, "room" | "messageId">;

function isSame(one: Named, other: Named): boolean {
  return one.messageId === other.messageId && one.room === other.room;
}

export function openIn(corrections: readonly Correction[], room: string): Correction | null {
  return corrections.find((one) => one.room === room && one.state === "open") ?? null;
}

/** Nothing changed is nothing to send: it would undo what somebody else has written since. */
export function isChanged({ was, content, title }: Correction): boolean {
  return !isEqual(content, was.content) || !isEqual(title, was.title);
}

/** What its user hasn't touched follows the message. */
function onTopOf(message: Message, one: Correction): Correction {
  const { was } = one;
  const now = wordsOf(message, was.title !== undefined);
  if (now.content === was.content && now.title === was.title) return one;
  return {
    ...one,
    was: now,
    content: isEqual(one.content, was.content) ? now.content : one.content,
    title: isEqual(one.title, was.title) ? now.title : one.title,
  };
}

export function wordsOf(message: Message, hasTitle: boolean): Words {
  const { content, title } = message as GuildMessage;
  return { content: content ?? "", title: hasTitle ? (title ?? "") : undefined };
}

function isSaidBy({ was, content, title }: Correction, message: Message): boolean {
  const now = wordsOf(message, true);
  return (
    (isEqual(content, was.content) || isEqual(content, now.content)) &&
    (isEqual(title, was.title) || isEqual(title, now.title))
  );
}

/** The service takes away the blanks around a text. */
function isEqual(one = "", other = ""): boolean {
  return one.trim() === other.trim();
}
