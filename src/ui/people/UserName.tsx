import { memo } from "react";
import type { CSSProperties, MouseEvent } from "react";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { UserSummary } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { getProfileEffectThemeClass, hasProfileEffect } from "./profileEffects";
import { UserTag } from "./UserTag";
import { useUserProfile } from "./userProfileContext";
import type { ProfileOpenOptions } from "./userProfileContext";
import "./UserName.css";

export interface UserNameProps {
  user?: Partial<UserSummary> | null;
  className?: string;
  /** A role's colour, for example; a profile effect outdoes the colour. */
  style?: CSSProperties;
  /** Runs before the profile opens and keeps it closed by `event.preventDefault()`. */
  onClick?: (event: MouseEvent<HTMLElement>) => void;
  /** False makes it plain text, for example inside a row that is a button itself. */
  interactive?: boolean;
  profileOptions?: ProfileOpenOptions;
}

const DEFAULT_PROFILE_OPTIONS: ProfileOpenOptions = { hideRoles: true };

/** A user's guild tag and name; pressing it opens the user's profile. */
export const UserName = memo(function UserName({
  user,
  className = "",
  style,
  onClick,
  interactive = true,
  profileOptions = DEFAULT_PROFILE_OPTIONS,
}: UserNameProps) {
  const { openProfile, canOpenProfile } = useUserProfile();
  const effectKey = useEffectKey(user);
  const effectClass = getProfileEffectThemeClass(effectKey);
  const classes = `user-name ${effectClass} ${className}`.replaceAll(/ +/g, " ").trim();
  const ownStyle = hasProfileEffect(effectKey) ? { ...style, color: undefined } : style;

  const content = (
    <>
      <UserTag user={user} />
      <span className="user-name-text" dir="auto">
        {formatDisplayName(user)}
      </span>
    </>
  );

  if (!interactive || !canOpenProfile) {
    return (
      <span className={classes} style={ownStyle}>
        {content}
      </span>
    );
  }

  return (
    <button
      type="button"
      className={classes}
      style={ownStyle}
      onClick={(event) => {
        onClick?.(event);
        if (!event.defaultPrevented) {
          openProfile(user, profileOptions);
        }
      }}
    >
      {content}
    </button>
  );
});

/** Records fetched earlier lack an effect that the signed-in user has just switched on. */
export function useEffectKey(user: UserNameProps["user"]): string | null {
  const id = toId(user?.id);
  const ownEffect = useAuth((auth) =>
    id !== null && toId(auth.user?.id) === id ? auth.user?.activeProfileEffect : null,
  );
  return user?.activeProfileEffect || ownEffect || null;
}
