/*
 * Tries the staff's side of the service from outside, through clients that send requests and hold
 * live connections. One service and one staff client serve all the tests, so what a test leaves
 * behind is there for the next. Each test first lets ordinary people or clients do something, then
 * has staff look at it or change it, and checks the effect on both sides.
 */
import { beforeAll, expect, test } from "vitest";
import type { AdminGuild, AdminUser, Dialog, Guild, MetricBucket } from "../../src/core/records";
import { aGuild, newClient, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();
let admin: Client;
beforeAll(async () => void (admin = await running.person("Ада", { staff: true })));

test("staff find an account, change it and block it", async () => {
  // The end lies in the past, so Boris starts without Premium.
  const boris = await running.person("Борис", { subscriptionPremiumUntil: "2020-01-01T00:00:00Z" });
  const guild = await aGuild(boris);
  const live = await boris.connect();
  // Part of the name in mixed case must find him: "бОР" is in "Борис" once case is ignored.
  const [found] = await admin.get<AdminUser[]>(`/admin/users?query=${encodeURIComponent("бОР")}`);
  expect(found).toMatchObject({ id: boris.id, guilds: [{ name: guild.name }], isBlocked: false });
  expect(found).not.toHaveProperty("passwordHash");

  const path = `/admin/users/${boris.id}`;
  // No end is sent, so the old one from 2020 has to be cleared: had it stayed, `hasPremium` would
  // still say no.
  await admin.patch(`${path}/subscription`, { subscriptionPremium: true });
  expect(await boris.get("/auth/me")).toMatchObject({
    subscriptionPremium: true,
    subscriptionPremiumUntil: null,
  });
  expect(await admin.patch(`${path}/coins`, { amount: 25, mode: "add" })).toEqual({
    coinsBalance: 25,
    experiencePoints: 0,
  });
  expect(await admin.patch(`${path}/achievements/betaTester`)).toMatchObject({
    progression: { achievements: [{ key: "betaTester", unlocked: true }] },
  });
  await live.next("user.achievement.awarded");

  const block = { blocked: true, durationHours: 24, reason: "Спам" };
  expect(await admin.patch(`${path}/block`, block)).toMatchObject({
    isBlocked: true,
    blockedReason: "Спам",
  });
  expect(await live.next("user.blocked")).toMatchObject({ reason: "Спам" });
  // The block has to close the connection that was already open, after telling the reason on it.
  await live.ended;
  await expect(boris.get("/guilds")).rejects.toThrow("Учётная запись заблокирована. Причина: Спам");
  await expect(boris.post("/auth/refresh")).rejects.toThrow(/^Учётная запись заблокирована/);
  await expect(boris.connect()).rejects.toThrow(/^Unauthorized$/);
  const forEver = { blocked: true, permanent: true, reason: "Угрозы" };
  // The block for ever replaces the running one of 24 hours. The shorter order sent after it must
  // change nothing: still no end, and still the reason "Угрозы".
  for (const order of [forEver, block]) {
    expect(await admin.patch(`${path}/block`, order)).toMatchObject({
      blockedUntil: null,
      blockedReason: "Угрозы",
    });
  }
  expect(await admin.patch(`${path}/block`, { blocked: false })).toEqual({
    isBlocked: false,
    blockedUntil: null,
    blockedReason: null,
  });
  // The call is itself the check, as it would throw while a block holds.
  await boris.get("/guilds");
});

test("staff look after guilds and read along in chats", async () => {
  const [vera, gleb] = await running.people("Вера", "Глеб");
  const guild = await aGuild(vera);
  const dialog = await vera.post<Dialog>(`/dm/dialog/${gleb.id}`);
  const live = await vera.connect();
  live.emit("dm.send", { dialogId: dialog.id, content: "Тайна", attachmentIds: [] });
  live.emit("message.send", { channelId: guild.mainChannelId, content: "Новость" });
  // Both messages went out over the live connection, without an answer to await; staff must not
  // read before they have been handled.
  await live.settled();

  // The dialog is found by the name of a participant, written here in lower case.
  const query = encodeURIComponent("вера");
  expect(await admin.get(`/admin/chats/dialogs?query=${query}`)).toMatchObject([
    { id: dialog.id, participants: [{}, {}], lastMessage: { content: "Тайна" } },
  ]);
  const written = `/admin/chats/channels/${guild.mainChannelId}/messages?limit=200`;
  // Staff are no member of this guild and read its channel all the same.
  expect(await admin.get(written)).toMatchObject([{ user: { id: vera.id }, content: "Новость" }]);

  expect(await admin.get<AdminGuild[]>(`/admin/guilds?query=${guild.id}`)).toMatchObject([
    { id: guild.id, owner: { id: vera.id }, memberCount: 1, isOfficial: false },
  ]);
  await admin.patch(`/admin/guilds/${guild.id}/official`, { isOfficial: true });
  expect(await vera.get<Guild[]>("/guilds")).toMatchObject([{ isOfficial: true }]);
  await admin.delete(`/admin/guilds/${guild.id}`);
  expect(await vera.get("/guilds")).toEqual([]);
});

test("the system log holds what clients report, the metrics what the service does", async () => {
  const report = { source: "ui", type: "unhandled_promise", url: "", userAgent: "test" };
  for (const level of ["error", "info"]) {
    // "error " and 5000 letters make 5006 characters, of which the log keeps 2000.
    const message = `${level} ${"x".repeat(5000)}`;
    const sent = { ...report, level, message, meta: { guildId: 5 } };
    await newClient(running.origin).post("/telemetry/client", sent);
  }
  // Only one of the two reports has the level "error". The source was sent as "ui", so "UI" also
  // shows that case doesn't count.
  const logs = await admin.get<{ items: { message: string }[] }>(
    "/admin/system-logs?level=error&source=UI&search=x&limit=1",
  );
  expect(logs).toMatchObject({ total: 1, items: [{ context: { meta: { guildId: 5 } } }] });
  expect(logs.items[0]!.message).toHaveLength(2000);
  // A thousand of these would fill the world, or keep the log from being read.
  const deep = JSON.parse(`${"[".repeat(3000)}${"]".repeat(3000)}`) as unknown;
  // The nested brackets make about 6000 characters, well under the 20,000 that `meta` may have, so
  // it is their depth that must be refused. In the second, each sign takes six characters in JSON:
  // 6000 of them become 36,000, though both texts keep within their own limits.
  const tooMuch = [
    { meta: { deep } },
    { stack: "\u0001".repeat(4000), url: "\u0001".repeat(2000) },
  ];
  for (const more of tooMuch) {
    const sent = newClient(running.origin).post("/telemetry/client", {
      ...report,
      level: "info",
      message: "",
      ...more,
    });
    await expect(sent).rejects.toMatchObject({ status: 400 });
  }

  await (await admin.connect()).settled();
  interface Metrics {
    http: Record<string, MetricBucket>;
    ws: { events: Record<string, MetricBucket>; connections: Record<string, number> };
  }
  const { http, ws } = await admin.get<Metrics>("/admin/metrics");
  // Two reports were stored and two refused, which makes 4 calls with 2 errors. Another test that
  // posts here would upset these numbers.
  expect(http["POST /telemetry/client"]).toMatchObject({ count: 4, errors: 2 });
  expect(ws.events["presence.heartbeat"]!.count).toBeGreaterThan(0);
  // Earlier tests may have left connections open, so only the kind is certain, not the number.
  expect(ws.connections).toEqual({ gateway: expect.any(Number) });
  // The answer to a reset already shows the emptied counts, not those from before it.
  expect((await admin.get<Metrics>("/admin/metrics?reset=1")).http).toEqual({});
});
