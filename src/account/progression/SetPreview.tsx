/*
 * Draws the signed-in user twice with the effect of a set, as a profile card and as a row of a
 * member list, without changing the account. The name and picture come from the session;
 * everything that depends on the effect is derived from effectKey.
 */
import { userImageOf } from "../../core/recordFields";
import type { ProfileEffect } from "../../core/records";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { useAuth } from "../../core/session/AuthProvider";
import { Avatar } from "../../ui/Avatar";
import { Dragon } from "../../ui/people/Dragon";
import { MemberListItem } from "../../ui/people/MemberListItem";
import {
  getProfileEffectMemberVariant,
  getProfileEffectThemeClass,
} from "../../ui/people/profileEffects";
import { UserName } from "../../ui/people/UserName";

/**
 * The same for each set, whatever its effect. The texts serve as React keys too, so they must
 * differ from one another.
 */
const STORE_FEATURES = [
  "Анимация аватара",
  "Анимация карточки профиля",
  "Плашка в списке участников",
  "Анимация никнейма",
];

/** How the user would look with an effect: on the own card and in a list of members. */
export function SetPreview({ effectKey }: { effectKey: ProfileEffect }) {
  // "||" covers an empty name as well as a signed-out user; the avatar's fallback and the image's
  // alt text rely on it.
  const username = useAuth((auth) => auth.user?.username) || "Velmora";
  const image = useAuth((auth) => auth.user && userImageOf(auth.user));
  // Built from a made-up user with just these two fields, so an effect the account already wears
  // can't show through. The same element is used in both views.
  const name = <UserName user={{ username, activeProfileEffect: effectKey }} interactive={false} />;
  return (
    <div className="account-preview">
      <div className={`account-preview-card ${getProfileEffectThemeClass(effectKey)}`}>
        <span className="account-preview-wash" aria-hidden />
        <Dragon className="account-preview-figure" />
        <Dragon className="account-preview-figure is-second" />
        <Avatar image={image} name={username} className="account-preview-face" />
        <div className="grow">
          {name}
          <p className="account-preview-badge">Карточка профиля</p>
        </div>
      </div>
      <MemberListItem
        avatarUrl={resolveMediaUrl(image)}
        avatarAlt={username}
        avatarFallback={username}
        status="online"
        glowRing
        variant={getProfileEffectMemberVariant(effectKey)}
      >
        {name}
        <p className="account-preview-badge">Плашка участника</p>
      </MemberListItem>
      <ul className="account-features">
        {STORE_FEATURES.map((feature) => (
          <li key={feature} className="account-pill">
            {feature}
          </li>
        ))}
      </ul>
    </div>
  );
}
