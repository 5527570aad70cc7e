import { useCallback, useMemo, useState } from "react";
import type { ComponentType, ReactNode } from "react";
import { UserProfileContext } from "../ui/people/userProfileContext";
import type {
  OpenProfile,
  ProfileOpenOptions,
  ProfileSubject,
  UserProfileContextValue,
} from "../ui/people/userProfileContext";

export interface ProfileCardProps extends OpenProfile {
  onClose: () => void;
}

interface UserProfileProviderProps {
  children: ReactNode;
  /** Draws the open profile; without it no profile opens. */
  card?: ComponentType<ProfileCardProps>;
}

/** Lets every screen below it open a user's profile; one profile shows at a time, above everything. */
export function UserProfileProvider({ children, card: Card }: UserProfileProviderProps) {
  const [profile, setProfile] = useState<OpenProfile | null>(null);

  const openProfile = useCallback(
    (user: ProfileSubject | null | undefined, options: ProfileOpenOptions = {}) => {
      if (user) {
        setProfile(toOpenProfile(user, options));
      }
    },
    [],
  );
  const closeProfile = useCallback(() => setProfile(null), []);
  const canOpenProfile = Card !== undefined;
  const value = useMemo<UserProfileContextValue>(
    () => ({ openProfile, canOpenProfile }),
    [openProfile, canOpenProfile],
  );

  return (
    <UserProfileContext value={value}>
      {children}
      {Card && profile && <Card {...profile} onClose={closeProfile} />}
    </UserProfileContext>
  );
}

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
