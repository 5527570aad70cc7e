/*
 * Gives a function that gathers what the guild's stores know of a user and hands it to the profile
 * card.
 */
import type { Id } from "../../core/records";
import { useUserProfile } from "../../ui/people/userProfileContext";
import { useGuildPage } from "../page/guildPageContext";

/** Opens a member's card, with his roles and the voice channel that he sits in. */
export function useMemberProfile(): (userId: Id) => void {
  const { guild, maps } = useGuildPage();
  const { openProfile } = useUserProfile();
  return (userId) => {
    // Read at the moment of the call, so the card gets current data and the component doesn't
    // render again when the maps change.
    const { guildId, guild: record } = guild.getState();
    const { memberByUserId, memberMetaById, voiceChannelByUserId } = maps.getState();
    // Somebody without a member record still gets a card, by his id alone.
    openProfile(memberByUserId.get(userId) ?? { id: userId }, {
      roles: [...(memberMetaById.get(userId)?.roles ?? [])],
      hideRoles: false,
      guildId,
      guildName: record?.name,
      guildIsPro: record?.isPro,
      voiceChannelId: voiceChannelByUserId.get(userId)?.channelId,
      voiceChannelName: voiceChannelByUserId.get(userId)?.channelName,
    });
  };
}
