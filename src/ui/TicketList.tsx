/*
 * Lists support tickets in a virtual list, marks the open one and reports a pressed one by its id.
 * Which ticket is open is the parent's state. The row and the exported title take the subject from
 * the same helper, so a ticket without one reads the same in both.
 */
import { CircleCheck, CircleDot } from "lucide-react";
import { useCallback } from "react";
import type { Id, SupportTicket } from "../core/records";
import { VirtualList } from "./list/VirtualList";

interface Props {
  tickets: readonly SupportTicket[];
  openId: Id | null;
  onOpen: (ticketId: Id) => void;
  /** The second line of a ticket; stays the same function. */
  note: (ticket: SupportTicket) => string;
}

/** Tickets to choose from, of which there may be thousands. */
export function TicketList({ tickets, openId, onOpen, note }: Props) {
  // Keeps its identity until `openId`, `onOpen` or `note` changes. A parent that passes a new
  // function on each render also makes a new renderer each time.
  const renderTicket = useCallback(
    (ticket: SupportTicket) => {
      // Any status other than "open" gets the check mark.
      const Icon = ticket.status === "open" ? CircleDot : CircleCheck;
      return (
        <button
          type="button"
          className="row"
          aria-current={ticket.id === openId ? "page" : undefined}
          onClick={() => onOpen(ticket.id)}
        >
          <Icon aria-hidden size={18} strokeWidth={1.75} />
          <span className="row-text">
            <span className="row-title">{`#${ticket.id} ${subjectOf(ticket)}`}</span>
            <span className="caption truncate">{note(ticket)}</span>
          </span>
        </button>
      );
    },
    [openId, onOpen, note],
  );
  return (
    <VirtualList
      style={{ overscrollBehavior: "auto" }}
      items={tickets}
      renderItem={renderTicket}
      estimatedItemSize={54}
    />
  );
}

/**
 * A ticket with id 12 and an empty subject gives "Тикет #12 - Без темы".
 */
export function ticketTitle(ticket: Pick<SupportTicket, "id" | "subject">): string {
  return `Тикет #${ticket.id} - ${subjectOf(ticket)}`;
}

/**
 * `||` rather than `??`, so that an empty subject is replaced too.
 */
function subjectOf({ subject }: Pick<SupportTicket, "subject">): string {
  return subject || "Без темы";
}
