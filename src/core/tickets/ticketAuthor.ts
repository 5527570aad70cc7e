import { formatDisplayName } from "../people/userTag";
import { toId } from "../recordFields";
import type { SupportTicket, UserSummary } from "../records";

interface Written {
  user?: UserSummary | null;
}

/** Whether the ticket's owner wrote the message. */
export function isOwnersMessage(ticket: Written, message: Written): boolean {
  return toId(message.user?.id) === toId(ticket.user?.id);
}

/** The owner never learns the names of those who answer. */
export function ownersAuthorName(ticket: Pick<SupportTicket, "user">, message: Written): string {
  return isOwnersMessage(ticket, message) ? formatDisplayName(ticket.user) : "Агент поддержки";
}
