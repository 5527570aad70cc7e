import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { userImageOf } from "../../core/recordFields";
import type { UserSummary } from "../../core/records";
import { Avatar } from "../../ui/Avatar";

export function FriendFace({ friend }: { friend: UserSummary }) {
  const status = useEffectiveStatus(friend.id, friend.status);
  return (
    <Avatar image={userImageOf(friend)} name={friend.username} fallback="U">
      <span className={`status-dot is-${status}`} />
    </Avatar>
  );
}
