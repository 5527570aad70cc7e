import { toId } from "../core/recordFields";
import type { FriendRequest, Id, UserSummary } from "../core/records";

/** What is between the signed-in user and somebody else. */
export type FriendStatus =
  | { readonly state: "none" | "friend" }
  /** "incoming": he waits for the user's answer. An own request may be known without its id. */
  | { readonly state: "incoming" | "outgoing"; readonly requestId: Id | null };

interface FriendLists {
  readonly friends: readonly UserSummary[];
  readonly incoming: readonly FriendRequest[];
  readonly outgoing: readonly FriendRequest[];
}

export function friendStatusOf(
  userId: Id,
  { friends, incoming, outgoing }: FriendLists,
): FriendStatus {
  const isHim = (user: UserSummary | null | undefined): boolean => toId(user?.id) === userId;
  if (friends.some(isHim)) return { state: "friend" };
  const received = incoming.find(({ fromUser }) => isHim(fromUser));
  if (received) return { state: "incoming", requestId: toId(received.id) };
  const made = outgoing.find(({ toUser }) => isHim(toUser));
  return made ? { state: "outgoing", requestId: toId(made.id) } : { state: "none" };
}
