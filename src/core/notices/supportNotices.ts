/*
 * Turns the gateway's two support events into notices, one type for staff and one for the person
 * who asked. Both go through the same check and are raised by raiseNotice.
 */
import { listenTo } from "../gateway/listenTo";
import { toId } from "../recordFields";
import type { Time } from "../records";
import type { NotificationData } from "./notification";
import { raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";

type TicketEvent = NotificationData["support"] & { createdAt?: Time | null };

/** New tickets and messages for staff, answers for those who asked. */
export function followSupport(dependencies: NoticeDependencies): () => void {
  function raise(type: "support" | "support-reply", event: TicketEvent | undefined): void {
    const ticketId = toId(event?.ticketId);
    // Without a ticket id there is nothing to merge by or to open, so the event is dropped.
    if (!event || ticketId === null) return;
    // Type and ticket form the key: further messages in ticket 3 raise the count of "support:3".
    raiseNotice(dependencies, {
      type,
      collapseKey: `${type}:${ticketId}`,
      createdAt: event.createdAt,
      data: event,
    });
  }

  return listenTo(dependencies.gateway, {
    "support.ticket.new": (event: TicketEvent | undefined) => raise("support", event),
    "support.ticket.reply": (event: TicketEvent | undefined) => raise("support-reply", event),
  });
}
