import { getDirectDialogPeer, isLikelyGroupDialog } from "../../core/dialogs/dialogPeople";
import { toId, userImageOf } from "../../core/recordFields";
import type { Dialog, Id, UserSummary } from "../../core/records";

/** Somebody to write to or to call. */
export interface RecentContact {
  user: UserSummary;
  /** Null for friends without a dialog yet. */
  dialogId: Id | null;
}

const CONTACT_LIMIT = 12;

/** Whom the user has talked to, the last one first; his friends, when that was nobody. */
export function recentContactsOf(
  dialogs: readonly Dialog[],
  friends: readonly UserSummary[],
  userId: Id | null,
): RecentContact[] {
  const friendsById = new Map(friends.map((friend) => [toId(friend.id), friend]));
  const contacts = new Map<Id, RecentContact>();
  const add = (user: UserSummary | null, dialogId: Id | null): void => {
    const id = toId(user?.id);
    if (user && id !== null && !contacts.has(id)) {
      contacts.set(id, { user: withFriend(user, friendsById.get(id)), dialogId });
    }
  };
  for (const dialog of latestFirst(dialogs)) {
    if (!isLikelyGroupDialog(dialog, userId)) add(getDirectDialogPeer(dialog, userId), dialog.id);
  }
  if (contacts.size === 0) friends.forEach((friend) => add(friend, null));
  return [...contacts.values()].slice(0, CONTACT_LIMIT);
}

function latestFirst(dialogs: readonly Dialog[]): Dialog[] {
  const timeOf = ({ lastMessageAt }: Dialog): number => Date.parse(lastMessageAt ?? "") || 0;
  return [...dialogs].sort((left, right) => timeOf(right) - timeOf(left) || right.id - left.id);
}

/** The list of friends is the fresher of the two records. */
function withFriend(user: UserSummary, friend: UserSummary = user): UserSummary {
  return {
    ...user,
    username: friend.username || user.username || "Пользователь",
    status: friend.status ?? user.status,
    avatar: userImageOf(friend) ?? userImageOf(user),
  };
}
