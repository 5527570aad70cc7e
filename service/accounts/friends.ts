/*
 * Keeps friendships and open requests in two tables and tells both people of changes to them
 * through the gateway. A request row lives until it is accepted, rejected, or dropped by a block
 * or a deleted account; accepting puts a friendship row in its place. The routes work out who is
 * calling, whereas askForFriendship and acceptFriendship take bare ids and leave that check to
 * their caller. Blocks are stored by another module, but are set and lifted here.
 */
import type { FriendRequest, Id, Time } from "../../src/core/records";
import type { Api, Call } from "../kernel/api";
import { aShortText } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import { inMemory, type Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { blocks, isBlockedBy } from "./blocks";
import { greet } from "./presence";
import { summaryById, userByName, users } from "./users";

/**
 * One row stands for both directions, and the order of the two ids means nothing, so lookups have
 * to try both.
 */
interface Friendship {
  id: Id;
  userIds: [Id, Id];
}
interface RequestRow {
  id: Id;
  fromId: Id;
  toId: Id;
  createdAt: Time;
}

const friendships = defineTable<Friendship>("friendships");
const requests = defineTable<RequestRow>("friendRequests");

const NOBODY = "Пользователь не найден.";
/** Nobody's name is longer. */
const username = aShortText(100, NOBODY);

type BlockListener = (byId: Id, userId: Id) => void;
const blockListeners = inMemory(() => new Set<BlockListener>());

export const friends = {
  endpoints({ signedIn }: Api): void {
    signedIn.get("/friends/list", ({ service, user }) =>
      friendIds(service, user.id)
        .map((id) => summaryById(service, id))
        .sort((a, b) => a.username.localeCompare(b.username, "ru")),
    );
    signedIn.get("/friends/incoming", ({ service, user }) =>
      requestList(service, (request) => request.toId === user.id),
    );
    signedIn.get("/friends/outgoing", ({ service, user }) =>
      requestList(service, (request) => request.fromId === user.id),
    );
    signedIn.post("/friends/request", { username }, ({ service, user, body }) => {
      const other = userByName(service, body.username);
      if (!other) throw refuse.unknown(NOBODY);
      return { id: askForFriendship(service, user.id, other.id) };
    });

    signedIn.post("/friends/accept/:requestId", (call) => {
      const request = requestTo(call);
      acceptFriendship(call.service, request.id);
    });
    signedIn.post("/friends/reject/:requestId", (call) => {
      // The ids are taken out before the row is deleted, since both people are still to be told.
      const { id, fromId, toId } = requestTo(call);
      requests(call.service).delete(id);
      call.service.gateway.toUsers([fromId, toId], "friends.request.rejected", { requestId: id });
    });

    signedIn.delete("/friends/:userId", ({ service, user, id }) => {
      if (!unfriend(service, user.id, id("userId"))) throw refuse.unknown();
    });
    signedIn.post("/friends/block/:userId", ({ service, user, id }) => {
      const other = found(users(service).get(id("userId")));
      if (other === user) throw refuse.input("Нельзя заблокировать самого себя.");
      // A block ends the friendship and the requests in both directions. Neither step minds if
      // there was nothing to end.
      unfriend(service, user.id, other.id);
      dropRequests(service, user.id, other.id);
      // Blocking again adds no second row and sends no second event.
      if (!isBlockedBy(service, user.id, other.id)) {
        blocks(service).insert({ byId: user.id, userId: other.id });
        service.gateway.toUser(other.id, "user.activity", { userId: user.id, activity: null });
      }
      // Runs for a repeated block as well, so a listener must cope with hearing of the same pair
      // again.
      for (const listener of blockListeners(service)) listener(user.id, other.id);
    });
  },
  circle: friendIds,
  // Goes through unfriend and dropRequests rather than deleting rows directly, so that the other
  // side is told. Blocks go silently, whichever side set them.
  accountDeleted(service: Service, userId: Id): void {
    for (const id of friendIds(service, userId)) unfriend(service, userId, id);
    for (const { fromId, toId } of requests(service).all()) {
      if (fromId === userId || toId === userId) dropRequests(service, fromId, toId);
    }
    blocks(service).deleteWhere((block) => block.byId === userId || block.userId === userId);
  },
};

export function friendIds(service: Service, userId: Id): Id[] {
  return friendships(service)
    .filter(({ userIds }) => userIds.includes(userId))
    .map(({ userIds: [a, b] }) => (a === userId ? b : a));
}

/** For what two people are just doing together, and what ends when one blocks the other. */
export function onBlocked(service: Service, listener: BlockListener): void {
  blockListeners(service).add(listener);
}

/**
 * Returns the id of the new request. The checks run from the person to the pair: oneself, a block
 * by the other side, an existing friendship, an open request. A refusal at any of them leaves no
 * request behind, though the caller's own block is gone by then.
 */
export function askForFriendship(service: Service, fromId: Id, toId: Id): Id {
  const { gateway } = service;
  if (fromId === toId) throw refuse.input("Нельзя добавить в друзья самого себя.");
  // First of all, or two who have blocked each other could never make up.
  blocks(service).deleteWhere((block) => block.byId === fromId && block.userId === toId);
  if (isBlockedBy(service, toId, fromId)) {
    throw refuse.right("Пользователь не принимает от вас запросы.");
  }
  if (friendIds(service, fromId).includes(toId)) throw refuse.conflict("Вы уже друзья.");
  // One row is enough to look at, because a request in either direction bars the next one.
  const [asked] = requestsBetween(service, fromId, toId);
  if (asked?.fromId === fromId) throw refuse.conflict("Запрос уже отправлен.");
  if (asked) throw refuse.conflict("Этот пользователь уже ждёт вашего ответа.");
  const row = requests(service).insert({ fromId, toId, createdAt: isoNow(service) });
  const request = requestRecord(service, row);
  gateway.toUser(toId, "friends.request.incoming", { request });
  gateway.toUser(fromId, "friends.request.outgoing", { request });
  return row.id;
}

/**
 * Doesn't check who accepts; the route does so with requestTo. The friendship is stored before
 * anybody is told, so a client that reloads its list on the event finds the new friend there.
 */
export function acceptFriendship(service: Service, requestId: Id): void {
  const { gateway } = service;
  const row = found(requests(service).get(requestId));
  const userIds: [Id, Id] = [row.fromId, row.toId];
  requests(service).delete(requestId);
  friendships(service).insert({ userIds });
  // The row is no longer in the table, but the copy in hand still names both people.
  gateway.toUsers(userIds, "friends.request.accepted", { request: requestRecord(service, row) });
  gateway.toUsers(userIds, "friends.sync", {});
  greet(service, userIds);
}

/** Whether they were friends. */
function unfriend(service: Service, userId: Id, otherId: Id): boolean {
  const table = friendships(service);
  const row = table.find(
    ({ userIds: [a, b] }) => (a === userId && b === otherId) || (a === otherId && b === userId),
  );
  if (!row) return false;
  table.delete(row.id);
  // Each side gets the id of the other one, so the two events differ.
  service.gateway.toUser(userId, "friends.friend.removed", { userId: otherId });
  service.gateway.toUser(otherId, "friends.friend.removed", { userId });
  return true;
}

function dropRequests(service: Service, userId: Id, otherId: Id): void {
  for (const { id } of requestsBetween(service, userId, otherId)) {
    requests(service).delete(id);
    service.gateway.toUsers([userId, otherId], "friends.request.rejected", { requestId: id });
  }
}

function requestsBetween(service: Service, a: Id, b: Id): RequestRow[] {
  return requests(service).filter(
    ({ fromId, toId }) => (fromId === a && toId === b) || (fromId === b && toId === a),
  );
}

/** The request of the path, for the one who was asked. */
function requestTo({ service, user, id }: Call): RequestRow {
  const request = requests(service).get(id("requestId"));
  // An unknown id and a request meant for somebody else both become null, so the caller can't tell
  // whether the id exists.
  return found(request?.toId === user.id ? request : null);
}

/**
 * Turns the table's order round, which puts later rows first.
 */
function requestList(service: Service, matches: (row: RequestRow) => boolean): FriendRequest[] {
  return requests(service)
    .filter(matches)
    .reverse()
    .map((row) => requestRecord(service, row));
}

function requestRecord(service: Service, { id, fromId, toId }: RequestRow): FriendRequest {
  return { id, fromUser: summaryById(service, fromId), toUser: summaryById(service, toId) };
}
