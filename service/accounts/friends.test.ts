/*
 * Plays the life of a friendship through the HTTP routes of a running service, with what each side
 * hears over its socket. Both tests share one service, so they open accounts under different
 * names. Refusals are told apart by their status.
 */
import { expect, test } from "vitest";
import type { FriendRequest, UserSummary } from "../../src/core/records";
import type { Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

const ask = (from: Client, username: string) =>
  from.post<{ id: number }>("/friends/request", { username });
const friendsOf = async (client: Client) =>
  (await client.get<UserSummary[]>("/friends/list")).map((friend) => friend.username);

test("a request is answered by the one who was asked, and both hear of it", async () => {
  const [anna, boris, vera] = await running.people("Анна", "Борис", "Вера");
  // Both connect before anything is asked, because a connection collects events from its opening
  // on.
  const [annaHears, borisHears] = await Promise.all([anna.connect(), boris.connect()]);
  await expect(ask(anna, "Никто")).rejects.toMatchObject({
    status: 404,
    message: "Пользователь не найден.",
  });
  await expect(ask(anna, "анна")).rejects.toMatchObject({ status: 400 });

  // Spaces around the name and its case don't matter.
  const { id } = await ask(anna, " борис ");
  const request = { id, fromUser: { username: "Анна" }, toUser: { username: "Борис" } };
  expect(await borisHears.next("friends.request.incoming")).toMatchObject({ request });
  expect(await annaHears.next("friends.request.outgoing")).toMatchObject({ request });
  expect(await boris.get<FriendRequest[]>("/friends/incoming")).toMatchObject([request]);
  // Anna's open request also bars one in the other direction.
  await expect(ask(boris, "Анна")).rejects.toMatchObject({ status: 409 });

  // Neither the sender nor an outsider can accept, and both get the same answer as for an unknown
  // request.
  for (const stranger of [anna, vera]) {
    await expect(stranger.post(`/friends/accept/${id}`)).rejects.toMatchObject({ status: 404 });
  }
  await boris.post(`/friends/accept/${id}`);
  expect(await annaHears.next("friends.request.accepted")).toMatchObject({ request });
  await annaHears.next("friends.sync");
  // The filter passes over online events that don't name Boris.
  await annaHears.next<{ userIds: number[] }>("users.online", ({ userIds }) =>
    userIds.includes(boris.id),
  );
  await expect(anna.delete(`/friends/${anna.id}`)).rejects.toMatchObject({ status: 404 });
  expect(await friendsOf(anna)).toEqual(["Борис"]);
  expect(await anna.get("/friends/outgoing")).toEqual([]);
  await expect(ask(anna, "Борис")).rejects.toMatchObject({ status: 409 });

  await anna.delete(`/friends/${boris.id}`);
  expect(await borisHears.next("friends.friend.removed")).toEqual({ userId: anna.id });
  expect(await friendsOf(boris)).toEqual([]);
});

test("whoever is blocked can't ask again until the other side does", async () => {
  const [gleb, dina] = await running.people("Глеб", "Дина");
  await ask(gleb, "Дина");
  await dina.post(`/friends/block/${gleb.id}`);
  // The block has also removed the request that was waiting.
  expect(await gleb.get("/friends/outgoing")).toEqual([]);
  await expect(ask(gleb, "Дина")).rejects.toMatchObject({ status: 403 });
  await gleb.post(`/friends/block/${dina.id}`);
  // Dina's attempt is refused because Gleb blocks her, yet it has already lifted her own block on
  // him. That is why Gleb's next request, which lifts his, goes through.
  await expect(ask(dina, "Глеб")).rejects.toMatchObject({ status: 403 });
  await ask(gleb, "Дина");
});
