/*
 * Follows what two friends learn of each other over open connections: who is online, with which
 * status and in which game. Anna mostly listens while Boris connects, hides, plays, blocks or
 * leaves. Delays aren't waited for: a spy on service.after catches the callback, and the test runs
 * it by hand. To show that an event was not sent, the tests first let the connections settle and
 * then look through what was received.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { UserProfile } from "../../src/core/records";
import { newClient, PATIENCE_MS, type Client } from "../aService.testing";
import { freshTestService } from "../aServiceForEachTest.testing";

const running = freshTestService();
let anna: Client;
let boris: Client;
// Both are made anew and befriended before each test, as friends are told of each other's
// presence.
beforeEach(async () => {
  [anna, boris] = await running.people("Анна", "Борис");
  const { id } = await anna.post<{ id: number }>("/friends/request", { username: "Борис" });
  await boris.post(`/friends/accept/${id}`);
});

test("friends see who is here, with which status and in which game", async () => {
  const annaHears = await anna.connect();
  const ofBoris = ({ userId }: { userId: number }): boolean => userId === boris.id;
  const game = { name: "Шахматы", application: "chess.exe", details: "", startedAt: "2026-01-01" };
  const borisHears = await boris.connect();
  // Waits until Boris is known to be online before his game is told.
  await annaHears.next("user.online", ofBoris);
  borisHears.emit("presence.activity.set", { activity: game });
  expect(await annaHears.next("user.activity")).toEqual({ userId: boris.id, activity: game });

  const stranger = await (await running.person("Вера")).connect();
  // One id, her own: she has no tie to Boris or Anna.
  expect(await stranger.next("users.online")).toEqual({ userIds: [expect.any(Number)] });

  await boris.patch("/users/me/status", { status: "offline" });
  const hidden = { userId: boris.id, status: "offline" };
  expect(await annaHears.next("user.status")).toEqual(hidden);
  // His own connections hear it as well, so that his other devices show the same status.
  expect(await borisHears.next("user.status")).toEqual(hidden);
  expect(await annaHears.next("user.offline")).toEqual({ userId: boris.id });
  // To a new connection he is missing from the list too, though his socket is still open.
  expect(await (await anna.connect()).next("users.online")).toEqual({ userIds: [anna.id] });
  const lastSeen = () => anna.get<UserProfile>(`/users/${boris.id}`);
  const { lastSeenAt } = await lastSeen();
  borisHears.emit("presence.activity.set", { activity: { ...game, name: "Шашки" } });
  // His connection first: the service has to deal with his message before anything could reach
  // Anna.
  await borisHears.settled();
  await annaHears.settled();
  // The game told while he hides doesn't move the time he was last seen.
  expect(await lastSeen()).toMatchObject({ lastSeenAt });
  expect(annaHears.received.map(({ event }) => event)).not.toContain("user.activity");
  await boris.patch("/users/me/status", { status: "dnd" });
  // The game was kept while he was hidden, and it is told as soon as he shows himself again.
  expect(await annaHears.next("user.activity")).toMatchObject({ activity: { name: "Шашки" } });
  await expect(boris.patch("/users/me/status", { status: "away" })).rejects.toMatchObject({
    status: 400,
  });
});

test("only ten seconds after the last connection is a user gone", async () => {
  // Two connections, so that closing one of them leaves him present.
  const [first, second] = await Promise.all([boris.connect(), boris.connect()]);
  const annaHears = await anna.connect();
  const after = vi.spyOn(running.service, "after");
  first.close();
  second.close();
  // Called once for two closings: the first merely lowers the count of sockets, and the second
  // starts the delay.
  await vi.waitFor(() => expect(after).toHaveBeenCalledOnce(), PATIENCE_MS);
  const [delay, depart] = after.mock.calls[0]!;
  expect(delay).toBe(10_000);
  expect(annaHears.received).not.toContainEqual(expect.objectContaining({ event: "user.offline" }));
  // Runs the end of the delay at once; until then Anna has heard nothing of his leaving.
  depart();
  expect(await annaHears.next("user.offline")).toEqual({ userId: boris.id });
});

test("a game ends with the device on which it was played, though the phone is on", async () => {
  const annaHears = await anna.connect();
  // The second connection plays the phone. It stays open, so Boris himself remains online.
  const [computer] = await Promise.all([boris.connect(), boris.connect()]);
  const game = { name: "Шахматы", application: "chess.exe", details: "", startedAt: "2026-01-01" };
  computer.emit("presence.activity.set", { activity: game });
  expect(await annaHears.next("user.activity")).toMatchObject({ activity: game });
  const after = vi.spyOn(running.service, "after");
  computer.close();
  await vi.waitFor(() => expect(after).toHaveBeenCalledOnce(), PATIENCE_MS);
  // The sole delay started is the one for the game, since the phone keeps the count of sockets
  // above zero.
  const [, end] = after.mock.calls[0]!;
  end();
  expect(await annaHears.next("user.activity")).toEqual({ userId: boris.id, activity: null });
});

test("who is blocked doesn't learn what the other plays", async () => {
  await boris.post(`/dm/dialog/${anna.id}`);
  const [annaHears, borisHears] = await Promise.all([anna.connect(), boris.connect()]);
  const game = { name: "Шахматы", application: "chess.exe", details: "", startedAt: "2026-01-01" };
  borisHears.emit("presence.activity.set", { activity: game });
  expect(await annaHears.next("user.activity")).toMatchObject({ activity: game });
  await boris.post(`/friends/block/${anna.id}`);
  // Blocking takes back the game she already knew of, instead of leaving it on her screen.
  expect(await annaHears.next("user.activity")).toEqual({ userId: boris.id, activity: null });
  borisHears.emit("presence.activity.set", { activity: { ...game, name: "Шашки" } });
  // His own connection is told of the new game too. Once it has arrived there, the service has
  // handled it, and its absence at Anna's means something.
  await borisHears.next<{ activity: typeof game }>(
    "user.activity",
    ({ activity }) => activity.name === "Шашки",
  );
  await annaHears.settled();
  expect(annaHears.received.map(({ event }) => event)).not.toContain("user.activity");
  const { activities } = await (
    await anna.connect()
  ).next<{ activities: { userId: number }[] }>("users.activity");
  // The list sent on connecting leaves Boris out as well, so a reload doesn't reveal his game.
  expect(activities.map(({ userId }) => userId)).toEqual([anna.id]);
});

test("the gateway goes by the cookies and ends with the session", async () => {
  // A new client has no cookies; the next one has Anna's but comes from a foreign origin.
  await expect(newClient(running.origin).connect()).rejects.toThrow(/^Unauthorized$/);
  await expect(anna.connect("https://elsewhere.example")).rejects.toThrow(/^Unauthorized$/);
  const connection = await anna.connect(running.origin);
  await anna.post("/auth/logout");
  // Logging out closes a connection that was already open, and doesn't just prevent new ones.
  await connection.ended;
});

test("connections are reminded to renew the session before its cookie ends", async () => {
  // The session was made before this at the real time, so its cookie now seems 14.5 minutes old.
  // Only Date is replaced: real timers go on, and the sockets need them.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 14.5 * 60_000 });
  const connection = await anna.connect();
  expect(await connection.next("auth.refreshRequired")).toBeUndefined();
});
