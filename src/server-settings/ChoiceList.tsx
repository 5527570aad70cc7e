import { useLayoutEffect, useRef } from "react";
import type { ReactNode } from "react";

interface Props {
  className?: string;
  /** Names the row that is pressed: each new one comes into sight. */
  chosen: number | string | null;
  /** Its rows. */
  children: ReactNode;
}

/** A list beside what it chooses. It scrolls by itself, so that neither pushes the other away. */
export function ChoiceList({ className = "", chosen, children }: Props) {
  const listRef = useRef<HTMLUListElement>(null);
  useLayoutEffect(() => {
    const list = listRef.current!;
    const row = list.querySelector('[aria-pressed="true"]')?.getBoundingClientRect();
    if (!row) return;
    // Only the list scrolls: the page around it stays where the reader has it.
    const { top, bottom } = list.getBoundingClientRect();
    list.scrollTop += Math.min(0, row.top - top) + Math.max(0, row.bottom - bottom);
  }, [chosen]);
  return (
    <ul ref={listRef} className={`server-choices ${className}`}>
      {children}
    </ul>
  );
}
