/*
 * Founds a guild through the endpoints and checks the channels and the record it starts with.
 */
import { expect, test } from "vitest";
import type { Channel, Guild } from "../../src/core/records";
import { sharedTestService } from "../testServices";

const running = sharedTestService();

test("a new guild has its first channels", async () => {
  const anna = await running.person("Анна");
  const guild = await anna.post<Guild>("/guilds", { name: "Сад" });
  const channels = await anna.get<Channel[]>(`/channels/${guild.id}`);
  expect(channels.map((channel) => [channel.name, channel.type, channel.category?.name])).toEqual([
    ["общий", "text", "Общее"],
    ["события", "text", "Общее"],
    ["Голосовой", "voice", "Общее"],
  ]);
  // The main channel is the first text channel and the system channel the second; the founder
  // already counts as a member.
  expect(guild).toMatchObject({
    owner: { id: anna.id },
    mainChannelId: channels[0]!.id,
    systemChannelId: channels[1]!.id,
    memberCount: 1,
  });
});
