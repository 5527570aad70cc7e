import type { Id, SupportTicket } from "../records";
import { apiClient } from "./apiClient";

/** Tickets as one side sees them. Every change answers with the whole ticket. */
export interface TicketRequests {
  list: () => Promise<SupportTicket[]>;
  read: (id: Id) => Promise<SupportTicket>;
  answer: (id: Id, message: string) => Promise<SupportTicket>;
  setStatus: (id: Id, status: SupportTicket["status"]) => Promise<SupportTicket>;
}

/** The user's own. */
export const ownTickets = ticketsAt("/support/tickets");
/** Everybody's, for the service's staff. */
export const allTickets = ticketsAt("/support/admin/tickets");

function ticketsAt(path: string): TicketRequests {
  return {
    list: async () => (await apiClient.get<SupportTicket[] | null>(path)).data || [],
    read: async (id) => (await apiClient.get<SupportTicket>(`${path}/${id}`)).data,
    answer: async (id, message) =>
      (await apiClient.post<SupportTicket>(`${path}/${id}/messages`, { message })).data,
    setStatus: async (id, status) =>
      (await apiClient.patch<SupportTicket>(`${path}/${id}`, { status })).data,
  };
}

/** The subject may be empty. */
export async function createTicket(subject: string, message: string): Promise<void> {
  await apiClient.post("/support/tickets", { subject, message });
}
