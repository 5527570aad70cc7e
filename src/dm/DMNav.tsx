/*
 * Draws the links to four sections of the direct messages and a button that opens the new group
 * store. The links change the address, and each one judges from the address alone whether it is
 * the current one. The requests and the new group come from the page's context, so this must be
 * rendered inside its provider.
 */
import { Bell, Images, UserPlus, Users, UsersRound } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import { Link, useLocation, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { useDMPage } from "./dmPageContext";
import { homeViewOf } from "./sections/homeViews";
import type { HomeView } from "./sections/homeViews";
import "./DMNav.css";

/** The ways to what has no dialog: friends, requests and stickers, and to a new group. */
export function DMNav() {
  const { requests, newGroup } = useDMPage();
  // Selecting the number and not the array avoids a new render when the requests change but their
  // count doesn't.
  const incomingCount = useStore(requests, ({ incoming }) => incoming.length);
  return (
    <nav className="dm-nav" aria-label="Разделы">
      <SectionLink view="add" label="Добавить друга" Icon={UserPlus} />
      <SectionLink view="requests" label="Заявки в друзья" Icon={Bell} count={incomingCount} />
      <button
        type="button"
        className="btn-icon dm-nav-item"
        title="Создать групповой чат"
        onClick={() => newGroup.getState().open()}
      >
        <UsersRound aria-hidden size={20} strokeWidth={1.75} />
        <span className="dm-nav-label">Создать групповой чат</span>
      </button>
      <SectionLink view="friends" label="Список друзей" Icon={Users} />
      <SectionLink view="stickers" label="Добавить стикеры" Icon={Images} />
    </nav>
  );
}

interface Props {
  view: HomeView;
  label: string;
  Icon: LucideIcon;
  /**
   * Without a count, or with 0, no badge is shown.
   */
  count?: number;
}

function SectionLink({ view, label, Icon, count = 0 }: Props) {
  const { pathname } = useLocation();
  const [query] = useSearchParams();
  // The path must be exactly /dm, so inside a dialog no link is current. Nor is one at /dm without
  // a view, though the home page shows the add view there.
  const isOpen = pathname === "/dm" && homeViewOf(query) === view;
  return (
    <Link
      to={`/dm?view=${view}`}
      className="btn-icon dm-nav-item"
      title={label}
      aria-current={isOpen ? "page" : undefined}
    >
      <Icon aria-hidden size={20} strokeWidth={1.75} />
      <span className="dm-nav-label">{label}</span>
      {count > 0 && <span className="badge dm-nav-count">{count}</span>}
    </Link>
  );
}
