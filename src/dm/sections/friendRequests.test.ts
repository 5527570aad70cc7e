/*
 * Tests the friend request store against a fake service and a fake gateway. Before each test the
 * store is started and its first read is allowed to finish, so every test begins with requests 2
 * and 1 incoming and 3 outgoing. The tests then change the service's answers or send gateway
 * events, and compare the ids left on each side.
 */
import { beforeEach, expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { FriendRequest } from "../../core/records";
import { createFriendRequests } from "./friendRequests";

let service: FakeService;
let world: ReturnType<typeof aGateway>;
let requests: ReturnType<typeof createFriendRequests>;
let friendsRead: number;

const ira = { id: 7, username: "Ира" };
const aRequest = (id: number, username = `u${id}`): FriendRequest => ({
  id,
  fromUser: { id: 100 + id, username },
  toUser: ira,
});
const state = () => requests.getState();
/**
 * The ids as a pair, incoming first, in the order shown to the user.
 */
const waiting = () => [state().incoming, state().outgoing].map((list) => list.map(({ id }) => id));

beforeEach(async () => {
  service = fakeService({
    "GET /friends/incoming": [aRequest(2), aRequest(1)],
    "GET /friends/outgoing": [aRequest(3)],
  });
  world = aGateway();
  friendsRead = 0;
  requests = createFriendRequests({
    gateway: world.gateway,
    friends: { getState: () => ({ reload: () => void (friendsRead += 1) }) },
  });
  // Returned below, so vitest calls it after the test and the listening ends.
  const end = state().start();
  await settled();
  return end;
});

test("requests come and go as the service tells", () => {
  expect(waiting()).toEqual([[2, 1], [3]]);
  // Request 1 is already listed, so it is renewed in its place; 4 is new and goes to the front,
  // giving 4, 2, 1 until 2 is rejected.
  world.receive("friends.request.incoming", { request: aRequest(1, "Борис") });
  world.receive("friends.request.incoming", { request: aRequest(4) });
  world.receive("friends.request.accepted", { request: aRequest(3) });
  world.receive("friends.request.rejected", { requestId: 2 });
  expect(waiting()).toEqual([[4, 1], []]);
  expect(state().incoming[1]?.fromUser.username).toBe("Борис");
});

test("a request is answered once, and stays when the answer is refused", async () => {
  // Takes the resolver of the pending reply, so the test decides when the service answers.
  let answer = (_reply?: unknown): void => {};
  service.answers["POST /friends/accept/1"] = () => new Promise((resolve) => (answer = resolve));
  service.answers["POST /friends/reject/2"] = refused(409, "Уже отвечено.");
  // Drops what the setup asked for, leaving only the answers to be counted.
  service.asked.length = 0;
  // The second call comes while the first is pending and must send nothing, as the list of asked
  // addresses shows at the end.
  void state().accept(1);
  void state().accept(1);
  await settled();
  expect([...state().answering]).toEqual([1]);
  await state().reject(2);
  expect(state().answerError).toBe("Уже отвечено.");
  answer();
  await settled();
  expect([waiting(), friendsRead]).toEqual([[[2], [3]], 1]);
  expect(service.asked).toEqual(["POST /friends/accept/1", "POST /friends/reject/2"]);
});

test("a request that was accepted without an answer counts as accepted", async () => {
  service.answers["POST /friends/accept/1"] = () => Promise.reject(new Error("cut"));
  // The sender of request 1 has id 101; finding it among the friends proves the acceptance
  // although the reply was lost.
  service.answers["GET /friends/list"] = [aRequest(1).fromUser];
  await state().accept(1);
  expect([waiting(), state().answerError]).toEqual([[[2], [3]], null]);
});

test("what came before the gateway stood is not lost", async () => {
  service.answers["GET /friends/incoming"] = [aRequest(5)];
  world.connect();
  await settled();
  expect(waiting()).toEqual([[5], [3]]);
});

test("what came while the lists were read is not lost", async () => {
  let answer = (_list?: unknown): void => {};
  service.answers["GET /friends/incoming"] = () => new Promise((resolve) => (answer = resolve));
  state().reload();
  await settled();
  // The first read is still pending and will answer without 5; only reads begun from here on see
  // it.
  service.answers["GET /friends/incoming"] = [aRequest(5), aRequest(1)];
  world.receive("friends.request.incoming", { request: aRequest(5) });
  answer([aRequest(1)]);
  await settled();
  expect(waiting()).toEqual([[5, 1], [3]]);
});
