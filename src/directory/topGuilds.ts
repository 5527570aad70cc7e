import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getTopGuilds } from "../core/api/guilds";
import type { TopGuildsQuery } from "../core/api/guilds";
import { createReading } from "../core/api/reading";
import type { Reading } from "../core/api/reading";
import { listOf, memberCountOf } from "../core/recordFields";
import type { Guild, PublicCategory } from "../core/records";

export type TopMetric = "members" | "coins";
export type TopSort = "desc" | "asc";

export interface TopChoice {
  /** Within one category, or the first hundred of all. */
  mode: "category" | "top100";
  category: PublicCategory;
  metric: TopMetric;
  sort: TopSort;
}

/** The most popular public guilds, and what counts as popular. */
export interface TopGuildsState extends TopChoice {
  /** Narrows down what has been read; never sent. */
  search: string;
  choose: (choice: Partial<TopChoice>) => void;
  setSearch: (search: string) => void;
}

export interface TopGuilds {
  choice: StoreApi<TopGuildsState>;
  list: StoreApi<Reading<readonly Guild[]>>;
}

export function createTopGuilds(): TopGuilds {
  const list = createReading<readonly Guild[]>({
    initial: [],
    read: async () => listOf(await getTopGuilds(queryOf(choice.getState()))),
    failure: "Не удалось загрузить топ серверов.",
  });
  const choice = createStore<TopGuildsState>((set, get) => ({
    mode: "category",
    category: "games",
    metric: "members",
    sort: "desc",
    search: "",
    choose(next) {
      const before = get();
      set(next);
      const { mode, category } = get();
      // The same guilds in another order stay in sight while the service is asked for the rest of them.
      if (mode !== before.mode || category !== before.category) list.getState().forget();
      void list.getState().load();
    },
    setSearch: (search) => set({ search }),
  }));
  return { choice, list };
}

function queryOf({ mode, category, metric, sort }: TopChoice): TopGuildsQuery {
  return { limit: 100, sort, metric, category: mode === "category" ? category : undefined };
}

/** The found guilds in the chosen order. Those with equal values keep the service's order. */
export function shownTopGuilds(
  guilds: readonly Guild[],
  { search, metric, sort }: Pick<TopGuildsState, "search" | "metric" | "sort">,
): Guild[] {
  const wanted = search.trim().toLowerCase();
  const valueOf = (guild: Guild): number =>
    (metric === "coins" ? guild.coinsBalance : memberCountOf(guild)) ?? 0;
  const direction = sort === "asc" ? 1 : -1;
  return guilds
    .filter(({ name }) => (name ?? "").toLowerCase().includes(wanted))
    .sort((left, right) => (valueOf(left) - valueOf(right)) * direction);
}
