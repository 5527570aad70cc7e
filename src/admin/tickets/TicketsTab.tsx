/*
 * Lays out the list of tickets beside the open conversation and ties both to the address. Picking
 * a ticket only rewrites the address. An effect then reads it back, opens that ticket in the store
 * and loads the list, so a click and a link take the same path. If the address names no ticket and
 * both panes fit, the first one in the list is opened by the same route.
 */
import { useEffect, useEffectEvent, useLayoutEffect } from "react";
import { useLocation, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { Id, SupportTicket } from "../../core/records";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { TicketList } from "../../ui/TicketList";
import { useMediaQuery } from "../../ui/useMediaQuery";
import { useAdminPanel } from "../panel/adminPanelContext";
import { ONE_PANE_LAYOUT, TwoPanes } from "../panel/TwoPanes";
import { StaffThread } from "./StaffThread";

/** Everybody's tickets. The address names the open one. */
export function TicketsTab() {
  const store = useAdminPanel().tickets;
  const openId = useStore(store, (tickets) => tickets.openId);
  // Read without subscribing, so a change to these fields would not draw the tab again. `openId`
  // above is subscribed to because it does change.
  const { list, start, open, refresh } = store.getState();
  const { value: tickets, loading, error, load } = useStore(list);
  const markSupportRead = useNotifications((notices) => notices.markSupportRead);
  const hasOnePane = useMediaQuery(ONE_PANE_LAYOUT);
  const location = useLocation();
  const [query, setQuery] = useSearchParams();

  // Replacing the history entry means that Back leaves the tab instead of stepping through the
  // tickets looked at.
  const showTicket = (ticketId: Id | null): void =>
    setQuery(
      ticketId === null ? { tab: "support" } : { tab: "support", ticket: String(ticketId) },
      { replace: true },
    );

  // As an effect event it sees the latest query and `load` without making the effect run again
  // when they change.
  const followAddress = useEffectEvent(() => {
    open(toId(query.get("ticket")));
    markSupportRead();
    void load();
  });
  const openFirst = useEffectEvent(() => {
    // Asks the store and not the rendered `loading`: the layout effect of the same commit has
    // already called `load`, so the rendered value may be out of date.
    const newest = list.getState();
    // Alone on the screen it would hide all others.
    const isWanted = !newest.loading && !query.has("ticket") && !hasOnePane;
    if (isWanted && newest.value[0]) showTicket(newest.value[0].id);
  });

  useEffect(() => start(), [start]);
  // Ahead of drawing, so that nothing shows of the ticket that was open before. It also runs when a notice
  // leads to the ticket that the address names already.
  useLayoutEffect(() => followAddress(), [location]);
  // `loading` is a dependency so that this gets another try once the list has arrived. An empty
  // list opens nothing.
  useEffect(() => openFirst(), [location, loading]);

  return (
    <>
      <SettingsHeading title="Поддержка" />
      <TwoPanes
        isOpen={openId !== null}
        onBack={() => showTicket(null)}
        list={
          <>
            <SettingsHeading level={3} title="Тикеты" />
            <ListState
              {...{ loading, error }}
              onRetry={refresh}
              isEmpty={tickets.length === 0}
              empty="Тикетов нет."
            >
              <TicketList tickets={tickets} openId={openId} onOpen={showTicket} note={ownerNote} />
            </ListState>
          </>
        }
      >
        <StaffThread />
      </TwoPanes>
    </>
  );
}

const ownerNote = ({ user, status }: SupportTicket): string =>
  `${formatDisplayName(user)} · ${status}`;
