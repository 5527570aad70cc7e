/*
 * Shows one ticket with its talk, its failure text and the button that closes or reopens it. The
 * state comes from the tickets store and the list store inside it, while the id is chosen by the
 * owner. TicketTalk gets the same store, so talk and head follow the same state. The arrow and the
 * create button both just call onCreate.
 */
import { ArrowLeft } from "lucide-react";
import type { StoreApi } from "zustand";
import { useStore } from "zustand";
import type { Id } from "../core/records";
import { isOwnersMessage, ownersAuthorName } from "../core/tickets/ticketAuthor";
import { ticketFailureText } from "../core/tickets/ticketsStore";
import type { TicketsState } from "../core/tickets/ticketsStore";
import { IconButton } from "../ui/IconButton";
import { pressOnce } from "../ui/pressOnce";
import { SettingsHeading } from "../ui/settings/SettingsHeading";
import { ErrorText } from "../ui/states/ErrorText";
import { ticketTitle } from "../ui/TicketList";
import { TicketTalk } from "../ui/TicketTalk";

interface Props {
  ticketId: Id;
  tickets: StoreApi<TicketsState>;
  onCreate: () => void;
}

/** One of the user's tickets: what was said, and whether the matter is settled. */
export function OpenTicket({ ticketId, tickets, onCreate }: Props) {
  const { ticket, running, list, setStatus } = useStore(tickets);
  const listed = useStore(list, ({ value }) => value);
  const error = useStore(tickets, ticketFailureText);
  // The title can stand before the ticket is there: its row in the list serves meanwhile, and with
  // neither the bare id and an empty subject.
  const known = ticket ?? listed.find(({ id }) => id === ticketId);
  const isOpen = ticket?.status === "open";
  // Only this ticket's own id in the running set blocks the button; other ids in it do not.
  const busy = ticket !== null && running.has(ticket.id);
  return (
    <div className="support-thread">
      <div className="support-thread-head">
        <IconButton
          icon={ArrowLeft}
          label="Ваши тикеты"
          size={20}
          className="support-back"
          onClick={onCreate}
        />
        <SettingsHeading level={3} title={ticketTitle(known ?? { id: ticketId, subject: "" })} />
        <button type="button" className="btn-ghost btn-small support-create" onClick={onCreate}>
          Создать тикет
        </button>
        {ticket && (
          <button
            type="button"
            className="btn-ghost btn-small"
            {...pressOnce(() => void setStatus(isOpen ? "closed" : "open"), busy)}
          >
            {isOpen ? "Проблема решена" : "Возобновить чат"}
          </button>
        )}
      </div>
      <TicketTalk
        tickets={tickets}
        authorName={ownersAuthorName}
        isOwn={isOwnersMessage}
        placeholder="Ваш ответ..."
      />
      <ErrorText>{error}</ErrorText>
    </div>
  );
}
