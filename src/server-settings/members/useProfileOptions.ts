/*
 * Builds the options for opening a member's profile from the entry's roles and the open guild.
 * Without an entry the roles are empty, and without a guild its fields are undefined.
 */
import { useMemo } from "react";
import type { ProfileOpenOptions } from "../../ui/people/userProfileContext";
import { useOpenGuild } from "../serverSettings";
import type { MemberEntry } from "./memberEntries";

/** A member's card tells what he is in this guild. */
export function useProfileOptions(entry: MemberEntry | undefined): ProfileOpenOptions {
  const guild = useOpenGuild((page) => page.guild);
  // The same object is kept until the entry or the guild changes.
  return useMemo(
    () => ({
      roles: [...(entry?.roles ?? [])],
      hideRoles: false,
      guildId: guild?.id,
      guildName: guild?.name,
      guildIsPro: guild?.isPro,
    }),
    [entry, guild],
  );
}
