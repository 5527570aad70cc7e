import type { ReactNode } from "react";
import type { UserSummary } from "../../core/records";
import { SearchField } from "../SearchField";
import { ListState } from "../states/ListState";
import "./PeopleList.css";

export interface PeopleListProps {
  people: readonly UserSummary[];
  /** What an empty list says. */
  empty: string;
  loading?: boolean;
  error?: string | null;
  onRetry?: () => void;
  /** A field above the list; whoever owns the list narrows it down. */
  search?: { readonly label: string; readonly text: string; onSearch: (text: string) => void };
}

interface Props extends PeopleListProps {
  /** One person, as an `<li>`. */
  children: (user: UserSummary) => ReactNode;
}

/** People to choose from, in a window. */
export function PeopleList({ people, empty, search, children, ...state }: Props) {
  return (
    <>
      {search && (
        <SearchField label={search.label} value={search.text} onSearch={search.onSearch} />
      )}
      <ListState {...state} isEmpty={people.length === 0} empty={empty}>
        <ul className="people-list">{people.map(children)}</ul>
      </ListState>
    </>
  );
}
