/*
 * Drives a whole room from `aRoom` against a service that runs in the test, and checks joining,
 * redirects, failures, the microphone and leaving. A test shapes the service by replacing an entry
 * of `service.answers`, then acts through the voice store, the room or the page. `settled` lets
 * pending promises run and `pass` lets time go by, so state is read only after one of them, unless
 * the point is what holds at once. `sentSince` gives what was sent since it was last called, so a
 * call whose result is dropped clears the record for the next check.
 */
import { describe, expect, test, vi } from "vitest";
import type { CallHud } from "../../voice/callHud";
import { aChance } from "../../core/chance.testing";
import { settled } from "../../core/aClock.testing";
import type { Id } from "../../core/records";
import { createVoiceStore } from "../../voice/voiceStore";
import type { JoinReason } from "../../voice/voiceStore";
import { aRoom, aVoiceChannel, GATEWAY } from "./aRoom.testing";

const NODE = "https://msk-1.velmora.test";
const NOT_CONNECTED = "Не удалось подключиться к голосовому каналу.";

type Room = ReturnType<typeof aRoom>;

/** The service runs the channel somewhere else than where it is asked for. */
function redirect({ service }: Room, from: string, to: string): void {
  // The answer in place so far is kept and asked for every other address. Redirects can therefore
  // be stacked: with gateway to a and a to b, each layer answers for its own `from` and hands the
  // rest down.
  const join = service.answers["voice.join"]!;
  service.answers["voice.join"] = (payload, socket) =>
    socket.url === from ? { redirect: { wsUrl: to } } : join(payload, socket);
}

function answerJoin({ service }: Room, changes: object): void {
  // Lays `changes` over the usual reply, field by field and not deeply: a `producers` given here
  // replaces the whole list.
  const join = service.answers["voice.join"]!;
  service.answers["voice.join"] = (payload, socket) => ({
    ...(join(payload, socket) as object),
    ...changes,
  });
}

test("a press on a channel ends calls, joins, publishes and receives, in one go", async () => {
  const room = aRoom();
  const { service, voice, state } = room;
  const present = { producerId: "audio-2", userId: 2, kind: "audio" };
  // The second producer has no `producerId`. It must be passed over without harm to the first, so
  // one remote stream is expected from two entries.
  answerJoin(room, { producers: [present, { userId: 2, kind: "audio" }] });
  await room.join(5);
  expect(state()).toMatchObject({ connected: true, connecting: false, error: null, users: [1, 2] });
  expect(state().remoteStreams).toMatchObject([{ userId: 2 }]);
  expect(voice.getState()).toMatchObject({ voiceConnected: true, voiceUserIds: [1, 2] });
  expect(room.log).toEqual(["close calls for 5"]);
  const sent = service.sentSince();
  // Only the first three requests are held to an order: the join, then the receiving transport
  // before the sending one. What follows them is checked for its channel alone.
  expect(sent.map(({ event, payload }) => [event, payload.direction]).slice(0, 3)).toEqual([
    ["voice.join", undefined],
    ["voice.createTransport", "recv"],
    ["voice.createTransport", "send"],
  ]);
  expect(sent[0]!.payload).toEqual({ channelId: 5, preferredNodeIds: ["msk-1"] });
  expect(sent.every(({ payload }) => payload.channelId === 5)).toBe(true);
});

test("who is still asked for his microphone hears the others already", async () => {
  const room = aRoom();
  answerJoin(room, { producers: [{ producerId: "audio-2", userId: 2, kind: "audio" }] });
  const open = room.devices.getUserMedia.bind(room.devices);
  // Does nothing until the microphone is asked for; only then does the promise below put its own
  // `resolve` here.
  let allow = (): void => {};
  room.devices.getUserMedia = async () => {
    await new Promise<void>((resolve) => (allow = resolve));
    return open();
  };
  await room.join(5);
  // Receiving does not wait for the microphone, but `connected` does: user 2 is heard while the
  // member still counts as not connected.
  expect(room.state()).toMatchObject({ connected: false, remoteStreams: [{ userId: 2 }] });
  allow();
  await settled();
  expect(room.state().connected).toBe(true);
});

describe("a redirect", () => {
  test("takes the session and its listeners to the voice server, and a leave back", async () => {
    const room = aRoom();
    // The service names a `wss:` address with a slash at its end, while the state must show the
    // plain `https:` form, so the address is brought into one form before it is used or compared.
    redirect(room, GATEWAY, `${NODE.replace("https", "wss")}/`);
    const listeners = room.gateway.listenerCount();
    await room.join(5);
    const [, node] = room.service.sockets;
    expect(room.state()).toMatchObject({ connected: true, voiceSocketUrl: NODE });
    // Fewer, not none: the session's listeners have moved to the voice server, while others stay
    // on the gateway.
    expect(room.gateway.listenerCount()).toBeLessThan(listeners);

    // With slow answers the leave is still under way at the next check. The room must keep the
    // voice server's address until that is done, and only then go back to the gateway with all its
    // listeners.
    room.service.slowDown(() => settled(2));
    room.room.leaveChannel();
    expect(room.state().voiceSocketUrl).toBe(NODE);
    await settled();
    expect(room.state().voiceSocketUrl).toBe(GATEWAY);
    expect(room.gateway.listenerCount()).toBe(listeners);
    expect(node).toMatchObject({ connected: false, room: null });
    expect(node!.listenerCount()).toBe(0);
  });

  test("is followed twice, a third one fails", async () => {
    const room = aRoom();
    redirect(room, GATEWAY, "wss://a.test");
    redirect(room, "https://a.test", "wss://b.test");
    redirect(room, "https://b.test", "wss://c.test");
    await room.join(5);
    expect(room.state()).toMatchObject({ error: NOT_CONNECTED, autoRetry: true });
    const asked = room.service.sentSince("voice.join").map(({ url }) => url);
    // The gateway sends to a, a to b, and b to c. The first two are followed; the third ends the
    // join, so c is neither asked nor given a socket.
    expect(asked).toEqual([GATEWAY, "https://a.test", "https://b.test"]);
    // In the order of opening: the gateway stays connected, a was closed on the way to b, and b is
    // still open after the failure.
    expect(room.service.sockets.map(({ connected }) => connected)).toEqual([true, false, true]);
  });

  test("to a voice server that can't be reached leaves the gateway in use", async () => {
    const room = aRoom();
    redirect(room, GATEWAY, NODE);
    // The redirect itself is valid here, but no connection comes about. The address in the state
    // must not run ahead of the socket, so it still names the gateway.
    room.service.unreachable.add(NODE);
    await room.join(5);
    expect(room.state()).toMatchObject({ error: NOT_CONNECTED, voiceSocketUrl: GATEWAY });
  });
});

describe("a join that fails", () => {
  test("is tried once more by itself, and then waits for the user", async () => {
    const room = aRoom();
    room.service.answers["voice.join"] = () => ({ error: "Канал заполнен." });
    await room.join(5);
    expect(room.state()).toMatchObject({ error: "Канал заполнен.", connecting: false });
    room.service.sentSince();
    // One millisecond short of 1500 nothing may have been sent. The long wait after it leaves room
    // for many tries, yet just one join is found, and `failed` then says that the room has given
    // up.
    await room.pass(1499);
    expect(room.service.sentSince()).toEqual([]);
    await room.pass(10_000);
    expect(room.service.sentSince("voice.join")).toHaveLength(1);
    expect(room.state()).toMatchObject({ error: "Канал заполнен.", failed: true });
    expect(room.voice.getState().voiceFailed).toBe(true);

    room.service.answers["voice.join"] = () => ({ userIds: [1] });
    // A new request by the user starts afresh after the room has given up, and its success clears
    // `failed` in the room and in the voice store.
    await room.join(5);
    expect(room.state()).toMatchObject({ connected: true, failed: false });
    expect(room.voice.getState().voiceFailed).toBe(false);
  });

  test.each([
    [undefined, "Не удалось войти в канал"],
    [{ voicePermissions: { connect: false } }, "Нет прав для подключения к голосовому каналу."],
  ])("says why", async (reply, error) => {
    const room = aRoom();
    room.service.answers["voice.join"] = () => reply;
    await room.join(5);
    expect(room.state()).toMatchObject({ error, connected: false });
    // Both replies end the join before any transport is made: the empty one with the general
    // message, the one without the right to connect with its own.
    expect(room.service.sentSince("voice.createTransport")).toEqual([]);
  });

  test("gives way to a call, and joins when that is over", async () => {
    const room = aRoom();
    room.callUi.getState().setHud({ owner: "dm" } as CallHud);
    room.voice.getState().setVoiceChannel(aVoiceChannel(5));
    await settled();
    expect(room.service.sentSince()).toEqual([]);
    // The end of the call is the only change here. `joinAsAsked` follows `isInDmCall` beside the
    // channel, so this alone brings about the pass that joins.
    room.callUi.getState().clearHud();
    await settled();
    expect(room.state().connected).toBe(true);
  });
});

describe("the microphone", () => {
  test("is opened by a press alone, and stays as it is through everything else", async () => {
    const room = aRoom();
    const { state, voice } = room;
    // Channel and reason are set one after the other without a pause, as in a real press, so the
    // room sees both in one pass.
    const ask = async (channelId: Id, reason: JoinReason): Promise<void> => {
      voice.getState().setVoiceChannel(aVoiceChannel(channelId));
      voice.getState().requestJoin(reason);
      await settled();
    };
    // A short break of the line, with time enough for the room to join again by itself. No new
    // join is requested, so the microphone must come back as it was.
    const cut = async (): Promise<void> => {
      room.gateway.disconnect();
      room.gateway.connect();
      await room.pass(1500);
    };
    // An address gives no leave to open the microphone, so the member comes in muted, and the
    // break after it changes nothing.
    await ask(5, "address");
    await cut();
    expect(state()).toMatchObject({ connected: true, muted: true });
    room.room.controls.toggleMic();
    await cut();
    expect(state()).toMatchObject({ connected: true, muted: false });
    // A move carries over what he had: open from 5 to 6, and muted from 6 to 7 once he has pressed
    // the button.
    await ask(6, "move");
    expect(state()).toMatchObject({ connected: true, roomId: 6, muted: false });
    room.room.controls.toggleMic();
    await ask(7, "move");
    expect(state()).toMatchObject({ connected: true, roomId: 7, muted: true });
    await ask(5, "choice");
    expect(state()).toMatchObject({ connected: true, roomId: 5, muted: false });
    // He was open in channel 5, but "address" is neither a choice nor a move, so his wish is not
    // kept and he is muted again.
    await ask(6, "address");
    expect(state()).toMatchObject({ connected: true, roomId: 6, muted: true });
  });

  test.each([
    ["choice", false],
    ["address", true],
  ] as const)("goes by the %s that was made before there was a room", async (reason, muted) => {
    const voice = createVoiceStore();
    voice.getState().setVoiceChannel(aVoiceChannel(5));
    // The request waits in the store as a token that nobody has handled. The room made afterwards
    // finds it with its reason, so "choice" still opens the microphone and "address" does not.
    voice.getState().requestJoin(reason);
    const { state } = aRoom({ voice });
    await settled();
    expect(state()).toMatchObject({ connected: true, muted });
  });

  test.each([
    { by: "a right that is missing", rights: { voicePermissions: { speak: false } } },
    { by: "a moderator", rights: { voicePermissions: { speak: false }, muted: true } },
    { by: "a deafening", rights: { deafened: true } },
  ])("that was shut by $by opens with the next press, and not with its end", async ({ rights }) => {
    const room = aRoom();
    const { state, gateway } = room;
    await room.join(5);
    gateway.receive("voice.permissions", { channelId: 5, ...rights });
    // The second message names no limits, which ends the one before. The microphone has to stay
    // shut all the same, since nobody should be heard again without having pressed for it.
    gateway.receive("voice.permissions", { channelId: 5 });
    await settled();
    expect(state()).toMatchObject({ muted: true, error: null });
    // Joining again by itself is no press either: the member is connected after the break and
    // still muted.
    gateway.disconnect();
    gateway.connect();
    await room.pass(1500);
    expect(state()).toMatchObject({ connected: true, muted: true });
    room.room.controls.toggleMic();
    expect(state().muted).toBe(false);
  });

  test("can't be had without the right to speak, and the member reads why", async () => {
    const room = aRoom();
    answerJoin(room, { voicePermissions: { speak: false } });
    await room.join(5);
    const error = "Нет прав говорить в этом канале.";
    expect([room.state().error, room.runningCaptures()]).toEqual([error, 0]);
    // With the right given back the error goes and a capture starts, but muted. His next press
    // then needs no wait for the device.
    room.gateway.receive("voice.permissions", { channelId: 5 });
    await settled();
    expect(room.state()).toMatchObject({ muted: true, error: null });
    expect(room.runningCaptures(), "ready for his press").toBe(1);
  });
});

describe("who is still asked for his microphone", () => {
  // Gives a room that has joined at the service but whose microphone is still being asked for.
  // `answer` grants it; it calls `allow` at that moment, since the variable holds the right
  // function only once the device has been asked.
  async function asked() {
    const room = aRoom();
    const open = room.devices.getUserMedia.bind(room.devices);
    let allow = (): void => {};
    room.devices.getUserMedia = async () => {
      await new Promise<void>((resolve) => (allow = resolve));
      return open();
    };
    await room.join(5);
    const answer = async () => {
      allow();
      await settled();
    };
    return { ...room, answer, hud: () => room.callUi.getState().hud };
  }

  test("can mute himself already", async () => {
    const { room, answer, hud, state } = await asked();
    expect(hud()?.title).toBe("Ожидание подключения");
    // There is no producer yet to pause, so the wish has to be kept and applied when the
    // microphone arrives: the producer is then found paused.
    hud()!.onToggleMic!();
    await answer();
    expect(state()).toMatchObject({ connected: true, muted: true });
    expect(room.producers.get("microphone")).toMatchObject({ paused: true });
    expect(hud()?.title).toBe("Голосовая связь подключена");
  });

  test("can leave already, and nothing is left of him", async () => {
    const { service, answer, hud, pass, runningCaptures } = await asked();
    // The permission comes after he has left. The capture that it yields must be stopped, and a
    // minute later there is still no room, no capture and no display.
    hud()!.onEnd!();
    await answer();
    await pass(60_000);
    expect([service.rooms(), runningCaptures(), hud()]).toEqual([[], 0, null]);
  });

  test("is gone for the others when he closes the page", async () => {
    const { service, page } = await asked();
    page.hide();
    await settled();
    // The service has him in the room before `connected` is true, so closing the page must send
    // the leave at this stage too.
    expect(service.rooms()).toEqual([]);
  });
});

test("who leaves while his line is away says so as soon as it is back", async () => {
  const { room, service, gateway, join } = aRoom();
  await join(5);
  gateway.disconnect();
  room.leaveChannel();
  // The leave can't reach the service without a line, so he is still in room 5 there. It is made
  // good after the line is back, without any further act of his.
  expect(service.rooms()).toEqual([5]);
  gateway.connect();
  await settled();
  expect(service.rooms()).toEqual([]);
});

describe("who changes his mind", () => {
  /** The service takes the member in when the test says so. */
  function holdJoins({ service }: Room, url = GATEWAY): () => Promise<void> {
    const join = service.answers["voice.join"]!;
    let letIn = (): void => {};
    // One promise serves all joins at `url`: those that come before `letIn` wait for it, later
    // ones pass at once. Joins at other addresses are not held.
    const isOpen = new Promise<void>((resolve) => (letIn = resolve));
    service.answers["voice.join"] = async (payload, socket) => {
      if (socket.url === url) await isOpen;
      return join(payload, socket);
    };
    return () => {
      letIn();
      return settled();
    };
  }

  test("leaves the room that takes him in too late", async () => {
    const room = aRoom();
    const letIn = holdJoins(room);
    await room.join(5);
    // The join is already on its way and can't be called back. When the service lets him in after
    // all, the room must answer with a leave and build no transports.
    room.room.cleanup(false);
    await letIn();
    expect(room.service.rooms()).toEqual([]);
    expect(room.state().connected).toBe(false);
    expect(room.transports).toEqual([]);
  });

  test("stays in the room that he asks for twice", async () => {
    const room = aRoom();
    const letIn = holdJoins(room);
    await room.join(5);
    // The late answer to the first request must not lead to a leave, because that would take him
    // out of the same channel that the second one has joined.
    await room.join(5);
    await letIn();
    expect(room.state().connected).toBe(true);
    expect(room.service.rooms()).toEqual([5]);
  });

  test("is not taken out of his room by a voice server that was slow", async () => {
    const room = aRoom();
    const join = room.service.answers["voice.join"]!;
    // Channel 5 is sent on to the voice server, where its join is held back; channel 6 is answered
    // by the gateway at once. So the older request ends last.
    room.service.answers["voice.join"] = (payload, socket) =>
      payload.channelId === 5 && socket.url === GATEWAY
        ? { redirect: { wsUrl: NODE } }
        : join(payload, socket);
    const letIn = holdJoins(room, NODE);
    await room.join(5);
    await room.join(6);
    await letIn();
    expect(room.state()).toMatchObject({ connected: true, voiceSocketUrl: GATEWAY });
    // The voice server did take him into 5 in the end. That only 6 is left shows that he was taken
    // out there, while the session stayed on the gateway.
    expect(room.service.rooms()).toEqual([6]);
  });

  test("is not followed by a voice server that he reaches too late", async () => {
    let reach = (): void => {};
    const room = aRoom({
      // Holds back the connection itself and not the join. `room` can be used inside, since it is
      // set by the time a redirect asks for a socket.
      async createNodeSocket(url) {
        await new Promise<void>((resolve) => (reach = resolve));
        return room.service.open(url);
      },
    });
    const join = room.service.answers["voice.join"]!;
    room.service.answers["voice.join"] = (payload, socket) =>
      payload.channelId === 5 ? { redirect: { wsUrl: NODE } } : join(payload, socket);
    await room.join(5);
    await room.join(6);
    reach();
    await settled();
    expect(room.state()).toMatchObject({ connected: true, voiceSocketUrl: GATEWAY });
    // The socket that came too late is closed, and the gateway's is the one that stays.
    expect(room.service.sockets.map(({ connected }) => connected)).toEqual([true, false]);
  });

  test.each(["answers no more", "is gone"])(
    "comes back to a voice server that %s while he leaves it",
    async (fate) => {
      const room = aRoom();
      redirect(room, GATEWAY, NODE);
      await room.join(5);
      const [, old] = room.service.sockets;
      const leave = room.service.answers["voice.leave"]!;
      // Only the old socket's leave stays without an answer for good. The new join must not wait
      // on it forever, nor may it use that socket again.
      room.service.answers["voice.leave"] = (payload, socket) =>
        socket === old ? new Promise(() => {}) : leave(payload, socket);
      if (fate === "is gone") old!.disconnect();
      room.room.leaveChannel();
      // Started in the same breath as the leave, so the two overlap.
      void room.room.startVoice({ chosenByUser: true });
      await room.pass(3000);
      expect(room.state()).toMatchObject({ connected: true, voiceSocketUrl: NODE });
      // The address is the same as before but the socket is a new one: the old one ends closed,
      // and the member is in room 5 through its successor.
      const current = room.service.sockets.at(-1)!;
      expect(old!.connected).toBe(false);
      expect(current).toMatchObject({ connected: true, url: NODE, room: 5 });
    },
  );

  // The seed decides the run and stands in the title, so a failing sequence can be played again.
  test.each([7, 40])("fifty times ends in one room, with one capture (%i)", async (seed) => {
    const random = aChance(seed);
    const room = aRoom();
    const join = room.service.answers["voice.join"]!;
    // Odd channels run on voice servers of their own.
    room.service.answers["voice.join"] = (payload, socket) =>
      payload.channelId % 2 === 1 && socket.url === GATEWAY
        ? { redirect: { wsUrl: `https://node-${payload.channelId}.test` } }
        : join(payload, socket);
    room.service.slowDown(() => settled(random(4)));
    for (let change = 0; change < 50; change += 1) {
      // Leaves and picks are mixed, with pauses of changing length, so that a change can fall into
      // any stage of the one before.
      if (random(6) === 0) room.room.leaveChannel();
      else room.pick(1 + random(5));
      await settled(random(25));
    }
    // The last word is channel 3, which is odd and so runs on its own voice server. Whatever was
    // under way before must come to nothing beside it.
    room.pick(3);
    await settled(40);
    await room.pass(3000);
    expect(room.state()).toMatchObject({ connected: true, roomId: 3, error: null });
    expect(room.service.rooms()).toEqual([3]);
    expect(room.runningCaptures()).toBe(1);
    // One transport to receive and one to send; more would be left over from an earlier join.
    expect(room.transports.filter(({ closed }) => !closed)).toHaveLength(2);
    const connected = room.service.sockets.filter((socket) => socket.connected);
    expect(connected.map(({ url }) => url)).toEqual([GATEWAY, "https://node-3.test"]);
  });
});

describe("leaving", () => {
  test("keeps the room open, without the member and without joining again", async () => {
    const room = aRoom();
    await room.join(5);
    // Put there by hand, so that its removal by the leave can be seen.
    room.callUi.getState().setHud({ owner: "guild" } as CallHud);
    room.service.sentSince();
    room.room.leaveChannel();
    await room.pass(5000);
    // He vanishes from the room's own list, while the voice store's list is emptied altogether,
    // because `joinAsAsked` passes users on only while connected and not left.
    expect(room.state()).toMatchObject({ connected: false, users: [2], roomId: 5 });
    expect(room.voice.getState()).toMatchObject({
      voiceLeft: true,
      voiceConnected: false,
      voiceUserIds: [],
    });
    expect(room.callUi.getState().hud).toBeNull();
    expect(room.runningCaptures()).toBe(0);
    expect(room.service.sentSince().map(({ event }) => event)).toEqual(["voice.leave"]);

    // The service's list may still name him after his leave. The room takes him out of it, so 1,
    // 2, 3 becomes 2, 3.
    room.gateway.receive("voice.users", { channelId: 5, userIds: [1, 2, 3] });
    expect(room.state().users).toEqual([2, 3]);
    await room.room.startVoice({ chosenByUser: true });
    expect(room.state().connected).toBe(true);
    expect(room.voice.getState().voiceLeft).toBe(false);
  });

  test("happens once for another channel, for the page's end and for the room's", async () => {
    const room = aRoom();
    await room.join(5);
    const leaves = () => room.service.sentSince("voice.leave").map(({ payload }) => payload);
    leaves();
    await room.join(6);
    expect(leaves()).toEqual([{ channelId: 5 }]);
    // The page's end sends the leave at once, without `settled`, since a page that goes away gives
    // no time for more.
    room.page.hide();
    expect(leaves()).toEqual([{ channelId: 6 }]);
    room.room.close();
    expect(leaves()).toEqual([{ channelId: 6 }]);
    // After `close` neither the page nor the store may move the room any more: nothing is sent,
    // and no listener is left on the gateway.
    room.page.hide();
    room.pick(7);
    await room.pass(5000);
    expect(room.service.sentSince()).toEqual([]);
    expect(room.gateway.listenerCount()).toBe(0);
  });
});

test("only transports that are offered a relay are bound to it", async () => {
  const room = aRoom();
  const iceServers = [{ urls: "turn:relay.test" }];
  // Only the sending transport gets servers. Forcing a relay on one without them would leave it no
  // way to connect, so the receiving one must stay without a policy.
  room.service.answers["voice.createTransport"] = ({ direction }) => ({
    id: String(direction),
    ...(direction === "send" && { iceServers }),
  });
  room.room.session.forceRelay = true;
  await room.join(5);
  room.room.session.forceRelay = true;
  // `preserveRelay` carries the flag over the cleanup, and the start after it builds its
  // transports with it.
  room.room.cleanup(false, { preserveRelay: true });
  await room.room.startVoice();
  // The first join made two transports as well, so the last two are taken, in the order receiving,
  // sending.
  const policies = room.transports.slice(-2).map(({ options }) => options.iceTransportPolicy);
  expect(policies).toEqual([undefined, "relay"]);
});

test("a page that comes back wakes its sound, and the microphone when that fails", async () => {
  const context = { state: "suspended" } as AudioContext;
  // Answers false, so the sound has not woken, which is the case where the microphone is to be
  // restarted.
  const resumeAudioContext = vi.fn<() => Promise<boolean>>(() => Promise.resolve(false));
  const room = aRoom({
    media: {
      createStream: () => ({ getVideoTracks: () => [] }) as unknown as MediaStream,
      createAudio: () => ({
        current: context,
        ensureAudioContext: () => context,
        resumeAudioContext,
        closeAudioContext: () => {},
      }),
    },
  });
  const restart = vi.spyOn(room.room.microphone, "restart");
  room.page.show();
  await settled();
  expect(restart, "who has none is not asked for it").not.toHaveBeenCalled();
  // Set by hand, as no channel was joined. It is the only difference between the two returns of
  // the page, so the restart hangs on it.
  room.room.state.setState({ microphoneOn: true });
  room.page.show();
  await settled();
  expect(restart).toHaveBeenCalledOnce();
});
