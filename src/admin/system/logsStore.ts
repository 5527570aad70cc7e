/*
 * Holds the log filters and the reading they lead to. A changed filter is stored first and then
 * sets off a reading, which takes the filters back out of the same store and turns them into
 * request parameters.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { getSystemLogs } from "../../core/api/systemHealth";
import type { LogFilters, SystemLogEntry, SystemLogs } from "../../core/api/systemHealth";

export interface LogChoice {
  readonly level: SystemLogEntry["level"] | "all";
  readonly source: string;
  readonly search: string;
  readonly limit: "50" | "100" | "200";
}

/** What clients and the service have reported. */
export interface LogsState extends LogChoice {
  /** More may match than are read. */
  readonly found: StoreApi<Reading<SystemLogs>>;
  readonly choose: (choice: Partial<LogChoice>) => void;
}

export function createLogs(): StoreApi<LogsState> {
  return createStore<LogsState>((set, get) => {
    const found = createReading<SystemLogs>({
      initial: { items: [], total: 0 },
      // The filters are taken when the reading runs, not when the store is made, so a plain retry
      // uses the current ones.
      read: () => getSystemLogs(filtersOf(get())),
      failure: "Не удалось загрузить логи.",
      isSearch: true,
    });
    return {
      level: "all",
      source: "",
      search: "",
      limit: "100",
      found,
      choose(choice) {
        // Must come before `load`, which reads the filters from this state.
        set(choice);
        void found.getState().load();
      },
    };
  });
}

/** Without what was left open. */
function filtersOf({ level, source, search, limit }: LogChoice): LogFilters {
  // A source of spaces only is trimmed to nothing and sent as undefined, just like "all".
  return {
    level: level === "all" ? undefined : level,
    source: source.trim() || undefined,
    search: search.trim() || undefined,
    limit: Number(limit),
  };
}
