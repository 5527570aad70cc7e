/*
 * Shows the guild's members with a search field, filter tabs and a virtual list, and holds the one
 * menu that the rows open. The query and the filter live in the members store, so they are still
 * there when the tab is mounted again. From them and the open guild useFoundMembers derives the
 * rows in two steps, first building entries and then filtering them. While the online filter is
 * on, usePresenceTurn makes the second step run again as presence changes.
 */
import { useCallback, useContext, useDeferredValue, useEffect, useMemo, useState } from "react";
import { useStore } from "zustand";
import { pageClock } from "../../core/clock";
import { createPacer } from "../../core/pacer";
import { effectiveStatusOf } from "../../core/presence/effectiveStatus";
import { OnlineContext } from "../../core/presence/OnlineProvider";
import { VirtualList } from "../../ui/list/VirtualList";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { Tabs } from "../../ui/Tabs";
import { hierarchyOf } from "../rights";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { MemberCard } from "./MemberCard";
import { findMembers, memberEntriesOf } from "./memberEntries";
import type { MemberEntry } from "./memberEntries";
import { MemberMenus } from "./MemberMenus";
import type { OpenMenu } from "./MemberMenus";
import "./members.css";

/**
 * The chosen key is written to the store as it is, so each key has to be one that findMembers
 * knows.
 */
const FILTERS = [
  { key: "all", label: "Все" },
  { key: "online", label: "Онлайн" },
  { key: "admins", label: "Админы" },
  { key: "no_roles", label: "Без ролей" },
] as const;

/**
 * The pacer's period: half a second for recounting who is online.
 */
const MOVES_PERIOD_MS = 500;

/** The guild's members and their roles. */
export function MembersTab() {
  const { members: list } = useServerSettings();
  // The field shows this query at once, while the rows come from a deferred copy and may lag a
  // little behind the typing.
  const { query, filter } = useStore(list);
  const canManageRoles = useRights((rights) => rights.canManageRoles);
  const found = useFoundMembers();
  const reading = useOpenGuild((guild) => guild.membersState);
  const refreshMembers = useOpenGuild((guild) => guild.refreshMembers);
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  // Keeps one function for the life of the tab, so a new letter in the search does not hand the
  // list a new renderer. The empty dependencies are right because setMenu never changes.
  const renderItem = useCallback(
    (entry: MemberEntry) => <MemberCard entry={entry} onMenu={setMenu} />,
    [],
  );
  return (
    <section className="panel settings-card server-members" aria-label="Пользователи">
      <SettingsHeading
        level={3}
        title="Пользователи"
        aside={!canManageRoles && "У вас нет прав для управления ролями пользователей."}
      />
      <div className="server-members-search">
        <SearchField
          label="Поиск по никнейму..."
          value={query}
          onSearch={(text) => list.setState({ query: text })}
        />
        <Tabs
          label="Кого показать"
          tabs={FILTERS}
          active={filter}
          onChoose={(chosen) => list.setState({ filter: chosen })}
        />
      </div>
      <ListState
        loading={reading === "loading"}
        error={reading === "failed" ? "Не удалось загрузить участников." : null}
        onRetry={() => void refreshMembers()}
        isEmpty={found.length === 0}
        empty="Ничего не найдено."
      >
        <VirtualList
          className="server-members-list"
          style={{ overscrollBehavior: "auto" }}
          items={found}
          renderItem={renderItem}
          listKey={`${filter} ${query.trim()}`}
          estimatedItemSize={64}
        />
      </ListState>
      <MemberMenus menu={menu} onMenu={setMenu} />
    </section>
  );
}

/**
 * Split into two memos: entries depend on the guild and the rights, the result on the search as
 * well. Typing therefore filters again without working out roles and rights for every member.
 */
function useFoundMembers(): readonly MemberEntry[] {
  const { members: list } = useServerSettings();
  const { query, filter } = useStore(list);
  const members = useOpenGuild((page) => page.members);
  const roles = useOpenGuild((page) => page.roles);
  const guild = useOpenGuild((page) => page.guild);
  const rights = useRights((state) => state);
  // The hierarchy is built from the subscribed guild and roles, so a change of either rebuilds the
  // entries.
  const entries = useMemo(
    () => memberEntriesOf(members, hierarchyOf({ guild, roles }), rights),
    [members, guild, roles, rights],
  );
  // Who comes and goes matters to one filter alone.
  const turn = usePresenceTurn(filter === "online");
  // The context holds the store and not its state, so presence changes do not redraw the tab by
  // themselves.
  const presence = useContext(OnlineContext);
  // The three are memoized as one object because useDeferredValue compares by identity; an object
  // made anew on each render would keep asking for another deferred render. Going from turn 3 to 4
  // with the same query gives a new object, and that alone makes the filter below run again.
  const wanted = useDeferredValue(useMemo(() => ({ query, filter, turn }), [query, filter, turn]));
  return useMemo(
    () =>
      findMembers(entries, wanted.query, wanted.filter, ({ user }) => {
        // Read from the store at the time of filtering, so each run sees the presence of that
        // moment.
        const status = effectiveStatusOf(presence.getState(), user.id, user.status);
        return status !== "offline";
      }),
    [entries, wanted, presence],
  );
}

/** Grows while people come and go, but not so often that nobody can read the list. */
function usePresenceTurn(isWanted: boolean): number {
  const presence = useContext(OnlineContext);
  const [turn, setTurn] = useState(0);
  useEffect(() => {
    // With another filter nothing is subscribed and the turn stands still. Coming back to the
    // online filter recounts anyway, since the filter is part of what is wanted.
    if (!isWanted) return undefined;
    // The updater form spares the effect a dependency on the turn, which would subscribe anew
    // after every step.
    const next = createPacer(pageClock, MOVES_PERIOD_MS, () => setTurn((last) => last + 1));
    const unsubscribe = presence.subscribe(() => next.ask());
    // Unsubscribes first, so that no presence change can ask a pacer that has ended.
    return () => {
      unsubscribe();
      next.end();
    };
  }, [isWanted, presence]);
  return turn;
}
