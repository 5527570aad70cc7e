import type { Id } from "../records";
import { apiClient } from "./apiClient";

/** Who is in a voice channel; some services give bare ids. */
export interface VoiceChannelUsers {
  channelId: Id;
  users?: ({ userId?: Id; id?: Id; muted?: boolean; deafened?: boolean } | Id)[] | null;
  userIds?: Id[] | null;
}

/** Only the voice channels with people in them. */
export async function getGuildVoiceUsers(guildId: Id): Promise<VoiceChannelUsers[]> {
  return (await apiClient.get<VoiceChannelUsers[]>(`/voice/guild/${guildId}/users`)).data;
}
