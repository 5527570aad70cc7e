import type { GuildMessage } from "../core/records";

/** For tests: a message of a guild's channel. */
export function aMessage(fields: Partial<GuildMessage> = {}): GuildMessage {
  return {
    id: 1,
    channelId: 5,
    guildId: 3,
    author: { id: 7, username: "alpha" },
    content: "Привет",
    createdAt: "2024-03-05T12:00:00.000Z",
    ...fields,
  };
}
