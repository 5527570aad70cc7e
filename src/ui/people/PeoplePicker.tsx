import { useId } from "react";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id } from "../../core/records";
import { PeopleList } from "./PeopleList";
import type { PeopleListProps } from "./PeopleList";
import { PersonRow } from "./PersonRow";

interface Props extends PeopleListProps {
  /** In the order in which they were ticked. */
  chosen: readonly Id[];
  /** Once so many are ticked, the others can't be. */
  limit: number;
  onChange: (chosen: readonly Id[]) => void;
}

/** Several people at once, up to a limit. */
export function PeoplePicker({ chosen, limit, onChange, ...list }: Props) {
  const listId = useId();
  return (
    <PeopleList {...list}>
      {(user) => {
        const isChosen = chosen.includes(user.id);
        const others = chosen.filter((id) => id !== user.id);
        const boxId = `${listId}-${user.id}`;
        return (
          <li key={user.id}>
            {/* The label names its box, or a press on the row would work the first control inside: the name. */}
            <label htmlFor={boxId} className={`row people-choice ${isChosen ? "is-chosen" : ""}`}>
              <PersonRow user={user} showsStatus>
                <input
                  id={boxId}
                  type="checkbox"
                  aria-label={formatDisplayName(user)}
                  checked={isChosen}
                  disabled={!isChosen && chosen.length >= limit}
                  onChange={() => onChange(isChosen ? others : [...chosen, user.id])}
                />
              </PersonRow>
            </label>
          </li>
        );
      }}
    </PeopleList>
  );
}
