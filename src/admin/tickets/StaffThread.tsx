/*
 * Shows staff the ticket that is open in the tickets store, with its conversation and a choice of
 * status. The store is handed on whole to `TicketTalk`, while this component adds the staff's
 * point of view: whose messages count as own, and how authors are named.
 */
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { isOwnersMessage } from "../../core/tickets/ticketAuthor";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ticketTitle } from "../../ui/TicketList";
import { TicketTalk } from "../../ui/TicketTalk";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";

const STATUSES = [
  { key: "open", label: "Открыт" },
  { key: "closed", label: "Закрыт" },
] as const;

/** The open ticket, as those see it who answer. */
export function StaffThread() {
  const store = useAdminPanel().tickets;
  const { ticket, openId, running, wantedStatus, list, setStatus } = useStore(store);
  const tickets = useStore(list, ({ value }) => value);
  // Has to stay below the hooks, which must run in the same order on each render.
  if (openId === null) return <p className="list-state">Выберите тикет.</p>;
  // Until the ticket itself is there, its entry in the list supplies the title. Failing both, the
  // title is made from the id and an empty subject.
  const known = ticket ?? tickets.find(({ id }) => id === openId);
  // The status choice waits for the ticket itself, as a list entry is not enough here. A status
  // asked for is shown ahead of the stored one.
  return (
    <>
      <SettingsHeading level={3} title={ticketTitle(known ?? { id: openId, subject: "" })} />
      <TicketTalk
        tickets={store}
        authorName={(_ticket, { user }) => formatDisplayName(user)}
        // Staff answer with one voice.
        isOwn={(shown, message) => !isOwnersMessage(shown, message)}
        placeholder="Ответ пользователю..."
      >
        {ticket && (
          <BareChoice
            label="Статус тикета"
            options={STATUSES}
            chosen={wantedStatus ?? ticket.status}
            busy={running.has(openId)}
            onChoose={(status) => void setStatus(status)}
          />
        )}
      </TicketTalk>
    </>
  );
}
