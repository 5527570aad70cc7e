/*
 * Checks the friendship store together with the real friends store, over a fake service and a fake
 * gateway. Each test sets the service's answers, opens a card for user 3 and compares the state
 * that results. Gateway events stand for changes made elsewhere, and settled lets the pending
 * replies arrive before anything is expected. Answers must be set before the request that reads
 * them.
 */
import { beforeEach, expect, test } from "vitest";
import { settled } from "../core/aClock.testing";
import { fakeService, refused } from "../core/api/fakeService.testing";
import type { FakeService } from "../core/api/fakeService.testing";
import { aGateway } from "../core/gateway/aGateway.testing";
import { createFriends } from "../core/people/friendsStore";
import { createFriendship } from "./friendshipStore";

/**
 * These names are the keys of the fake service's answers: the method, a space and the path.
 */
const LIST = "GET /friends/list";
const INCOMING = "GET /friends/incoming";
const OUTGOING = "GET /friends/outgoing";
const boris = { id: 3, username: "Борис" };
/**
 * User 7 is the signed-in side in both requests. The ids 20 and 21 differ so that a test can tell
 * which request was taken.
 */
const fromBoris = { id: 20, fromUser: boris, toUser: { id: 7 } };
const toBoris = { id: 21, fromUser: { id: 7 }, toUser: boris };

let service: FakeService;
let world: ReturnType<typeof aGateway>;

// New for each test, since the tests overwrite answers. With all three lists empty the friendship
// is "none".
beforeEach(() => {
  service = fakeService({ [LIST]: [], [INCOMING]: [], [OUTGOING]: [] });
  world = aGateway();
});

/** The card of Борис, after its first reading. */
async function openCard() {
  const friends = createFriends(world.gateway);
  // The shared list is started first, as the card follows its changes and reads it through the
  // same store.
  friends.getState().start();
  const card = createFriendship(3, friends);
  const end = card.getState().start();
  await settled();
  // The value is a function, so each call gives the state of that moment and not the one after
  // opening.
  return { value: card.getState, end };
}

// The rows fix the precedence: a friend counts before an incoming request, and an incoming one
// before an outgoing one. In the third row both requests exist and 20 wins over 21.
test.each([
  [{}, { state: "none" }],
  [{ [OUTGOING]: [toBoris] }, { state: "outgoing", requestId: 21 }],
  [
    { [OUTGOING]: [toBoris], [INCOMING]: [fromBoris] },
    { state: "incoming", requestId: 20 },
  ],
  [{ [INCOMING]: [fromBoris], [LIST]: [boris] }, { state: "friend" }],
])("with %j the card says %j", async (answers, friendship) => {
  Object.assign(service.answers, answers);
  expect((await openCard()).value().friendship).toEqual(friendship);
});

test("a request is made once, and its acceptance is seen without opening the card anew", async () => {
  service.answers["POST /friends/request"] = { id: 21 };
  const { value, end } = await openCard();
  // Not awaited yet, so the store is still busy when the second call comes, and that call returns
  // without sending anything.
  const first = value().addFriend("Борис");
  void value().addFriend("Борис");
  await first;
  expect(service.asked.filter((line) => line.startsWith("POST"))).toHaveLength(1);
  expect(value().friendship).toEqual({ state: "outgoing", requestId: 21 });

  // The list changes before the event, because the event makes the friends store read it again;
  // the new list then makes the card read too.
  service.answers[LIST] = [boris];
  world.receive("friends.request.accepted");
  await settled();
  expect(value().friendship).toEqual({ state: "friend" });
  // After this the removal of the friend still reaches the shared list, but the card no longer
  // follows it and keeps its last state.
  end();
  service.answers[LIST] = [];
  world.receive("friends.friend.removed");
  await settled();
  expect(value().friendship, "the card has gone").toEqual({ state: "friend" });
});

test("a refusal leaves the question open and says why", async () => {
  // The request's id 20 returns in the two paths below, since accepting and declining send the id
  // that the card has read.
  service.answers[INCOMING] = [fromBoris];
  service.answers["POST /friends/accept/20"] = refused(409, "Заявка уже отозвана.");
  // An empty message makes the store fall back to its own sentence; the 409 above brings one,
  // which is shown as it is.
  service.answers["POST /friends/reject/20"] = refused(400, "");
  const { value } = await openCard();
  await value().acceptFriend();
  // The state stays "incoming" after the refusal; otherwise the answers that follow would find no
  // request and do nothing.
  expect(value()).toMatchObject({
    error: "Заявка уже отозвана.",
    friendship: { state: "incoming" },
  });
  await value().declineFriend();
  expect(value()).toMatchObject({ error: "Не удалось отклонить запрос.", busy: false });
  // The refusal is replaced by a success, and the new attempt also clears the error left by the
  // last one.
  service.answers["POST /friends/accept/20"] = undefined;
  await value().acceptFriend();
  expect(value()).toMatchObject({ error: null, friendship: { state: "friend" } });
});

// If any part of the reading fails, the state becomes "none" and not null, so the button for
// adding a friend appears beside the error. The last row shows that the list's own message is
// preferred to the general one.
test.each([
  [OUTGOING, "", "Не удалось загрузить статус друзей."],
  [LIST, "", "Не удалось загрузить статус друзей."],
  [LIST, "Друзья недоступны до утра.", "Друзья недоступны до утра."],
])("%s refused with '%s' leaves the way open to ask", async (request, message, error) => {
  service.answers[request] = refused(502, message);
  const card = (await openCard()).value();
  expect(card).toMatchObject({ friendship: { state: "none" }, error });
});
