/*
 * Builds the stores of the panel in one call and wires together those that depend on each other.
 * Stores that report failures through the shared line receive its `showError`, and the store of
 * game requests receives a callback that reloads the games. The ticket store is passed through
 * from outside, while the others are made anew at each call.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Clock } from "../../core/clock";
import type { Id } from "../../core/records";
import type { TicketsState } from "../../core/tickets/ticketsStore";
import { createChats } from "../chats/chatsStore";
import { createGameRequests } from "../games/gameRequestsStore";
import { createGames } from "../games/gamesStore";
import { createGuilds } from "../guilds/guildsStore";
import { createReports } from "../reports/reportsStore";
import { createStickers } from "../stickers/stickersStore";
import { createLogs } from "../system/logsStore";
import { createMetrics } from "../system/metricsStore";
import { createUsers } from "../users/usersStore";
import { createStats } from "./statsStore";

interface Dependencies {
  clock: Clock;
  /** The only ones that outlive the panel. */
  tickets: StoreApi<TicketsState>;
  userId: Id | null;
}

/**
 * Derived from the returned object, so a store added there reaches the users of the context
 * without another declaration.
 */
export type AdminPanelStores = ReturnType<typeof createAdminPanel>;

/** One store for each tab, and what all tabs share. */
export function createAdminPanel({ clock, tickets, userId }: Dependencies) {
  const errorLine = createErrorLine();
  // Can be taken out once, as it writes through the store's `set` and needs no later state.
  const { showError } = errorLine.getState();
  // Made before the returned object, because the callback for game requests refers to it.
  const games = createGames(userId);
  return {
    errorLine,
    stats: createStats(clock),
    users: createUsers(showError, userId),
    guilds: createGuilds(clock),
    chats: createChats(),
    games,
    gameRequests: createGameRequests(() => void games.getState().load(), userId),
    stickers: createStickers(showError, userId),
    tickets,
    reports: createReports(userId),
    logs: createLogs(),
    metrics: createMetrics(clock),
  };
}

/** What the last change was refused for. It stays in sight whichever tab is open. */
interface ErrorLine {
  /**
   * Null when there is nothing to show.
   */
  error: string | null;
  showError: (error: string | null) => void;
}

function createErrorLine(): StoreApi<ErrorLine> {
  return createStore<ErrorLine>((set) => ({
    error: null,
    showError: (error) => set({ error }),
  }));
}
