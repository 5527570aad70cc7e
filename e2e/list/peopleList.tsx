/*
 * Mounts a virtual list of numbered people in a bare page and hands back a function that replaces
 * them. The component passes its state setter out through a shared variable while it renders, and
 * both the first drawing and later changes are flushed, so the new state is already rendered when
 * a call returns.
 */
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { flushSync } from "react-dom";
import { VirtualList } from "../../src/ui/list/VirtualList";

interface Person {
  readonly id: number;
}

/** Every third row is higher than the list expects. */
const heightOf = ({ id }: Person) => 30 + (id % 3) * 10;

/** A list of people that opens at its top; the result shows others. */
export function openPeopleList(ids: readonly number[]): (ids: readonly number[]) => void {
  let show: (people: Person[]) => void = () => {};
  const peopleOf = (list: readonly number[]): Person[] => list.map((id) => ({ id }));
  function People() {
    const [people, setPeople] = useState(() => peopleOf(ids));
    // Set during the first render, which flushSync finishes before the function is returned.
    show = setPeople;
    return (
      <VirtualList
        className="people"
        items={people}
        renderItem={renderPerson}
        estimatedItemSize={30}
        style={{ height: 300 }}
      />
    );
  }
  const host = document.body.appendChild(document.createElement("div"));
  flushSync(() => createRoot(host).render(<People />));
  return (next) => flushSync(() => show(peopleOf(next)));
}

function renderPerson(person: Person) {
  return <div style={{ height: heightOf(person) }}>{`Person ${person.id}`}</div>;
}
