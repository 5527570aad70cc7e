/*
 * Checks the home page without rendering it: its store against a fake service, gateway and clock,
 * and the plain functions for calls, notices, contacts and servers by their results. The first
 * group opens a whole page through openHome and then sends it events. The tests after it build a
 * quieter home with homeOf, or need no store at all. Request caches and localStorage outlive a
 * single store, so tests that depend on them empty or set them first.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { DmCallContextValue } from "../calls/dmCallStore";
import { DEFAULT_DM_CALL_STATE } from "../calls/dmCallState";
import { aClock, settled } from "../core/aClock.testing";
import { fakeService, refused } from "../core/api/fakeService.testing";
import type { FakeService } from "../core/api/fakeService.testing";
import { emptyRequestCaches } from "../core/api/requestCaches";
import { createDialogRooms } from "../core/dialogs/dialogRooms";
import { aGateway } from "../core/gateway/aGateway.testing";
import { tellDialogMessage } from "../core/notices/dialogNotices";
import { createFriends } from "../core/people/friendsStore";
import type { Dialog, Guild, UserSummary } from "../core/records";
import { aSignedInSession } from "../core/session/aSession.testing";
import { enterGroupCall, groupCallsOf } from "./activity/groupCalls";
import { NOTHING_NOTICED, noticeVoices } from "./activity/voiceNotices";
import { recentContactsOf } from "./contacts/recentContacts";
import { createHome } from "./homeStore";
import { chosenServers, shownIdsOf, toggled } from "./servers/shownServers";

/**
 * These strings are both the keys of the fake answers and the entries of service.asked, so they
 * must match the requests to the letter.
 */
const GUILDS = "GET /guilds";
const DIALOGS = "GET /dm?limit=50";
const ME = 7;
const person = (id: number, username = `Гость ${id}`): UserSummary => ({ id, username });
/**
 * The user himself always takes part, so one other id makes a direct dialog and two make a group:
 * talk(5, [3, 4]) has the participants 7, 3 and 4.
 */
const talk = (id: number, withIds: number[], lastMessageAt?: string): Dialog =>
  ({
    id,
    isGroup: withIds.length > 1,
    participants: [ME, ...withIds].map((one) => person(one)),
    lastMessageAt,
  }) as Dialog;
const aGuild = (id: number, voiceIds: number[] = []): Guild => ({
  id,
  name: `Сервер ${id}`,
  voiceUsers: voiceIds.map((one) => person(one)),
});

describe("the live page", () => {
  let service: FakeService;
  let world: ReturnType<typeof aGateway>;
  let time: ReturnType<typeof aClock>;

  // Person 3 sits in a voice room of guild 1, dialog 5 is a group and dialog 6 is direct. The
  // tests below count on these three facts.
  beforeEach(() => {
    emptyRequestCaches();
    service = fakeService({
      [GUILDS]: [aGuild(1, [3])],
      [DIALOGS]: [talk(5, [3, 4]), talk(6, [3])],
    });
    world = aGateway();
    time = aClock();
  });

  // The rooms are started and the gateway is connected before the home starts, and settled lets
  // the first reads finish. A test therefore begins with a loaded page.
  async function openHome() {
    const { session } = await aSignedInSession();
    const { gateway } = world;
    const rooms = createDialogRooms(gateway);
    rooms.getState().start();
    world.connect();
    const friends = createFriends(gateway);
    const home = createHome({
      gateway,
      session,
      friends,
      rooms,
      clock: time.clock,
      // Makes the choice of an emoji predictable: 0 picks the first of the list.
      random: () => 0,
    });
    const end = home.getState().start();
    await settled();
    return { value: home.getState, rooms: rooms.getState, end };
  }

  test("reads at most once in two seconds what many events ask for", async () => {
    await openHome();
    // Forgets the reads of the opening, so that what follows is counted from zero.
    service.asked.length = 0;
    // Thirty rounds of 100 ms take three seconds. Their thirty guilds.sync events end in three
    // reads, the last of which may come after the events have stopped; hence the five seconds
    // more.
    for (let event = 0; event < 30; event += 1) {
      world.receive("user.online", { userId: event });
      world.receive("guilds.sync", { reason: "voice" });
      await time.passSettling(100);
    }
    await time.passSettling(5000);
    expect(service.asked).toEqual([GUILDS, GUILDS, GUILDS]);
    world.receive("friends.sync");
    tellDialogMessage();
    await time.passSettling(240);
    // Skips the three reads from above. The two are sorted because their order doesn't matter
    // here.
    expect(service.asked.slice(3).sort()).toEqual([DIALOGS, GUILDS]);
  });

  test("reads again what failed before the first connection came", async () => {
    const { session } = await aSignedInSession();
    const { gateway } = world;
    const friends = createFriends(gateway);
    const rooms = createDialogRooms(gateway);
    const home = createHome({ gateway, session, friends, rooms, clock: time.clock });
    // Must be set before the start, as the first read of the dialogs has to fail.
    service.answers[DIALOGS] = refused(503, "");
    home.getState().start();
    await settled();
    expect(home.getState().dialogs.getState().error).toBe("Не удалось загрузить чаты.");
    world.receive("connect_error");
    // The service recovers before the connection comes, so the read that the connection sets off
    // can succeed.
    service.answers[DIALOGS] = [talk(6, [3])];
    world.connect();
    await time.passSettling(240);
    expect(home.getState().dialogs.getState()).toMatchObject({ error: null, value: [{ id: 6 }] });
  });

  test("hears the calls of groups, and leaves their rooms to those who stay in them", async () => {
    const { rooms, end } = await openHome();
    // Just the group is joined; the direct dialog 6 gets no room.
    expect(world.sent).toEqual([["dm.join", { dialogId: 5 }]]);
    world.receive("dm:5:voice.users", { dialogId: 5, userIds: [3], callId: "a" });
    expect(rooms().voiceStates.get(5)?.callId).toBe("a");
    // Stands for a call that still needs the room. hold gives back the function that lets go of
    // it.
    const runningCall = rooms().hold(5);
    end();
    await settled();
    // The page has ended, yet the join is still the one message sent: the held room isn't left.
    expect(world.sent).toHaveLength(1);
    // With the last holder gone, the room is left.
    runningCall();
    await settled();
    expect(world.sent.at(-1)).toEqual(["dm.leave", { dialogId: 5 }]);
  });

  test("tells who came into a voice room, also when it opens", async () => {
    const { value } = await openHome();
    // Person 3 was in the room before the page opened. No earlier reading exists to compare with,
    // so he counts as having just come in.
    expect(value().voices.notices).toEqual([
      {
        key: "voice:3:1",
        guildId: 1,
        emoji: "🎧",
        label: "Гость 3 обсуждает что-то важное",
        sub: "на сервере Сервер 1",
      },
    ]);
  });
});

/** A page that hears of nothing by itself. */
function homeOf(session: Awaited<ReturnType<typeof aSignedInSession>>["session"]) {
  const { gateway } = aGateway();
  return createHome({
    gateway,
    session,
    clock: aClock().clock,
    friends: createFriends(gateway),
    rooms: createDialogRooms(gateway),
  }).getState;
}

test("a server founded here comes first, whichever were chosen, and stays chosen", async () => {
  const own = (id: number): Guild => ({ ...aGuild(id), owner: { id: ME } });
  emptyRequestCaches();
  const service = fakeService({ [GUILDS]: [own(1), own(2)], [DIALOGS]: [] });
  const { session } = await aSignedInSession();
  const home = homeOf(session);
  await home().guilds.getState().load();
  // Pressed twice, server 1 goes and comes back behind server 2. That is why 2 is the one that
  // stays beside the founded server 3.
  home().toggleServer(1);
  home().toggleServer(1);
  service.answers[GUILDS] = [own(1), own(2), own(3)];
  home().showFounded(own(3));
  const shown = () => shownIdsOf(home().chosenIds, home().guilds.getState().value);
  // Read before anything has settled: the founded server shows without waiting for the list to be
  // read again.
  expect(shown(), "at once").toEqual([3, 2]);
  await settled();
  // The second home is built anew from the same session, which proves that the choice outlives the
  // store that made it.
  expect([shown(), homeOf(session)().chosenIds]).toEqual([
    [3, 2],
    [3, 2],
  ]);
});

test("a founded server that is listed before its answer comes shows once", async () => {
  // A choice left by another test would show up in chosenIds below.
  localStorage.clear();
  emptyRequestCaches();
  const founded: Guild = { ...aGuild(3), owner: { id: ME } };
  fakeService({ [GUILDS]: [founded], [DIALOGS]: [] });
  const { session } = await aSignedInSession();
  const home = homeOf(session);
  await home().guilds.getState().load();
  // The list already holds server 3 when its founding is answered, so it must not grow to two.
  home().showFounded(founded);
  expect(home().guilds.getState().value).toHaveLength(1);
  expect(home().chosenIds).toEqual([3]);
});

test("somebody who blinks is announced once in ten minutes, the user himself never", () => {
  const minutes = (count: number) => count * 60_000;
  let memory = NOTHING_NOTICED;
  const read = (minute: number, ...guilds: Guild[]) => {
    // 0.99 of five emojis gives index 4, the last one, so the top of the range stays inside the
    // list.
    const facts = { userId: ME, now: minutes(minute), random: () => 0.99 };
    memory = noticeVoices(memory, guilds, facts);
    return memory.notices.map(({ key }) => key);
  };
  expect(read(0, aGuild(1, [ME, 3]))).toEqual(["voice:3:1"]);
  // Person 3 has left, but his notice stays, behind the newer one.
  expect(read(1, aGuild(1), aGuild(2, [4]))).toEqual(["voice:4:2", "voice:3:1"]);
  // Back after nine minutes, which is less than ten: no new notice, and the order stays.
  expect(read(9, aGuild(1, [3]))).toEqual(["voice:4:2", "voice:3:1"]);
  // Empties the room again. Otherwise person 3 would count as still present at minute 12 and not
  // be announced.
  read(10, aGuild(1));
  // A reading without guilds changes nothing, so both notices are still there.
  expect(read(11)).toHaveLength(2);
  // The quiet time runs from the notice at minute 0, not from the return at minute 9. Twelve
  // minutes are enough, and the new notice replaces the old one at the front.
  expect(read(12, aGuild(1, [3]))).toEqual(["voice:3:1", "voice:4:2"]);
  // Seven people enter at once, and the list is cut to six.
  expect(read(13, aGuild(3, [11, 12, 13, 14, 15, 16, 17]))).toHaveLength(6);
});

test("contacts are those of the latest dialogs, each once, else the friends", () => {
  const friends = [{ ...person(3, "Аня"), avatar: "/a.png" }, person(9)];
  // Sorted, they run 5, 1, 4, 3, 2: those without a date come last, the higher id first. The group
  // 5 is passed over, 4 repeats person 3 and 2 repeats person 4, which leaves the dialogs 1 and 3.
  const dialogs = [
    talk(1, [3], "2026-05-01T10:00:00Z"),
    talk(2, [4]),
    talk(3, [4]),
    talk(4, [3], "2026-05-01T09:00:00Z"),
    talk(5, [3, 4], "2026-05-02T10:00:00Z"),
  ];
  const contacts = recentContactsOf(dialogs, friends, ME);
  expect(contacts.map(({ user, dialogId }) => [user.username, dialogId])).toEqual([
    ["Аня", 1],
    ["Гость 4", 3],
  ]);
  // The name and the picture come from the friend's record, as the participant in the dialog has
  // neither.
  expect(contacts[0]?.user.avatar).toBe("/a.png");
  // A group alone gives no contact, so both friends step in, without a dialog.
  expect(recentContactsOf([talk(5, [3, 4])], friends, ME).map(({ dialogId }) => dialogId)).toEqual([
    null,
    null,
  ]);
});

test("a group's call invites whoever is neither in it nor in another", () => {
  const states = (userIds: number[], callId: string | null = "a") =>
    new Map([[5, { userIds, callId }]]);
  const calls = (...state: Parameters<typeof states>) =>
    groupCallsOf([talk(5, [3, 4])], states(...state), ME);
  // In turn: the user is in the call himself, nobody is in it, and it has no id.
  expect([calls([3, ME]), calls([]), calls([3], null)]).toEqual([[], [], []]);
  const [call] = calls([4, 3]);
  expect(call).toMatchObject({ dialogId: 5, callId: "a", userIds: [4, 3] });

  const acceptIncomingCall = vi.fn<NonNullable<DmCallContextValue["acceptIncomingCall"]>>();
  const press = (callState: object, incomingOffer: object | null = null) =>
    enterGroupCall(call!, {
      callState: { ...DEFAULT_DM_CALL_STATE, ...callState },
      incomingOffer: incomingOffer as DmCallContextValue["incomingOffer"],
      acceptIncomingCall,
    });
  press({});
  // The other call id tells this offer apart from the one that enterGroupCall builds itself.
  const ringing = { dialogId: 5, callId: "b" };
  press({ status: "incoming", dialogId: 5 }, ringing);
  press({ status: "incoming", dialogId: 6 }, ringing);
  press({ status: "connected", dialogId: 6 });
  // Four presses, two calls: the idle one with an offer made from the group, the ringing one with
  // the offer it came with. A ring from dialog 6 and a running call are left alone.
  expect(acceptIncomingCall.mock.calls).toEqual([
    [{ dialogId: 5, callId: "a", callType: "audio", fromUserId: 4 }],
    [ringing],
  ]);
});

test("one or two of the own servers show", () => {
  // 0 and "x" are no ids and fall out, while "7" is read as a number.
  localStorage.setItem("homeMyServers", '[5, 0, "7", "x"]');
  expect(chosenServers.read()).toEqual([5, 7]);
  localStorage.setItem("homeMyServers", "{");
  expect(chosenServers.read()).toEqual([]);
  const own = [aGuild(1), aGuild(2), aGuild(7)];
  // Server 5 isn't among the own ones. Beside 7 it is simply dropped; alone it leaves nothing, and
  // the first two own servers show instead.
  expect([shownIdsOf([5, 7], own), shownIdsOf([5], own)]).toEqual([[7], [1, 2]]);
  // The last server can't be switched off and a third can't be added; within these bounds a press
  // adds at the end or removes.
  expect([toggled([7], 7), toggled([1, 2], 7), toggled([7], 1), toggled([1, 2], 1)]).toEqual([
    [7],
    [1, 2],
    [7, 1],
    [2],
  ]);
});
