/*
 * Shows the state of the page's search in place of the dialog list: loading, an error with a
 * retry, nothing found, or one link for each result. Results appear while the search still runs,
 * with a loading sign below them.
 */
import { useStore } from "zustand";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { ListState } from "../../ui/states/ListState";
import { useDMPage } from "../dmPageContext";
import { DialogLink } from "../list/DialogLink";
import type { DialogSearchResult } from "./findInLists";
import "./SearchResults.css";

/**
 * Looked up by a result's kind, so a new kind needs its label here.
 */
const KINDS = { message: "Сообщение", group: "Групповой чат", user: "Пользователь" } as const;

/** What the search has found so far, in the list's place. */
export function SearchResults() {
  // One dialog can be found twice, as a group and by a message, so the kind is part of each key.
  const { loading, error, results, retry } = useStore(useDMPage().search);
  return (
    <div className="dm-results">
      <ListState
        loading={loading}
        loadingLabel="Идет поиск..."
        error={error}
        onRetry={retry}
        isEmpty={results.length === 0}
        empty="Ничего не найдено."
      >
        {results.map((result) => (
          <Result key={`${result.kind} ${result.dialogId} ${result.userId}`} result={result} />
        ))}
        {loading && <LoadingIndicator size="sm" label="Идет поиск..." />}
      </ListState>
    </div>
  );
}

function Result({ result }: { result: DialogSearchResult }) {
  const { title, snippet, kind, dialogId, userId } = result;
  return (
    <DialogLink dialogId={dialogId} friendId={userId} label={title}>
      <span className="row-text">
        <span className="row-title">{title}</span>
        <span className="caption truncate">{snippet}</span>
      </span>
      <span className="dm-result-kind">{KINDS[kind]}</span>
    </DialogLink>
  );
}
