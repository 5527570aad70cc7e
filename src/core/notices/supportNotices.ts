import { listenTo } from "../gateway/listenTo";
import { formatDisplayName } from "../people/userTag";
import { toId, userImageOf } from "../recordFields";
import type { Id, Time } from "../records";
import { playNotificationSound } from "../sounds";
import { raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import type { NotificationData } from "./notification";

type TicketEvent = NotificationData["support"] & { createdAt?: Time | null };

/** New tickets and messages for staff, answers for those who asked. */
export function followSupport(dependencies: NoticeDependencies): () => void {
  function raise(type: "support" | "support-reply", event: TicketEvent | undefined): void {
    const ticketId = toId(event?.ticketId);
    if (!event || ticketId === null) return;
    const sender = formatDisplayName(event.fromUser);
    raiseNotice(
      dependencies,
      { type, collapseKey: `${type}:${ticketId}`, createdAt: event.createdAt, data: event },
      {
        title: type === "support" ? titleForStaff(event) : "Ответ поддержки",
        body: event.preview || "Новое сообщение",
        icon: event.fromUser && userImageOf(event.fromUser),
        fallbackName: sender,
        clickPath: ticketPath(type, ticketId),
        playFallbackSound: playNotificationSound,
      },
    );
  }

  return listenTo(dependencies.gateway, {
    "support.ticket.new": (event: TicketEvent | undefined) => raise("support", event),
    "support.ticket.reply": (event: TicketEvent | undefined) => raise("support-reply", event),
  });
}

/** Where staff, or the ticket's owner, read it. */
export function ticketPath(type: "support" | "support-reply", ticketId: Id): string {
  return type === "support"
    ? `/apanel?tab=support&ticket=${ticketId}`
    : `/support?ticket=${ticketId}`;
}

function titleForStaff({ kind }: TicketEvent): string {
  return kind === "message" ? "Новое сообщение в тикете" : "Новый тикет в поддержке";
}
