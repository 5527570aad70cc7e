import { allTickets } from "../../core/api/support";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import { createTickets } from "../../core/tickets/ticketsStore";
import { storedAnswers } from "../../core/tickets/writtenAnswers";
import { createChats } from "../chats/chatsStore";
import { createGameRequests } from "../games/gameRequestsStore";
import { createGames } from "../games/gamesStore";
import { createGuilds } from "../guilds/guildsStore";
import { createReports } from "../reports/reportsStore";
import { createStickers } from "../stickers/stickersStore";
import { createLogs } from "../system/logsStore";
import { createMetrics } from "../system/metricsStore";
import { createUsers } from "../users/usersStore";
import { createErrorLine } from "./errorLine";
import { createStats } from "./statsStore";

interface Dependencies {
  clock: Clock;
  gateway: Gateway;
  connectGateway: () => void;
  userId: Id | null;
}

export type AdminPanelStores = ReturnType<typeof createAdminPanel>;

/** One store for each tab, and what all tabs share. */
export function createAdminPanel({ clock, gateway, connectGateway, userId }: Dependencies) {
  const errorLine = createErrorLine();
  const { showError } = errorLine.getState();
  const games = createGames();
  return {
    errorLine,
    stats: createStats(clock),
    users: createUsers(showError, userId),
    guilds: createGuilds(clock),
    chats: createChats(),
    games,
    gameRequests: createGameRequests(() => void games.getState().load(), userId),
    stickers: createStickers(showError),
    tickets: createTickets({
      requests: allTickets,
      gateway,
      connectGateway,
      answers: storedAnswers("staff", userId),
      failures: {
        answer: "Не удалось отправить ответ.",
        open: "Не удалось обновить статус тикета.",
        closed: "Не удалось обновить статус тикета.",
      },
    }),
    reports: createReports(userId),
    logs: createLogs(),
    metrics: createMetrics(clock),
  };
}
