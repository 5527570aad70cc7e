/*
 * Draws the admin panel: a settings frame with the navigation, the user counts, one error text and
 * the open tab. `useTabInAddress` turns the `tab` query parameter into a key, and the key picks an
 * element from `TABS`. A choice in the navigation goes the other way: it rewrites the address, and
 * the next render takes the tab from there. The stores come from the panel's context, so they
 * outlive a tab that is unmounted.
 */
import { useEffect, useState } from "react";
import type { ReactElement } from "react";
import { useLocation, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { ticketFailureText } from "../../core/tickets/ticketsStore";
import { SettingsFrame } from "../../ui/settings/SettingsFrame";
import { ChatsTab } from "../chats/ChatsTab";
import { GameRequestsTab } from "../games/GameRequestsTab";
import { GamesTab } from "../games/GamesTab";
import { GuildsTab } from "../guilds/GuildsTab";
import { ReportsTab } from "../reports/ReportsTab";
import { StickersTab } from "../stickers/StickersTab";
import { LogsTab } from "../system/LogsTab";
import { MetricsTab } from "../system/MetricsTab";
import { TicketsTab } from "../tickets/TicketsTab";
import { UsersTab } from "../users/UsersTab";
import { useAdminPanel } from "./adminPanelContext";
import { FIRST_TAB, NAV_ITEMS, withSupportBadge } from "./adminTabs";

/** A map, because the address may name anything. */
const TABS: ReadonlyMap<string, ReactElement> = new Map(
  Object.entries({
    stickers: <StickersTab />,
    users: <UsersTab />,
    guilds: <GuildsTab />,
    chats: <ChatsTab />,
    "games-moderation": <GameRequestsTab />,
    "games-list": <GamesTab />,
    support: <TicketsTab />,
    reports: <ReportsTab />,
    logs: <LogsTab />,
    metrics: <MetricsTab />,
  }),
);

/** The navigation, and the tab that the address names. */
export function AdminFrame() {
  const { errorLine, stats, tickets } = useAdminPanel();
  const { totalUsers, onlineUsers, start } = useStore(stats);
  // `start` returns the function that stops the polling, and the effect hands it on as its
  // cleanup; without that the polling would outlive the frame.
  useEffect(() => start(), [start]);
  const unread = useNotifications(unreadSupport);
  const { activeTab, visit, setTab } = useTabInAddress();
  // Undefined for a key that no tab has, such as `?tab=games`; the frame then stays with nothing
  // inside.
  const tab = TABS.get(activeTab);

  const error = useStore(errorLine, (line) => line.error);
  // Takes precedence over the shared error, but only while the support tab is open.
  const ticketError = useStore(tickets, ticketFailureText);
  return (
    <main className="page-shell admin-page">
      <SettingsFrame
        label="Разделы панели"
        groups={[{ entries: withSupportBadge(NAV_ITEMS, unread) }]}
        active={activeTab}
        onChoose={setTab}
        narrow="screen"
        visit={visit}
        head={
          <h1 className="admin-brand">
            <img src="/logo.png" alt="Velmora" width={32} height={32} />
            APanel
          </h1>
        }
        foot={
          <dl className="admin-stats">
            <dt>Пользователей</dt>
            <dd>{totalUsers}</dd>
            <dt>Онлайн</dt>
            <dd>{onlineUsers}</dd>
          </dl>
        }
        error={(activeTab === "support" && ticketError) || error}
      >
        {tab && <section className="admin-tab">{tab}</section>}
      </SettingsFrame>
    </main>
  );
}

/** The address names the tab; one that names none leaves the open tab as it is. */
function useTabInAddress() {
  // Changes with each navigation, so that following a link to the tab that is already open still
  // counts as a new visit.
  const { key } = useLocation();
  const [query, setQuery] = useSearchParams();
  const named = query.get("tab");
  const [activeTab, setActiveTab] = useState(FIRST_TAB);
  // Remembers the named tab during the render, for a later address without one. The comparison
  // ends the repetition: once both are equal nothing is set.
  if (named && named !== activeTab) setActiveTab(named);
  return {
    activeTab: named || activeTab,
    visit: named ? key : null,
    // "Back" leaves the panel, whichever tabs were open.
    setTab: (tab: string) => setQuery({ tab }, { replace: true }),
  };
}

/**
 * Gives a plain number, so a change of other notices leaves the selected value equal.
 */
function unreadSupport({ notifications }: NotificationsContextValue): number {
  return notifications.filter(
    ({ type, read }) => !read && (type === "support" || type === "support-reply"),
  ).length;
}
