import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { ticketTitle } from "../../ui/TicketList";
import { TicketThread } from "../../ui/TicketThread";
import { useAdminPanel } from "../panel/adminPanelContext";
import { Choice } from "../panel/Choice";

const STATUSES = [
  ["open", "Открыт"],
  ["closed", "Закрыт"],
] as const;

/** The open ticket, as those see it who answer. */
export function StaffThread() {
  const { ticket, openId, reading, answers, running, wantedStatus, ...state } = useStore(
    useAdminPanel().tickets,
  );
  if (openId === null) return <p className="list-state">Выберите тикет.</p>;
  const known = ticket ?? state.tickets.find(({ id }) => id === openId);
  const busy = running.has(openId);
  return (
    <>
      <SettingsHeading level={3} title={ticketTitle(known ?? { id: openId, subject: "" })} />
      <ListState
        loading={reading.busy}
        error={reading.error}
        onRetry={state.refresh}
        isEmpty={!ticket}
        empty=""
      >
        {ticket && (
          <TicketThread
            ticketId={ticket.id}
            messages={ticket.messages ?? []}
            authorName={({ user }) => formatDisplayName(user)}
            // Staff answer with one voice.
            isOwn={({ user }) => toId(user?.id) !== toId(ticket.user?.id)}
            reply={answers[ticket.id] ?? ""}
            onReply={state.write}
            onSend={() => void state.send()}
            placeholder="Ответ пользователю..."
            canReply={ticket.status === "open"}
            busy={busy}
          >
            <Choice
              label="Статус тикета"
              options={STATUSES}
              chosen={wantedStatus ?? ticket.status}
              disabled={busy}
              onChoose={(status) => void state.setStatus(status)}
            />
          </TicketThread>
        )}
      </ListState>
    </>
  );
}
