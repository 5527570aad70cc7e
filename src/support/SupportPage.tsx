/*
 * Joins the list of the user's tickets with either the form for a new one or the open talk. The
 * address leads: a click on a ticket only changes the query, an effect passes that to the store's
 * open, and the store's openId then picks what is drawn. Both stores belong to the session, so
 * they are looked up on each render rather than created here, and the effects start them, load the
 * list and listen for a ticket that was created.
 */
import { useContext, useEffect } from "react";
import { useLocation, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { ownTickets } from "../core/api/support";
import { toId } from "../core/recordFields";
import type { Id, SupportTicket } from "../core/records";
import { AuthContext } from "../core/session/AuthProvider";
import { keptTickets } from "../core/tickets/keptTickets";
import { SettingsCard } from "../ui/settings/SettingsCard";
import { SettingsHeading } from "../ui/settings/SettingsHeading";
import { ListState } from "../ui/states/ListState";
import { TicketList } from "../ui/TicketList";
import { newTicketOf } from "./newTicket";
import { NewTicketForm } from "./NewTicketForm";
import { OpenTicket } from "./OpenTicket";
import "./SupportPage.css";

/** The user's talks with support. The address names the open one; without one there is the form. */
export default function SupportPage() {
  // The page has to be rendered inside the session's provider; the assertion checks nothing at run
  // time.
  const session = useContext(AuthContext)!;
  // This must give the same store for the same session: a new one per render would bring new
  // functions and run the effects below again.
  const store = ownTicketsOf(session);
  const newTicket = newTicketOf(session);
  const { start, open, refresh } = store.getState();
  const openId = useStore(store, (tickets) => tickets.openId);
  const { value: tickets, loading, error, load } = useStore(store.getState().list);
  const location = useLocation();
  const [query, setQuery] = useSearchParams();
  const ticketInAddress = query.get("ticket");

  // Whatever start returns becomes the effect's cleanup. Effects run in the order written, so on
  // mounting start comes before load and open.
  useEffect(() => start(), [start]);
  useEffect(() => void load(), [load]);
  useEffect(() => {
    // Only the step from false to true reloads the list; other changes to the form while isDone
    // stays true do not.
    const endListening = newTicket.subscribe(({ isDone }, before) => {
      if (isDone && !before.isDone) void load();
    });
    // busy is left alone here, so a ticket still being sent can't be sent again after coming back.
    return () => {
      endListening();
      // The text outlives the page, and what was said of the last ticket should not.
      newTicket.setState({ isDone: false, error: null });
    };
  }, [newTicket, load]);
  // Also when a notice leads to the ticket that the address names already.
  useEffect(() => open(toId(ticketInAddress)), [open, ticketInAddress, location]);

  // Replacing the entry keeps the switching between tickets out of the browser's history.
  const showTicket = (ticket: Id): void => setQuery({ ticket: String(ticket) }, { replace: true });
  const showForm = (): void => setQuery({}, { replace: true });

  return (
    <main className={`page-shell support-page ${openId === null ? "" : "shows-ticket"}`}>
      <SettingsHeading
        level={1}
        title="Поддержка"
        note="Опишите проблему, мы ответим в этом чате."
        aside={
          <button
            type="button"
            className="btn-ghost btn-small"
            aria-busy={loading}
            onClick={refresh}
          >
            Обновить
          </button>
        }
      />
      <div className="support-side">
        <SettingsCard title="Ваши тикеты" className="support-tickets">
          <ListState
            {...{ loading, error }}
            onRetry={refresh}
            isEmpty={tickets.length === 0}
            empty="Тикетов пока нет."
          >
            <TicketList tickets={tickets} openId={openId} onOpen={showTicket} note={statusOf} />
          </ListState>
        </SettingsCard>
        <SettingsCard
          title="Правила поддержки"
          className="support-rules"
          note="Пишите по одному вопросу в тикете, описывайте проблему подробно и прикладывайте шаги воспроизведения."
        />
      </div>
      <section className="panel support-main">
        {openId === null ? (
          <NewTicketForm store={newTicket} />
        ) : (
          <OpenTicket ticketId={openId} tickets={store} onCreate={showForm} />
        )}
      </section>
    </main>
  );
}

const statusOf = ({ status }: SupportTicket): string => status;

const ownTicketsOf = keptTickets("owner", ownTickets, {
  answer: "Не удалось отправить сообщение.",
  closed: "Не удалось закрыть тикет.",
  open: "Не удалось возобновить тикет.",
});
