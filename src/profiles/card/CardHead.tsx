/*
 * Draws the top of the profile card from a possibly incomplete person. Status, badge and effect
 * are worked out first; they then decide the classes and ornaments around the avatar, while tag,
 * display name and mood share the heading.
 */
import { getUserBadge } from "../../core/people/userBadge";
import { formatDisplayName } from "../../core/people/userTag";
import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { userImageOf } from "../../core/recordFields";
import type { UserMood, UserProfile } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { Dragon } from "../../ui/people/Dragon";
import { hasProfileEffect } from "../../ui/people/profileEffects";
import { UserTag } from "../../ui/people/UserTag";

interface Props {
  person: Partial<UserProfile>;
  mood: UserMood;
  /** Of the element that names the card. */
  nameId: string;
}

/** The face, wearing mood, status and tier, and the name. */
export function CardHead({ person, mood, nameId }: Props) {
  // The person's recorded status is only an input here; the result also names the `is-…` class of
  // the face.
  const status = useEffectiveStatus(person.id, person.status);
  const badge = getUserBadge(person);
  const hasEffect = hasProfileEffect(person.activeProfileEffect);
  // `nameId` sits on the inner span, not on the heading, so the dialog is labelled by the display
  // name without tag or emoji. `dir="auto"` lets a name in a right-to-left script run its own way
  // without turning the heading around.
  return (
    <>
      <div className={`profile-card-face is-${status}`}>
        {hasEffect && <span className="profile-card-aura" aria-hidden />}
        <Avatar image={userImageOf(person)} name={person.username} fallback="U">
          {hasEffect && <Dragon className="profile-card-face-dragon" />}
          {badge && <span className={`profile-card-badge is-${badge.type}`}>{badge.label}</span>}
        </Avatar>
      </div>
      <h2 className="profile-card-name">
        <UserTag user={person} />
        <span id={nameId} className="user-name-text" dir="auto">
          {formatDisplayName(person)}
        </span>
        {mood.emoji && <span title={mood.label || undefined}>{mood.emoji}</span>}
      </h2>
    </>
  );
}
