import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import { newestReply } from "../../core/api/newestReply";
import { getSystemLogs } from "../../core/api/systemHealth";
import type { LogFilters, SystemLogEntry } from "../../core/api/systemHealth";
import { NOTHING_READ } from "../panel/listReader";
import type { ReadList } from "../panel/listReader";

export interface LogChoice {
  readonly level: SystemLogEntry["level"] | "all";
  readonly source: string;
  readonly search: string;
  readonly limit: "50" | "100" | "200";
}

/** What clients and the service have reported. */
export interface LogsState extends LogChoice, ReadList<SystemLogEntry> {
  /** How many match, of which not all are read. */
  readonly total: number;
  readonly load: () => Promise<void>;
  readonly choose: (choice: Partial<LogChoice>) => void;
}

export function createLogs(): StoreApi<LogsState> {
  const begin = newestReply();
  return createStore<LogsState>((set, get) => ({
    level: "all",
    source: "",
    search: "",
    limit: "100",
    ...NOTHING_READ,
    total: 0,
    async load() {
      await attempt(() => getSystemLogs(filtersOf(get())), {
        failure: "Не удалось загрузить логи.",
        isCurrent: begin(),
        // Nothing stays that was found for other filters.
        show: (state) => set(state.error === null ? state : { items: [], total: 0, ...state }),
        take: (found) => set(found),
      });
    },
    choose(choice) {
      set(choice);
      void get().load();
    },
  }));
}

/** Without what was left open. */
function filtersOf({ level, source, search, limit }: LogChoice): LogFilters {
  return {
    level: level === "all" ? undefined : level,
    source: source.trim() || undefined,
    search: search.trim() || undefined,
    limit: Number(limit),
  };
}
