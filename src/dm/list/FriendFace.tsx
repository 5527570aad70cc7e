/*
 * Draws a friend's avatar with the online dot inside it, both taken from the one record of the
 * friend.
 */
import { userImageOf } from "../../core/recordFields";
import type { UserSummary } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { OnlineDot } from "../../ui/people/OnlineDot";

export function FriendFace({ friend }: { friend: UserSummary }) {
  return (
    <Avatar image={userImageOf(friend)} name={friend.username} fallback="U">
      <OnlineDot userId={friend.id} status={friend.status} />
    </Avatar>
  );
}
