/*
 * Decides whether the viewer may edit a message, from the guild's gates and the signed-in user.
 */
import { useStore } from "zustand";
import { authorOf, toId } from "../../core/recordFields";
import type { Message } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { useGuildPage } from "../page/guildPageContext";

/** The author may change his own words, and a moderator any. */
export function useMayEdit(message: Message): boolean {
  const { gates } = useGuildPage();
  const canManage = useStore(gates, ({ canManageMessages }) => canManageMessages);
  const authorId = toId(authorOf(message)?.id);
  // Without the null check, a missing author id and a missing user id would count as equal.
  const isOwn = useAuth((auth) => authorId !== null && toId(auth.user?.id) === authorId);
  return canManage || isOwn;
}
