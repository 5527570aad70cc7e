import { authorOf, toId } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
import type { MessageRights } from "../../messages/chatKind";
import type { GuildGates } from "../page/guildGates";

type Facts = Pick<GuildGates, "canSendMessages" | "canManageMessages"> & { userId: Id | null };

/** Who may write may answer, react and change his own words; a moderator may change any. */
export function messageRights(
  message: Message,
  { canSendMessages, canManageMessages, userId }: Facts,
): MessageRights {
  const isOwn = userId !== null && toId(authorOf(message)?.id) === userId;
  const canChange = canManageMessages || (canSendMessages && isOwn);
  return {
    canReply: canSendMessages,
    canPin: canChange,
    canEdit: canChange,
    canDelete: canChange,
    canReact: canSendMessages,
  };
}
