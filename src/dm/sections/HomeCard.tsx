import { useId } from "react";
import type { ReactNode } from "react";

interface Props {
  title: string;
  /** How many things there are in it. */
  count?: number;
  note?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** One subject of a view of the home page. */
export function HomeCard({ title, count, note, className = "", children }: Props) {
  const titleId = useId();
  return (
    <section className={`raised dm-card ${className}`} aria-labelledby={titleId}>
      <header>
        <h2 id={titleId}>
          {title}
          {count !== undefined && <span className="dm-count">{count}</span>}
        </h2>
        {note && <p className="caption">{note}</p>}
      </header>
      {children}
    </section>
  );
}
