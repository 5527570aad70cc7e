/*
 * Drives the friends store with a fake service and a fake gateway, and checks when it asks for the
 * list and what it then shows. A test sets the service's next answer, sends an event or calls the
 * store, and lets the pending promises settle before it looks. `service.asked` records the
 * requests, so a needless one is noticed as well as a lost one.
 */
import { beforeEach, expect, test } from "vitest";
import { settled } from "../aClock.testing";
import { fakeService, refused } from "../api/fakeService.testing";
import type { FakeService } from "../api/fakeService.testing";
import { aGateway } from "../gateway/aGateway.testing";
import { createFriends } from "./friendsStore";

const LIST = "GET /friends/list";
const boris = { id: 2, username: "Борис" };
const vera = { id: 3, username: "Вера" };

let service: FakeService;
let world: ReturnType<typeof aGateway>;
let friends: ReturnType<typeof createFriends>;
const load = () => friends.getState().load();
const reload = async () => {
  friends.getState().reload();
  await settled();
};
const names = () => friends.getState().friends.map(({ username }) => username);

beforeEach(() => {
  service = fakeService({ [LIST]: [boris] });
  world = aGateway();
  friends = createFriends(world.gateway);
  // Vitest calls the returned function after the test, which ends the following of this gateway.
  return friends.getState().start();
});

test("the list is asked for when somebody wants it, once, and then follows the events", async () => {
  world.receive("friends.sync");
  await settled();
  expect(service.asked, "nobody wants it yet").toEqual([]);
  // Two calls at the same time share one request, and a third, after the answer, needs none.
  await Promise.all([load(), load()]);
  await load();
  expect([service.asked, names()]).toEqual([[LIST], ["Борис"]]);

  // A sync whose only reason is "voice" leaves the list alone; one without reasons, as below,
  // reloads it.
  world.receive("friends.sync", { reason: "voice" });
  await settled();
  expect(service.asked).toHaveLength(1);
  service.answers[LIST] = [boris, vera];
  world.receive("friends.sync");
  await settled();
  expect(names()).toEqual(["Борис", "Вера"]);
  for (const [people, when] of [
    [[vera], "before the first connection"],
    [[boris], "during a cut"],
  ] as const) {
    // The list changes while no event can arrive, so only the reload on `connect` can bring the
    // new one.
    service.answers[LIST] = people;
    world.connect();
    await settled();
    expect([when, names()]).toEqual([when, [people[0].username]]);
    world.disconnect();
  }
});

test("a change during a request is not lost", async () => {
  let answer = (_list: unknown): void => {};
  // Keeps the request open until the test calls `answer`.
  service.answers[LIST] = () => new Promise((resolve) => (answer = resolve));
  const loaded = load();
  await settled();
  world.receive("friends.request.accepted");
  world.receive("friends.sync");
  // The open request still answers with the old list; only a second one can get this.
  service.answers[LIST] = [boris, vera];
  answer([boris]);
  await loaded;
  expect(names()).toEqual(["Борис", "Вера"]);
  // One request for `load` and one for both events together.
  expect(service.asked).toHaveLength(2);
  expect(friends.getState().loading).toBe(false);
});

test("a failure keeps what is known, says why, and is tried again", async () => {
  service.answers[LIST] = refused(500, "Сервис занят.");
  await load();
  expect(friends.getState()).toMatchObject({
    isLoaded: false,
    failure: { message: "Сервис занят." },
  });
  service.answers[LIST] = [boris];
  // A failed first load leaves `isLoaded` false, so `load` asks again.
  await load();
  service.answers[LIST] = refused(502, "<html>");
  await reload();
  expect(names()).toEqual(["Борис"]);
  // An object with a null message is still a failure; null alone would mean that there is none.
  expect(friends.getState().failure).toEqual({ message: null });
});
