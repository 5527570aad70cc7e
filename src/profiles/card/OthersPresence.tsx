/*
 * Shows another person's mood, status and, when he is offline, the time he was last seen. The
 * status key from the presence store decides both the colour class of the dot and whether the last
 * line appears.
 */
import { describeLastSeen } from "../../core/people/lastSeen";
import { useEffectiveStatus, useLastSeenAt } from "../../core/presence/OnlineProvider";
import { displayedStatus } from "../../core/presence/statusOptions";
import type { UserMood, UserProfile } from "../../core/records";

interface Props {
  person: Partial<UserProfile>;
  mood: UserMood;
}

/** How somebody else is, and whether he is here. */
export function OthersPresence({ person, mood }: Props) {
  const { key, label } = displayedStatus(useEffectiveStatus(person.id, person.status), false);
  // The time from the hook comes after the spread and so replaces the one in the record. It is
  // read in any status, as a hook can't be called conditionally.
  const lastSeen = describeLastSeen({ ...person, lastSeenAt: useLastSeenAt(person) });
  return (
    <div className="profile-card-presence">
      {mood.label && (
        <p>
          {mood.emoji} {mood.label}
        </p>
      )}
      <p>
        <span className={`status-dot is-${key}`} /> {label}
      </p>
      {key === "offline" && <p className="caption">Был(а): {lastSeen}</p>}
    </div>
  );
}
