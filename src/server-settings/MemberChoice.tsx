/*
 * Lets a form choose one guild member from a searchable popup list. MemberChoice shows the present
 * choice and opens the popup; MemberList, mounted only while that is open, filters the members and
 * draws the visible rows. The members and their loading state come from the open guild's store.
 * The focus stays in the search field, where useWalk turns the arrows and Enter into a pointed row
 * and a pick. A pick by key or by click goes through the same onPick, which reports the id and
 * closes the popup.
 */
import { Check, ChevronDown } from "lucide-react";
import { useCallback, useDeferredValue, useId, useMemo, useRef, useState } from "react";
import type { KeyboardEvent } from "react";
import { toId, userImageOf } from "../core/recordFields";
import type { Id, UserSummary } from "../core/records";
import { Avatar } from "../ui/Avatar";
import { composesWord } from "../ui/composesWord";
import { VirtualList } from "../ui/list/VirtualList";
import type { ListActions } from "../ui/list/listActions";
import { SearchField } from "../ui/SearchField";
import { ListState } from "../ui/states/ListState";
import { useMediaQuery } from "../ui/useMediaQuery";
import { showWhole, takeFocus, usePopup } from "../ui/usePopup";
import { findPeople, nameOf, peopleOf } from "./guildPeople";
import { useOpenGuild } from "./serverSettings";
import "./MemberChoice.css";

/**
 * Serves as the estimated row size and sets the height of the list: 3 people found give 132
 * pixels, 100 give 6 rows, which is 264. Rows styled to another height would no longer fit it.
 */
const ROW_HEIGHT = 44;
const MOST_ROWS = 6;

interface Props {
  label: string;
  /** The label is read out only. */
  hidesLabel?: boolean;
  /** Said when the guild has nobody to choose. */
  empty: string;
  chosenId: Id | null;
  /** Who can't be chosen. */
  without?: Id | null;
  onChoose: (userId: Id) => void;
}

/** One of the guild's members. There may be thousands: they are drawn when the list is opened. */
export function MemberChoice({ label, hidesLabel, empty, chosenId, without, onChoose }: Props) {
  const { isOpen, close, areaRef, opener } = usePopup();
  const id = useId();
  // Undefined when the chosen person is not among the loaded members; the field then shows the
  // same invitation as with no choice.
  const chosen = useOpenGuild(({ members }) =>
    chosenId === null ? null : members.find(({ user }) => toId(user?.id) === chosenId)?.user,
  );
  // True only once the members are known, so the button stays usable during loading and after a
  // failure, when the popup offers a retry. An empty guild counts as well, because every holds for
  // an empty list.
  const isNobody = useOpenGuild(
    ({ members, membersState }) =>
      membersState === "known" && members.every(({ user }) => toId(user?.id) === without),
  );
  const text = chosen ? nameOf(chosen) : "Выберите участника";
  return (
    <div className="field server-choice">
      <span id={`${id}-label`} className={hidesLabel ? "sr-only" : undefined}>
        {label}
      </span>
      <div ref={areaRef}>
        <button
          {...opener}
          className={`server-choice-field ${chosen ? "" : "is-empty"}`}
          aria-haspopup="listbox"
          aria-labelledby={`${id}-label ${id}-value`}
          disabled={isNobody}
        >
          <span id={`${id}-value`} className="truncate">
            {isNobody ? empty : text}
          </span>
          <ChevronDown aria-hidden size={18} strokeWidth={1.75} />
        </button>
        {isOpen && (
          <MemberList
            chosenId={chosenId}
            without={without}
            onPick={(userId) => {
              onChoose(userId);
              close();
            }}
          />
        )}
      </div>
    </div>
  );
}

interface ListProps extends Pick<Props, "chosenId" | "without"> {
  onPick: (userId: Id) => void;
}

// The browser's own lists can't hold thousands of people with their faces.
/* oxlint-disable jsx-a11y/prefer-tag-over-role */
function MemberList({ chosenId, without, onPick }: ListProps) {
  const members = useOpenGuild((guild) => guild.members);
  const reading = useOpenGuild((guild) => guild.membersState);
  const refreshMembers = useOpenGuild((guild) => guild.refreshMembers);
  // Kept apart from the search, so typing does not build the list of people anew.
  const people = useMemo(() => peopleOf(members, without), [members, without]);
  // Lives in the popup, so each opening starts with an empty search.
  const [query, setQuery] = useState("");
  // Lags behind the query while React is busy: the field answers at once and the long list
  // follows.
  const wanted = useDeferredValue(query);
  const found = useMemo(() => findPeople(people, wanted), [people, wanted]);
  // Whoever types and presses Enter at once means what he has typed, and not what is drawn yet.
  const { pointed, pointAt, walk, listRef } = useWalk(() => findPeople(people, query), onPick);
  // On a phone the keyboard would cover the list before anything was typed.
  const hasKeyboard = useMediaQuery("(hover: hover)");
  // Prefix for the ids of the rows. The search field names the pointed row by it in
  // aria-activedescendant, so both must be built alike.
  const listId = useId();

  // Changes with the pointed or the chosen person, so that the rows are drawn again with the right
  // marks.
  const renderItem = useCallback(
    (user: UserSummary) => (
      <button
        type="button"
        id={`${listId}-${user.id}`}
        role="option"
        className={`row ${user.id === pointed ? "is-active" : ""}`}
        aria-selected={user.id === chosenId}
        tabIndex={-1}
        onClick={() => onPick(user.id)}
      >
        <Avatar image={userImageOf(user)} name={user.username} fallback="U" />
        <span className="row-text">
          <span className="truncate">{user.username}</span>
        </span>
        {user.id === chosenId && <Check aria-hidden strokeWidth={1.75} />}
      </button>
    ),
    [listId, pointed, chosenId, onPick],
  );

  return (
    <div className="server-choice-list" ref={showWhole}>
      <SearchField
        ref={hasKeyboard ? takeFocus : undefined}
        label="Поиск по никнейму..."
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={pointed === null ? undefined : `${listId}-${pointed}`}
        value={query}
        onSearch={(text) => {
          setQuery(text);
          // The pointed row may not be among the new results. Without one, the next arrow starts
          // from the first row again.
          pointAt(null);
        }}
        onKeyDown={walk}
      />
      <ListState
        loading={reading === "loading"}
        error={reading === "failed" ? "Не удалось загрузить участников." : null}
        onRetry={() => void refreshMembers()}
        isEmpty={found.length === 0}
        empty="Ничего не найдено."
      >
        <div id={listId} role="listbox" aria-label="Участники">
          <VirtualList
            items={found}
            renderItem={renderItem}
            actionsRef={listRef}
            listKey={wanted}
            estimatedItemSize={ROW_HEIGHT}
            style={{ height: Math.min(found.length, MOST_ROWS) * ROW_HEIGHT }}
          />
        </div>
      </ListState>
    </div>
  );
}

/* oxlint-enable jsx-a11y/prefer-tag-over-role */

/** The arrows lead through the list while the keyboard stays in the search. */
function useWalk(find: () => readonly UserSummary[], onPick: (userId: Id) => void) {
  // An id and not an index, so the mark stays with the person when the list changes.
  const [pointed, pointAt] = useState<Id | null>(null);
  // Filled by VirtualList. Scrolling goes through it because a row out of sight may have no
  // element to scroll to.
  const listRef = useRef<ListActions>(null);
  function walk(event: KeyboardEvent): void {
    // Keys that belong to an input method are left alone, or the Enter that confirms a word would
    // pick somebody.
    if (composesWord(event.nativeEvent)) return;
    const people = find();
    // It is -1 when nobody is pointed at, or when the pointed person is no longer found.
    const place = people.findIndex(({ id }) => id === pointed);
    // Undefined for other keys, which then fall through to the branches below.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      // Held within the list, without wrapping: of 5 people, down from place 4 stays at 4, and
      // either arrow from -1 gives 0. With nobody found the index is -1 and next is undefined.
      const next = people[Math.min(Math.max(place + step, 0), people.length - 1)];
      if (next) {
        pointAt(next.id);
        listRef.current?.scrollToItem(next.id);
      }
    } else if (event.key === "Enter") {
      // With no row pointed at, Enter takes the first person found. With no results it picks
      // nobody, yet the form is still not sent.
      const picked = people[Math.max(place, 0)];
      if (picked) onPick(picked.id);
    } else {
      // Leaves before preventDefault, so that letters, Tab and the other keys keep working in the
      // field.
      return;
    }
    // Enter would also send the form around it.
    event.preventDefault();
  }
  return { pointed, pointAt, walk, listRef };
}
