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
export function DeadEnd({ title, text, children }: Props) {
  return (
    <main className="page-shell loading-page">
      <section className="dead-end" role="alert">
        <h1 className="section-title">{title}</h1>
        {text && <p className="muted">{text}</p>}
        <div className="dead-end-ways">{children}</div>
      </section>
    </main>
  );
}
