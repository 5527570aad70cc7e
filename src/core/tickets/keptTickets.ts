import type { StoreApi } from "zustand";
import type { TicketRequests } from "../api/support";
import { socket } from "../gateway/socket";
import type { AuthContextValue } from "../session/AuthProvider";
import { keptForUser } from "../session/keptForUser";
import { createTickets } from "./ticketsStore";
import type { TicketFailures, TicketsState } from "./ticketsStore";
import { storedAnswers } from "./writtenAnswers";
import type { Side } from "./writtenAnswers";

/** One side's tickets. Whoever comes back while an answer is on its way finds it so, and can't send it again. */
export function keptTickets(
  side: Side,
  requests: TicketRequests,
  failures: TicketFailures,
): (session: StoreApi<AuthContextValue>) => StoreApi<TicketsState> {
  return keptForUser((session) =>
    createTickets({
      requests,
      gateway: socket,
      answers: storedAnswers(side, session.getState().user?.id ?? null),
      failures,
    }),
  );
}
