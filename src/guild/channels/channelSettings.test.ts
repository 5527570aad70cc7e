/*
 * Checks how a channel is switched between public and private, against a fake service that answers
 * the permission requests. The cases follow the list of overrides from loading through the switch
 * to the body that is sent. They also cover a failed load, a refused save, and the question put to
 * a user who would lose sight of the channel.
 */
import { expect, test } from "vitest";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { createChannelSettings } from "./channelSettings";

const EVERYONE = 1;
const row = (roleId: number, deny: string[], allow: string[] = []) => ({ roleId, allow, deny });

/** The settings of a channel whose overrides are these, and what they were sent as. */
async function openSettings(
  type: "text" | "voice",
  overrides: unknown,
  ownRoleIds: number[] | null = null,
) {
  // The answers stay open to change: a test replaces one between two calls to play what others did
  // meanwhile, or to let a request fail.
  const service = fakeService({ "GET /channels/5/permissions": overrides });
  const settings = createChannelSettings({
    channel: { id: 5, type },
    everyoneId: EVERYONE,
    ownRoleIds: () => ownRoleIds,
  });
  await settings.getState().load();
  // Reading requests carry no body, so what remains are the saves, in the order they were sent.
  const sent = () => service.bodies.filter((body) => body !== undefined);
  return { service, sent, now: settings.getState };
}

test("a channel is made private by what its kind needs, and all else stays, also what others change meanwhile", async () => {
  const rows = [
    { role: { id: EVERYONE }, allow: ["mention.roles"], deny: ["channel.view", "voice.video"] },
    row(7, [], ["channel.view"]),
  ];
  const { service, now, sent } = await openSettings("text", rows);
  // Of the two keys a text channel needs denied, only "channel.view" is, so it does not count as
  // private yet.
  expect(now().isPrivate).toBe(false);
  await now().togglePrivacy();
  expect(now()).toMatchObject({ isPrivate: true, notice: "Настройки сохранены" });
  const others = row(7, [], ["channel.view"]);
  // The denial that has nothing to do with privacy comes first, then the two keys that were added.
  // toEqual compares the order too.
  const asPrivate = ["voice.video", "channel.view", "message.send"];
  const newcomer = row(8, ["message.send"]);
  // Between the two switches role 7 has vanished and role 8 has appeared. The second save has to
  // be built from this list and not from the one loaded at the start, or it would bring role 7
  // back and drop role 8.
  service.answers["GET /channels/5/permissions"] = [newcomer, row(EVERYONE, asPrivate)];
  await now().togglePrivacy();
  expect(sent()).toEqual([
    { overrides: [others, row(EVERYONE, asPrivate, ["mention.roles"])] },
    { overrides: [newcomer, row(EVERYONE, ["voice.video"])] },
  ]);
});

// All three voice keys are denied, so the channel starts out private. Opening it removes them,
// which leaves the row with nothing allowed and nothing denied, and it is dropped from the list.
test("a role without overrides of its own is not sent", async () => {
  const { now, sent } = await openSettings("voice", [
    row(EVERYONE, ["channel.view", "voice.connect", "voice.speak"]),
  ]);
  expect(now().isPrivate).toBe(true);
  await now().togglePrivacy();
  expect(sent()).toEqual([{ overrides: [] }]);
});

test("nothing can be switched before the service has told how the channel is", async () => {
  const { service, now, sent } = await openSettings("text", refused(500, ""));
  // isPrivate is still null after the failed load, so this returns before any request and the
  // error of the load stays in place.
  await now().togglePrivacy();
  expect(now()).toMatchObject({ isPrivate: null, error: "Не удалось загрузить настройки канала." });
  expect(sent()).toEqual([]);
  // An empty list is a valid answer: without a row for everyone the channel is public, and from
  // here on it can be switched.
  service.answers["GET /channels/5/permissions"] = [];
  await now().load();
  service.answers["PATCH /channels/5/permissions"] = refused(403, "Недостаточно прав.");
  await now().togglePrivacy();
  expect(now()).toMatchObject({ isPrivate: false, error: "Недостаточно прав." });
});

test("who would hide the channel from himself is asked before anything is sent", async () => {
  // The user has role 8, but only role 7 is explicitly allowed to view the channel, so denying it
  // to everyone would shut him out.
  const { now, sent } = await openSettings("text", [row(7, [], ["channel.view"])], [8]);
  await now().togglePrivacy();
  expect([sent(), now().isAsking, now().isPrivate]).toEqual([[], true, false]);
  now().closeQuestion();
  expect(now().isAsking).toBe(false);
  await now().togglePrivacy({ isSure: true });
  expect([sent().length, now().isPrivate]).toEqual([1, true]);

  // The same switch by a holder of role 7 goes through at once, since the permission of that role
  // outweighs what is denied to everyone.
  const moderator = await openSettings("text", [row(7, [], ["channel.view"])], [7]);
  await moderator.now().togglePrivacy();
  expect(moderator.now()).toMatchObject({ isAsking: false, isPrivate: true });
});
