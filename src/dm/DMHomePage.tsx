/*
 * Shows the direct messages at the address without a dialog: a header with tabs, and the view that
 * the query names. Where it names none, the add view is shown and FirstDialog may lead on to the
 * first dialog in the list, until something here takes the focus. The panel is keyed by the view,
 * so each view is mounted anew; what must outlast a change of tab is kept in this component and
 * handed down.
 */
import { useState } from "react";
import { Navigate, useLocation, useSearchParams } from "react-router";
import { getReferrals } from "../core/api/account";
import { createReading } from "../core/api/reading";
import type { Referrals } from "../core/records";
import { useAuth } from "../core/session/AuthProvider";
import { Tabs } from "../ui/Tabs";
import { useDialogList } from "./dmPageContext";
import { AddFriendView } from "./sections/AddFriendView";
import { FriendsView } from "./sections/FriendsView";
import { HOME_VIEWS, homeViewOf } from "./sections/homeViews";
import type { HomeView } from "./sections/homeViews";
import { ReferralsView } from "./sections/ReferralsView";
import { RequestsView } from "./sections/RequestsView";
import { createStickerCollection } from "./stickers/stickerCollection";
import { StickersView } from "./stickers/StickersView";
import "./sections/sections.css";

/**
 * The tabs stand in the key order of HOME_VIEWS. Object.keys gives plain strings, hence the cast.
 */
const TABS = (Object.keys(HOME_VIEWS) as HomeView[]).map((key) => ({
  key,
  label: HOME_VIEWS[key].tab,
}));
const PANEL_ID = "dm-home-view";

/** What stands beside the list while no dialog is open. */
export function DMHomePage() {
  const [query, setQuery] = useSearchParams();
  // Kept apart from view: the add view is shown both when the address names it and when it names
  // nothing, but only in the second case may the page give way to a dialog.
  const chosen = homeViewOf(query);
  const view = chosen ?? "add";
  // The location's key changes with each navigation, so a focus noted in begunVisit counts for its
  // own visit only and needs no reset.
  const { key: visit } = useLocation();
  /** Whoever has pressed or written something here isn't led away, until he comes anew. */
  const [begunVisit, setBegunVisit] = useState<string | null>(null);
  // A half-typed name is still there after a look at another tab, which unmounts the view that
  // shows it.
  const [friendName, setFriendName] = useState("");
  // The initializer runs once, so the referrals view gets the same store each time it is opened.
  const [referrals] = useState(() =>
    createReading<Referrals | null>({
      initial: null,
      read: getReferrals,
      failure: "Не удалось загрузить рефералы.",
    }),
  );
  const userId = useAuth((auth) => auth.user?.id ?? null);
  const [collection] = useState(() => createStickerCollection(userId));
  const { title, subtitle } = HOME_VIEWS[view];
  return (
    <section
      className={`panel dm-center dm-home ${chosen ? "" : "may-give-way"}`}
      onFocus={() => setBegunVisit(visit)}
    >
      {!chosen && begunVisit !== visit && <FirstDialog />}
      <header className="dm-home-header">
        <div>
          <h1 className="section-title">{title}</h1>
          <p className="caption">{subtitle}</p>
        </div>
        <Tabs
          label="Личные сообщения"
          tabs={TABS}
          active={view}
          onChoose={(key) => setQuery({ view: key })}
          panelId={PANEL_ID}
        />
      </header>
      <div key={view} id={PANEL_ID} role="tabpanel" aria-label={title} className="dm-home-view">
        {view === "add" && <AddFriendView name={friendName} onType={setFriendName} />}
        {view === "requests" && <RequestsView />}
        {view === "friends" && <FriendsView />}
        {view === "referrals" && <ReferralsView reading={referrals} />}
        {view === "stickers" && <StickersView collection={collection} />}
      </div>
    </section>
  );
}

/** The address without a view leads to the latest dialog, if there is one. */
function FirstDialog() {
  // Null while the list is loading and also when it is empty; the user then stays on the add view.
  const firstId = useDialogList((list) => (list.isLoaded && list.dialogs[0]?.id) || null);
  // Replacing the entry keeps a step back from landing on the address without a view, which would
  // lead straight to the dialog again.
  return firstId !== null && <Navigate to={`/dm/${firstId}`} replace />;
}
