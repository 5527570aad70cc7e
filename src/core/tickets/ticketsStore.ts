import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../api/attempt";
import type { AttemptState } from "../api/attempt";
import { attemptsByKey } from "../api/attemptsByKey";
import { newestReply } from "../api/newestReply";
import { createReading } from "../api/reading";
import type { Reading } from "../api/reading";
import { isRefused, refusalStatus, SERVICE_SILENT } from "../api/refusal";
import type { TicketRequests } from "../api/support";
import { listenTo } from "../gateway/listenTo";
import type { EventSource } from "../gateway/listenTo";
import { toId } from "../recordFields";
import type { Id, SupportTicket } from "../records";
import type { StoredPreference } from "../storedPreference";
import { withoutSent } from "../withoutSent";
import { withAnswer } from "./writtenAnswers";
import type { WrittenAnswers } from "./writtenAnswers";

type Status = SupportTicket["status"];

/**
 * Tickets, one of which is open: for their owner as for staff. Which one is open only the user decides;
 * events and late replies never change it.
 */
export interface TicketsState {
  readonly list: StoreApi<Reading<readonly SupportTicket[]>>;
  readonly openId: Id | null;
  /** The open ticket with its messages; null until it has been read. */
  readonly ticket: SupportTicket | null;
  /** How the reading of the open ticket stands. */
  readonly reading: AttemptState;
  readonly answers: WrittenAnswers;
  /** Tickets that are being answered, closed or opened again: each can be changed once at a time. */
  readonly running: ReadonlySet<Id>;
  /** Of the open ticket: what was chosen shows while the service is asked. */
  readonly wantedStatus: Status | null;
  /** The last answer or change that was refused, until the next one begins. */
  readonly failure: { readonly ticketId: Id; readonly text: string } | null;

  /** The same ticket again reads it again. */
  readonly open: (ticketId: Id | null) => void;
  readonly refresh: () => void;
  /** The answer to the open ticket, as far as it is written. */
  readonly write: (text: string) => void;
  readonly send: () => Promise<void>;
  readonly setStatus: (status: Status) => Promise<void>;
  /** Follows the events about tickets until the result is called; then none is open. */
  readonly start: () => () => void;
}

/** Said when the service refuses without a word. */
export type TicketFailures = { answer: string } & Record<Status, string>;

interface Dependencies {
  requests: TicketRequests;
  gateway: EventSource;
  answers: StoredPreference<WrittenAnswers>;
  failures: TicketFailures;
}

const IDLE: AttemptState = { busy: false, error: null };

export function createTickets(dependencies: Dependencies): StoreApi<TicketsState> {
  const { requests, gateway, answers, failures } = dependencies;
  const beginReading = newestReply();
  const list = createReading<readonly SupportTicket[]>({
    initial: [],
    read: requests.list,
    failure: "Не удалось загрузить тикеты.",
  });

  return createStore<TicketsState>((set, get) => {
    const attemptOnce = attemptsByKey<Id>({
      showRunning: (running) => set({ running }),
      showError: (text, ticketId) => set({ failure: text === null ? null : { ticketId, text } }),
    });

    /** An answer that the service may have taken, though nobody heard it say so. */
    let unheard: { ticketId: Id; text: string; before: number } | null = null;

    function setAnswer(ticketId: Id, text: string): void {
      const written = withAnswer(get().answers, ticketId, text);
      set({ answers: written });
      answers.write(written);
    }

    function dropSent(ticketId: Id, sent: string): void {
      setAnswer(ticketId, withoutSent(get().answers[ticketId] ?? "", sent));
    }

    /** What stands in the ticket is not offered to be sent again. */
    function settleUnheard(ticket: SupportTicket): void {
      if (unheard?.ticketId !== ticket.id) return;
      if (timesSaid(ticket, unheard.text) <= unheard.before) return;
      dropSent(ticket.id, unheard.text);
      unheard = null;
      set({ failure: null });
    }

    /** The list follows at once, also when it can't be read now. */
    function take(ticket: SupportTicket): void {
      settleUnheard(ticket);
      const { subject, status } = ticket;
      if (ticket.id === get().openId) set({ ticket });
      list.setState(({ value }) => ({
        value: value.map((one) => (one.id === ticket.id ? { ...one, subject, status } : one)),
      }));
    }

    async function readOpen(): Promise<void> {
      const isCurrent = beginReading();
      const { openId } = get();
      if (openId === null) return;
      await attempt(() => requests.read(openId).catch(nullWhenGone), {
        show: (reading) => set({ reading }),
        failure: "Не удалось загрузить тикет.",
        isCurrent,
        take: (ticket) => (ticket ? take(ticket) : set({ openId: null, ticket: null })),
      });
    }

    /** Others may have changed the ticket meanwhile: it is read again, after a refusal above all. */
    async function change(
      ticketId: Id,
      request: () => Promise<SupportTicket>,
      words: { failure: string; silence?: string },
      onDone?: () => void,
    ): Promise<void> {
      const isDone = await attemptOnce(ticketId, request, {
        ...words,
        take(ticket) {
          take(ticket);
          onDone?.();
        },
      });
      if (isDone !== undefined) get().refresh();
    }

    function hear(event?: { ticketId?: unknown }): void {
      const ticketId = toId(event?.ticketId);
      if (ticketId === null) return;
      list.getState().reload();
      if (ticketId === get().openId) void readOpen();
    }

    return {
      list,
      openId: null,
      ticket: null,
      reading: IDLE,
      answers: answers.read(),
      running: new Set(),
      wantedStatus: null,
      failure: null,

      open(openId) {
        if (openId !== get().openId) {
          set({ openId, ticket: null, reading: IDLE, wantedStatus: null });
        }
        void readOpen();
      },
      refresh() {
        void list.getState().load();
        void readOpen();
      },
      write(text) {
        const { openId } = get();
        if (openId !== null) setAnswer(openId, text);
      },
      async send() {
        const { openId: ticketId, answers: written, ticket } = get();
        if (ticketId === null) return;
        const text = written[ticketId] ?? "";
        if (!text.trim()) return;
        const before = timesSaid(ticket, text);
        const request = async (): Promise<SupportTicket> => {
          unheard = null;
          try {
            return await requests.answer(ticketId, text);
          } catch (failure) {
            if (!isRefused(failure)) unheard = { ticketId, text, before };
            throw failure;
          }
        };
        await change(ticketId, request, { failure: failures.answer }, () =>
          dropSent(ticketId, text),
        );
      },
      async setStatus(status) {
        const { openId } = get();
        if (openId === null || get().running.has(openId)) return;
        set({ wantedStatus: status });
        await change(openId, () => requests.setStatus(openId, status), {
          failure: failures[status],
          silence: SERVICE_SILENT,
        });
        if (get().openId === openId) set({ wantedStatus: null });
      },
      start() {
        const endListening = listenTo(gateway, {
          "support.ticket.new": hear,
          "support.ticket.reply": hear,
          // Events from before the connection are lost.
          connect: () => get().refresh(),
        });
        return () => {
          endListening();
          get().open(null);
          set({ failure: null });
        };
      },
    };
  });
}

function timesSaid(ticket: SupportTicket | null, text: string): number {
  return ticket?.messages?.filter(({ content }) => content.trim() === text.trim()).length ?? 0;
}

/** A ticket that does not exist, or is not for the user to see. */
function nullWhenGone(error: unknown): null {
  if (refusalStatus(error) === 404 || refusalStatus(error) === 403) return null;
  throw error;
}

/** Names the ticket when another one is open by now. */
export function ticketFailureText({ failure, openId }: TicketsState): string | null {
  if (!failure) return null;
  const { ticketId, text } = failure;
  return ticketId === openId ? text : `Тикет #${ticketId}: ${text}`;
}
