/*
 * Follows a voice channel from both ends: who is put in with setVoiceUsers must show up in live
 * messages, the room list and the guild list, and leaving the guild must empty the room again.
 */
import { expect, test } from "vitest";
import type { Channel } from "../../src/core/records";
import { aGuild } from "../testing";
import { sharedTestService } from "../testServices";
import { hostVoice, setVoiceUsers } from "./voiceRooms";

const running = sharedTestService();

test("who sees a voice channel knows who is in it; who goes from the guild goes from there", async () => {
  const { service } = running;
  const [anna, boris] = await running.people("Анна", "Борис");
  const guild = await aGuild(anna, boris);
  const channels = await anna.get<Channel[]>(`/channels/${guild.id}`);
  const channelId = channels.find((channel) => channel.type === "voice")!.id;
  const live = await anna.connect();
  const expelled: [number, number, string][] = [];
  hostVoice(service, { expel: (...told) => void expelled.push(told), refresh() {} });

  const talking = { userId: boris.id, muted: false, deafened: false, outputMuted: false };
  setVoiceUsers(service, channelId, [talking]);
  expect(await live.next("voice.channel.users")).toEqual({
    guildId: guild.id,
    channelId,
    users: [talking],
  });
  // The ids went from none to Boris, so the guild lists are synced at once; a mere change of his
  // mute would not cause this.
  expect(await live.next("guilds.sync")).toEqual({ guildId: guild.id, reason: "voice" });
  expect(await anna.get(`/voice/guild/${guild.id}/users`)).toEqual([
    { channelId, users: [talking] },
  ]);
  expect(await anna.get("/guilds")).toMatchObject([{ voiceUsers: [{ id: boris.id }] }]);

  await boris.post(`/guilds/${guild.id}/leave`, {});
  expect(expelled).toEqual([[channelId, boris.id, "Вы покинули сервер."]]);
  // The host above only notes the call and takes nobody out, so the empty list comes from
  // expelFromVoice setting the remaining users itself.
  expect(await live.next("voice.channel.users")).toMatchObject({ users: [] });
});
