/*
 * Turns one system log entry into a card, with the level also serving as a style class. A list can
 * call the exported function directly for each row. The context is kept apart in a small
 * component, so that each card remembers by itself whether it is unfolded.
 */
import { useState } from "react";
import type { SystemLogEntry } from "../../core/api/systemHealth";
import { formatExactTime } from "../../core/dates";

export const renderLog = (entry: SystemLogEntry) => <LogCard entry={entry} />;

function LogCard({ entry }: { entry: SystemLogEntry }) {
  const { level, source, createdAt, message, context } = entry;
  // The test for null and undefined lets a context of 0, false or an empty string keep its block.
  return (
    <article className={`panel admin-log is-${level}`}>
      <header>
        <b className="admin-log-level">{level.toUpperCase()}</b>
        <span className="truncate">{source || "app"}</span>
        {createdAt && <time className="caption">{formatExactTime(createdAt)}</time>}
      </header>
      <p>{message}</p>
      {context != null && <LogContext context={context} />}
    </article>
  );
}

/** Written out only when somebody wants to read it: some details are long. */
function LogContext({ context }: { context: unknown }) {
  const [isOpen, setOpen] = useState(false);
  // State follows the element's own toggle event, so folding drops the text and unfolding
  // serialises it afresh.
  return (
    <details onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>Контекст</summary>
      {isOpen && <pre>{JSON.stringify(context, null, 2)}</pre>}
    </details>
  );
}
