import { afterAll, beforeAll, expect, test } from "vitest";
import type { Channel, Guild } from "../../src/core/records";
import { startTestService, type TestService } from "../testing";
import { hostVoice, setVoiceUsers } from "./voiceRooms";

let running: TestService;
beforeAll(async () => {
  running = await startTestService();
});
afterAll(() => running.close());

test("who sees a voice channel knows who is in it; who goes from the guild goes from there", async () => {
  const { service } = running;
  const anna = await running.person("Анна");
  const guild = await anna.post<Guild>("/guilds", { name: "Сад" });
  const channels = await anna.get<Channel[]>(`/channels/${guild.id}`);
  const channelId = channels.find((channel) => channel.type === "voice")!.id;
  const boris = await running.person("Борис");
  const { code } = await anna.post<{ code: string }>(`/invites/${guild.id}/create`, {});
  await boris.post(`/invites/join/${code}`);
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
  expect(await live.next("guilds.sync")).toEqual({ guildId: guild.id, reason: "voice" });
  expect(await anna.get(`/voice/guild/${guild.id}/users`)).toEqual([
    { channelId, users: [talking] },
  ]);
  expect(await anna.get("/guilds")).toMatchObject([{ voiceUsers: [{ id: boris.id }] }]);

  await boris.post(`/guilds/${guild.id}/leave`, {});
  expect(expelled).toEqual([[channelId, boris.id, "Вы покинули сервер."]]);
  expect(await live.next("voice.channel.users")).toMatchObject({ users: [] });
});
