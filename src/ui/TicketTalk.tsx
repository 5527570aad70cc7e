/*
 * Draws the open ticket's thread from the tickets store, inside a wrapper that shows loading, a
 * failed reading with a retry, or emptiness. The store supplies the draft answer and the actions
 * that write and send it; the caller supplies names, sides and what stands beside the answer. Both
 * callbacks are bound to the ticket here, since the thread hands back only a message.
 */
import type { ReactNode } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { SupportTicket } from "../core/records";
import type { TicketsState } from "../core/tickets/ticketsStore";
import { ListState } from "./states/ListState";
import { TicketThread } from "./TicketThread";
import type { TicketMessage } from "./TicketThread";

interface Props {
  tickets: StoreApi<TicketsState>;
  authorName: (ticket: SupportTicket, message: TicketMessage) => string;
  /** Stands on the viewer's side. */
  isOwn: (ticket: SupportTicket, message: TicketMessage) => boolean;
  placeholder: string;
  /** Beside the answer. */
  children?: ReactNode;
}

/** The thread of the open ticket; until it has been read, how that stands. */
export function TicketTalk({ tickets, authorName, isOwn, placeholder, children }: Props) {
  // Without a selector, any change of the store draws this anew. `answers` and `running` are
  // looked up by ticket id, so another ticket's draft or sending doesn't show here.
  const { ticket, reading, answers, running, refresh, write, send } = useStore(tickets);
  return (
    <ListState
      loading={reading.busy}
      error={reading.error}
      onRetry={refresh}
      isEmpty={!ticket}
      empty=""
    >
      {ticket && (
        <TicketThread
          ticketId={ticket.id}
          messages={ticket.messages ?? []}
          authorName={(message) => authorName(ticket, message)}
          isOwn={(message) => isOwn(ticket, message)}
          reply={answers[ticket.id] ?? ""}
          onReply={write}
          onSend={() => void send()}
          placeholder={placeholder}
          canReply={ticket.status === "open"}
          busy={running.has(ticket.id)}
        >
          {children}
        </TicketThread>
      )}
    </ListState>
  );
}
