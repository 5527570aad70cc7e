/*
 * Runs conversations between users and staff. The same four endpoints are set up twice, once for
 * owners and once for staff, and differ in their path and in which tickets they let the caller
 * see. Opening a ticket and answering in it both end in writeToTicket, which stores the message
 * and tells the other side over the gateway. Lists come without messages, while a single ticket
 * comes with them.
 */
import { z } from "zod";
import type { Id, SupportTicket, Time } from "../../src/core/records";
import { staffIds, summaryById } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { previewOf } from "../messages/preview";

/**
 * Holds ids of people, and their summaries are looked up at each reading.
 */
interface TicketRow {
  id: Id;
  userId: Id;
  subject: string;
  status: SupportTicket["status"];
  /** Oldest first; a ticket begins with one. */
  messages: { id: Id; userId: Id; content: string; createdAt: Time }[];
}

const tickets = defineTable<TicketRow>("supportTickets");
/** Beside the message in one form: the refusal says which of the two is meant. */
const subject = z.string().trim().max(200, "Тема не может быть длиннее 200 символов.");
/** Kept as it was typed: line breaks and indents may be part of what somebody shows. */
const message = z
  .string()
  .regex(/\S/, "Напишите сообщение.")
  .max(10_000, "Сообщение не может быть длиннее 10 000 символов.");

export const ticketSection = {
  endpoints({ signedIn, staff }: Api): void {
    signedIn.post("/support/tickets", { subject, message }, (call) => {
      openTicket(call.service, call.user.id, call.body.subject, call.body.message);
    });
    // Staff do with all tickets what users do with their own.
    for (const [endpoints, path, sees] of [
      [signedIn, "/support/tickets", (row: TicketRow, id: Id) => row.userId === id],
      [staff, "/support/admin/tickets", () => true],
    ] as const) {
      // Each endpoint for a single ticket starts here. Somebody else's ticket is refused as
      // unknown, so a user cannot find out which ids exist.
      const enter = (call: Call<unknown>): TicketRow => {
        const ticket = found(tickets(call.service).get(call.id("id")));
        if (!sees(ticket, call.user.id)) throw refuse.unknown();
        return ticket;
      };
      // The ticket with the latest message comes first. The times are compared as texts, which
      // works because ISO times of one form sort in order of time.
      endpoints.get(path, ({ service, user }) =>
        tickets(service)
          .filter((ticket) => sees(ticket, user.id))
          .toSorted((a, b) => latest(b).localeCompare(latest(a)))
          .map((ticket) => ticketRecord(service, ticket)),
      );
      endpoints.get(`${path}/:id`, (call) => fullRecord(call.service, enter(call)));
      // Works in both directions: owners and staff can open a closed ticket again.
      endpoints.patch(`${path}/:id`, { status: z.enum(["open", "closed"]) }, (call) => {
        const ticket = enter(call);
        ticket.status = call.body.status;
        return fullRecord(call.service, ticket);
      });
      endpoints.post(`${path}/:id/messages`, { message }, (call) => {
        const ticket = enter(call);
        // Checked here and not in writeToTicket, so other callers of that function have to look at
        // the status themselves.
        if (ticket.status === "closed") throw refuse.conflict("Обращение закрыто.");
        writeToTicket(call.service, ticket, call.user.id, call.body.message);
        return fullRecord(call.service, ticket);
      });
    }
  },
};

/**
 * The first message goes the same way as later ones, so opening a ticket tells staff without code
 * of its own.
 */
export function openTicket(
  service: Service,
  userId: Id,
  subject: string,
  content: string,
): TicketRow {
  const values = { userId, subject, status: "open" as const, messages: [] };
  // Inserted before the message is written, because the event needs the ticket's id. The message
  // is then added to the row that insert returned.
  const ticket = tickets(service).insert(values);
  writeToTicket(service, ticket, userId, content);
  return ticket;
}

/**
 * Adds a message and tells the other side. What the owner writes goes to staff; what anybody else
 * writes goes to the owner alone, not to the other staff.
 */
export function writeToTicket(
  service: Service,
  ticket: TicketRow,
  userId: Id,
  content: string,
): void {
  const createdAt = isoNow(service);
  // Numbers start at 1 within each ticket: after two messages the next is 3. They stay unique as
  // long as no message is removed. Number 1 also marks the event as a new ticket.
  const id = ticket.messages.length + 1;
  ticket.messages.push({ id, userId, content, createdAt });
  // Decided by who owns the ticket, not by who is staff: staff writing in a ticket of their own
  // count as its owner.
  const isAnswer = userId !== ticket.userId;
  const receivers = isAnswer ? [ticket.userId] : staffIds(service);
  service.gateway.toUsers(receivers, isAnswer ? "support.ticket.reply" : "support.ticket.new", {
    ticketId: ticket.id,
    kind: id === 1 ? "ticket" : "message",
    fromUser: summaryById(service, userId),
    preview: previewOf(content, null),
    createdAt,
  });
}

/**
 * A ticket without messages gives an empty text, which sorts behind any time in the list.
 */
function latest(ticket: TicketRow): Time {
  return ticket.messages.at(-1)?.createdAt ?? "";
}

/**
 * The short form for lists; its messages are absent, not empty.
 */
function ticketRecord(service: Service, ticket: TicketRow): SupportTicket {
  const { id, subject, status, userId } = ticket;
  return { id, subject, status, user: summaryById(service, userId) };
}

/**
 * Extends the short form with the messages. Their times stay in the row and are not sent.
 */
function fullRecord(service: Service, ticket: TicketRow): SupportTicket {
  const messages = ticket.messages.map(({ id, userId, content }) => ({
    id,
    user: summaryById(service, userId),
    content,
  }));
  return { ...ticketRecord(service, ticket), messages };
}
