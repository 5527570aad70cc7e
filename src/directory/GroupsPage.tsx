/*
 * Draws the directory page: the list of tabs, the view of the chosen one, and the window for
 * founding a guild. One directory store lives as long as the page and is handed to the tab views.
 * The tab comes from the address or, when that names none, from local state, and its changes are
 * passed on to the store.
 */
import { useEffect, useState } from "react";
import { useSearchParams } from "react-router";
import { useStore } from "zustand";
import { pageClock } from "../core/clock";
import { socket } from "../core/gateway/socket";
import { CreateGroupModal } from "./CreateGroupModal";
import { createDirectory } from "./directoryStore";
import { InvitationsTab } from "./tabs/InvitationsTab";
import { MyServersTab } from "./tabs/MyServersTab";
import { TopServersTab } from "./tabs/TopServersTab";
import "./directory.css";

const TABS = [
  { id: "my", label: "Мои сервера", hint: "Серверы, где вы состоите", View: MyServersTab },
  { id: "top", label: "Топ серверов", hint: "Популярные сообщества", View: TopServersTab },
  { id: "invites", label: "Приглашения", hint: "Входящие приглашения", View: InvitationsTab },
] as const;

/** The user's guilds, guilds to find, and invitations. */
export default function GroupsPage() {
  const [directory] = useState(() => createDirectory({ gateway: socket, clock: pageClock }));
  const { lists, isFounding, start, openTab } = useStore(directory);
  // The function that `start` returns becomes the cleanup: it stops listening to the gateway and
  // makes a `join` still under way resolve to false.
  useEffect(() => start(), [start]);

  const [askedTab, showTab] = useActiveTab();
  // The address can hold any text: `?tab=abc` matches no entry, so the first tab is shown and its
  // id `my` goes to `openTab`.
  const tab = TABS.find(({ id }) => id === askedTab) ?? TABS[0];
  // The first call only notes the tab, as `start` loads all three lists; a later one reloads the
  // list of the tab it opens.
  useEffect(() => openTab(tab.id), [openTab, tab.id]);
  // Kept in the store because `join` looks at it when its answer comes.
  const setFounding = (isFounding: boolean): void => directory.setState({ isFounding });

  return (
    <main className="page-shell directory">
      <nav className="panel directory-side" aria-label="Сервера">
        <h1 className="section-title">Сервера</h1>
        <p className="caption">Управляйте своими сообществами</p>
        {TABS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            className="row"
            aria-current={id === tab.id ? "page" : undefined}
            onClick={() => showTab(id)}
          >
            {label}
          </button>
        ))}
      </nav>
      <section className="panel directory-main">
        <header className="directory-head">
          <div className="grow">
            <h2 className="page-title">{tab.label}</h2>
            <p className="caption">{tab.hint}</p>
          </div>
          <button type="button" className="btn" onClick={() => setFounding(true)}>
            + Создать сервер
          </button>
        </header>
        <tab.View directory={directory} />
      </section>
      <CreateGroupModal
        isOpen={isFounding}
        onClose={() => setFounding(false)}
        onFounded={() => lists.guilds.getState().reload()}
      />
    </main>
  );
}

/** The address names the tab; an address without one leaves the page as it is. */
function useActiveTab(): [string, (tab: string) => void] {
  const [query, setQuery] = useSearchParams();
  const asked = query.get("tab");
  const [tab, setTab] = useState(asked ?? "my");
  // Setting state while rendering is allowed here because the comparison stops it after one
  // repetition. The tab is thus remembered when the address later loses it.
  if (asked !== null && asked !== tab) setTab(asked);
  return [
    asked ?? tab,
    (next) => {
      setTab(next);
      // Replacing the history entry keeps the Back button from stepping through tabs. The object
      // becomes the whole query, so other parameters are dropped.
      setQuery({ tab: next }, { replace: true });
    },
  ];
}
