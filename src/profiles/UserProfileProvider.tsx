/*
 * Holds the one open profile as state and hands `openProfile` down through context. A call fills
 * in the missing options and replaces whatever was open; the card is then drawn after the
 * children, until it is closed or the user's step changes.
 */
import { useCallback, useMemo, useState } from "react";
import type { ComponentType, ReactNode } from "react";
import { UserProfileContext } from "../ui/people/userProfileContext";
import type {
  OpenProfile,
  ProfileOpenOptions,
  ProfileSubject,
  UserProfileContextValue,
} from "../ui/people/userProfileContext";
import { useOwnStep } from "../ui/useOwnStep";
import { UserProfileModal } from "./UserProfileModal";
import type { ProfileCardProps } from "./UserProfileModal";

interface UserProfileProviderProps {
  children: ReactNode;
  /** Draws the open profile. */
  card?: ComponentType<ProfileCardProps>;
}

/** Lets every screen below it open a user's profile; one profile shows at a time, above everything. */
export function UserProfileProvider({
  children,
  card: Card = UserProfileModal,
}: UserProfileProviderProps) {
  const [profile, setProfile] = useState<OpenProfile | null>(null);
  const ownStep = useOwnStep();
  // The step for which the present profile was last checked.
  const [lastStep, setLastStep] = useState(ownStep);
  // It would lie over the page to which he has gone, or gone back.
  if (ownStep !== lastStep) {
    // Set during rendering, so React renders again before it shows anything and the old card never
    // flashes over the new page. Without storing the step the condition would stay true and the
    // rendering would loop.
    setLastStep(ownStep);
    setProfile(null);
  }

  const openProfile = useCallback(
    (user: ProfileSubject | null | undefined, options: ProfileOpenOptions = {}) => {
      // No user means no change: a profile that is open stays open.
      if (user) {
        setProfile(toOpenProfile(user, options));
      }
    },
    [],
  );
  const closeProfile = useCallback(() => setProfile(null), []);
  // Kept the same between renders, so opening or closing a card doesn't render every consumer of
  // the context again.
  const value = useMemo<UserProfileContextValue>(
    () => ({ openProfile, canOpenProfile: true }),
    [openProfile],
  );

  return (
    <UserProfileContext value={value}>
      {children}
      {profile && <Card {...profile} onClose={closeProfile} />}
    </UserProfileContext>
  );
}

/**
 * `??` replaces only null and undefined, so an explicit `hideRoles: false` or an id of 0 is kept.
 */
function toOpenProfile(user: ProfileSubject, options: ProfileOpenOptions): OpenProfile {
  return {
    user,
    roles: options.roles ?? [],
    hideRoles: options.hideRoles ?? true,
    guildId: options.guildId ?? null,
    guildName: options.guildName ?? null,
    guildIsPro: options.guildIsPro ?? null,
    voiceChannelName: options.voiceChannelName ?? null,
    voiceChannelId: options.voiceChannelId ?? null,
  };
}
