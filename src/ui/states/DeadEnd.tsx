import type { ReactNode } from "react";
import "./DeadEnd.css";

interface Props {
  title: string;
  /** What to make of it. */
  text?: ReactNode;
  /** The ways on: buttons and links, the best one first. */
  children: ReactNode;
}

/**
 * Takes a page's place when it can't be shown:
 *
 *     <DeadEnd title="Сервер не найден" text="Возможно, он удалён.">
 *       <Link className="btn" to="/guilds">К серверам</Link>
 *     </DeadEnd>
 */
export function DeadEnd(notice: Props) {
  return (
    <main className="page-shell loading-page">
      <DeadEndNotice {...notice} />
    </main>
  );
}

/** The same inside a page of which the rest still stands. */
export function DeadEndNotice({ title, text, children }: Props) {
  return (
    <section className="dead-end" role="alert">
      <h1 className="section-title">{title}</h1>
      {text && <p className="muted">{text}</p>}
      <div className="dead-end-ways">{children}</div>
    </section>
  );
}
