import { createContext, useContext } from "react";
import type { GuildMember, Id, Role, UserSummary } from "../../core/records";

/** How a profile is opened: the guild and the voice channel that the card may speak of. */
export interface ProfileOpenOptions {
  /** The user's roles in that guild. */
  roles?: Role[] | null;
  /** True unless given as false. */
  hideRoles?: boolean;
  guildId?: Id | null;
  guildName?: string | null;
  guildIsPro?: boolean | null;
  voiceChannelName?: string | null;
  voiceChannelId?: Id | string | null;
}

/** A user, or a member record that carries one. */
export type ProfileSubject = Partial<UserSummary> | Pick<GuildMember, "user">;

export interface OpenProfile extends Required<ProfileOpenOptions> {
  user: ProfileSubject;
  roles: Role[];
}

export interface UserProfileContextValue {
  openProfile: (user: ProfileSubject | null | undefined, options?: ProfileOpenOptions) => void;
  /** False where no card can open; names then don't look pressable. */
  canOpenProfile: boolean;
}

export const UserProfileContext = createContext<UserProfileContextValue>({
  openProfile: () => {},
  canOpenProfile: false,
});

export function useUserProfile(): UserProfileContextValue {
  return useContext(UserProfileContext);
}
