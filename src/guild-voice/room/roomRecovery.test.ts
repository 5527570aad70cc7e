/*
 * Drives a joined member through failed transports, cut gateways, migrations, moves and network
 * changes, and checks both what he reads and which requests go out. Many cases start from
 * aMutedMember, because a mute that survives shows that the new session took over his state. pass
 * moves the clock and settled lets pending answers arrive, so their order decides what a check
 * sees. sentSince returns the requests since its last call, so calling it also resets the count.
 */
import { describe, expect, test, vi } from "vitest";
import type { CallHud } from "../../voice/callHud";
import { settled } from "../../core/aClock.testing";
import { aRoom, GATEWAY } from "./aRoom.testing";

const NODE = "https://nsk-2.velmora.test";

/** In channel 5, and muted by the member. */
async function aMutedMember() {
  const room = aRoom();
  await room.join(5);
  room.room.controls.toggleMic();
  await settled();
  // Drops the requests of the join and the mute, so that the next sentSince holds just what the
  // test provokes.
  room.service.sentSince();
  // Looked up at each call: a new session makes new transports, and a kept reference would go on
  // speaking for the old one.
  const sendTransport = (): (typeof room.transports)[number] => room.transports.at(-1)!;
  const tell = (connectionState: "connected" | "disconnected" | "failed"): void =>
    sendTransport().tell(connectionState);
  return { ...room, sendTransport, tell };
}

describe("a transport that fails", () => {
  test("looks for another way, at most every five seconds", async () => {
    const { service, state, tell, pass } = await aMutedMember();
    service.answers["voice.restartIce"] = () => ({ iceParameters: {} });
    const restarts = () => service.sentSince("voice.restartIce").length;
    tell("failed");
    await settled();
    expect(restarts()).toBe(1);
    // Without this the next failure would be the second in a row and cost the session, as the test
    // below shows.
    tell("connected");
    // Counted from the first restart, the failure at 4999 ms is still too early and sends nothing.
    // One millisecond later, at 5000, the next trouble sends a restart again.
    await pass(4999);
    tell("failed");
    expect(restarts()).toBe(0);
    tell("connected");
    await pass(1);
    tell("disconnected");
    expect(restarts()).toBe(1);
    expect(state()).toMatchObject({ connected: true, error: null });
  });

  test("twice in a row gives way to a new session, through a relay", async () => {
    const { room, state, tell, transports, service, pass, captures } = await aMutedMember();
    // The new session is restricted to relays, and under that policy a browser can connect only
    // through a TURN server, so the answer has to name one.
    service.answers["voice.createTransport"] = ({ direction }) => ({
      id: `new-${String(direction)}`,
      iceServers: [{ urls: "turn:relay.test" }],
    });
    tell("disconnected");
    tell("failed");
    // The members stay listed while he is disconnected, and he is among them: the room is not
    // emptied for a reconnect.
    expect(state()).toMatchObject({
      connected: false,
      users: [1, 2],
      error: "Связь с голосовым сервером нестабильна. Переподключаемся...",
    });
    // The new join waits 1500 ms. Until 1499 neither a join nor a leave may go out.
    await pass(1499);
    expect(service.sentSince("voice.join", "voice.leave")).toEqual([]);
    await pass(1);
    await settled();
    expect(state()).toMatchObject({ connected: true, muted: true, error: null });
    expect(room.producers.get("microphone")).toMatchObject({ paused: true });
    expect(transports.at(-1)!.options.iceTransportPolicy).toBe("relay");
    // The first capture has ended and the second is live: the microphone is opened anew, and the
    // old one is not left running.
    expect(captures.map(({ readyState }) => readyState)).toEqual(["ended", "live"]);
  });
});

describe("where no datagram gets through", () => {
  async function aSilentTalk() {
    const room = aRoom();
    const { datagrams, join, callUi } = room;
    datagrams.getThrough = false;
    await join(5);
    return { ...room, title: () => callUi.getState().hud?.title };
  }

  test("nobody reads that his voice is connected, until it is", async () => {
    const { datagrams, service, state, title, pass } = await aSilentTalk();
    // The session stands, but lineStands is still false, and the title needs both.
    expect([state().connected, title()]).toEqual([true, "Ожидание подключения"]);
    await pass(10_000);
    expect(service.sentSince("voice.restartIce")).toHaveLength(1);
    await pass(10_000);
    // At 21.5 s he is connected again and still reads the warning: a join that succeeds must not
    // clear it while the line itself does not stand.
    await pass(1500);
    expect(state().connected).toBe(true);
    expect(state().error).toMatch(/^Связь с голосовым сервером нестабильна/);
    datagrams.getThrough = true;
    await pass(22_000);
    expect([state().error, title()]).toEqual([null, "Голосовая связь подключена"]);
  });

  test("nobody finds himself on air after minutes of silence", async () => {
    const { datagrams, state, pass } = await aSilentTalk();
    await pass(200_000);
    // By now the attempts have ended in failed. A way that opens afterwards must not bring him
    // back within the next 60 s, or his microphone could go live long after he stopped waiting.
    datagrams.getThrough = true;
    await pass(60_000);
    const error = "Не удалось подключиться к голосовому каналу.";
    expect(state()).toMatchObject({ connected: false, muted: true, failed: true, error });
  });

  test("who has nothing to send and to hear is connected all the same", async () => {
    const { devices, join, service, title, pass } = await aSilentTalk();
    // Refused only after the join of channel 5, so that the join of channel 6 has no microphone to
    // send. With nothing to carry, no transport has a reason to connect, and waiting for one would
    // end in restarts and new joins.
    devices.getUserMedia = () => Promise.reject(new DOMException("refused", "NotAllowedError"));
    await join(6);
    service.sentSince();
    await pass(60_000);
    expect(title()).toBe("Голосовая связь подключена");
    expect(service.sentSince("voice.restartIce", "voice.join")).toEqual([]);
  });
});

test("a voice server that has forgotten the member is joined anew at once", async () => {
  const { service, state, tell, pass } = await aMutedMember();
  // Another way to a server that does not know him is of no use, so this answer leads to a new
  // session after a single "disconnected", where otherwise it takes two failures.
  service.answers["voice.restartIce"] = () => ({ error: "Not in channel" });
  tell("disconnected");
  await settled();
  expect(state().error).toBe("Связь с голосовым сервером нестабильна. Переподключаемся...");
  await pass(1500);
  expect(state()).toMatchObject({ connected: true, muted: true, error: null });
});

describe("a lost connection", () => {
  test("brings the member back as he was", async () => {
    const { gateway, state, service, room, pass } = await aMutedMember();
    gateway.disconnect();
    expect(state()).toMatchObject({
      connected: false,
      users: [1, 2],
      error: "Соединение потеряно. Переподключаемся...",
    });
    // A reconnect is already under way. The second call must neither replace its message nor start
    // another, which is why just one join is counted at the end.
    room.recovery.triggerVoiceReconnect("Второй раз");
    expect(state().error).not.toBe("Второй раз");
    gateway.connect();
    await pass(3000);
    expect(state()).toMatchObject({ connected: true, muted: true, error: null });
    expect(service.sentSince("voice.join")).toHaveLength(1);
  });

  test("under a join begins that join anew", async () => {
    const { gateway, state, service, pass } = await aMutedMember();
    const answer = service.answers["voice.createTransport"]!;
    gateway.disconnect();
    // Neither this connection nor the next one lives long enough.
    service.answers["voice.createTransport"] = () => new Promise(() => {});
    // Each round gets as far as the transport, which is never answered, and is then cut. The next
    // connection therefore meets a join that is still under way and has to start it over, not wait
    // for it.
    for (let cut = 0; cut < 2; cut += 1) {
      gateway.connect();
      await settled();
      expect(state().connecting).toBe(true);
      gateway.disconnect();
    }
    service.answers["voice.createTransport"] = answer;
    gateway.connect();
    await settled();
    expect(state()).toMatchObject({ connected: true, muted: true });
    // A leftover timer of the cut joins would show within these 20 s as an error or a lost
    // connection.
    await pass(20_000);
    expect(state()).toMatchObject({ connected: true, error: null });
  });

  test("is told in plain words for as long as it lasts", async () => {
    const { gateway, service, state, pass } = await aMutedMember();
    service.unreachable.add(GATEWAY);
    gateway.disconnect();
    await pass(1500);
    expect(state()).toMatchObject({
      error: "Соединение потеряно. Переподключаемся...",
      failed: false,
    });
    // At 1.5 s he still reads that he is being reconnected. By 201.5 s the attempts are over, and
    // failed tells the end from a pause between two of them.
    await pass(200_000);
    const error = "Не удалось подключиться к голосовому каналу.";
    expect(state()).toMatchObject({ error, failed: true });
  });

  test("is tried for a while where the service takes nobody in yet", async () => {
    const { gateway, state, service, pass, callUi } = await aMutedMember();
    const answer = service.answers["voice.join"]!;
    // A refusal by the service is shown in its own words but does not end the attempts: once the
    // answer is good again, he is back within 10 s.
    service.answers["voice.join"] = () => ({ error: "Голосовые серверы недоступны." });
    gateway.disconnect();
    gateway.connect();
    await pass(5000);
    expect(state()).toMatchObject({ connected: false, error: "Голосовые серверы недоступны." });
    service.answers["voice.join"] = answer;
    await pass(10_000);
    expect(state()).toMatchObject({ connected: true, muted: true });

    service.answers["voice.join"] = () => ({ error: "Канал заполнен." });
    gateway.disconnect();
    gateway.connect();
    await pass(200_000);
    service.sentSince();
    // The attempts ended within the 200 s before. From here sentSince takes no names, so that a
    // request of whatever kind would be seen, also one set off by the end of a call.
    await pass(600_000);
    // Somebody is called, and not after all.
    callUi.getState().setHud({ owner: "dm" });
    callUi.getState().clearHud("dm");
    await pass(1000);
    expect(service.sentSince()).toEqual([]);
    expect(state()).toMatchObject({ error: "Канал заполнен.", failed: true });
  });

  test("stays lost when the member left meanwhile, or talks in a call", async () => {
    for (const turnAway of [
      ({ room }: Awaited<ReturnType<typeof aMutedMember>>) => room.leaveChannel(),
      ({ callUi }: Awaited<ReturnType<typeof aMutedMember>>) =>
        callUi.getState().setHud({ owner: "dm" } as CallHud),
    ]) {
      // Each way of turning away gets a fresh room and comes between the cut and the new
      // connection. The 5 s are longer than the 3 s that bring a member back above, so the silence
      // is not mere waiting.
      const member = await aMutedMember();
      member.gateway.disconnect();
      turnAway(member);
      member.gateway.connect();
      await member.pass(5000);
      expect(member.service.sentSince("voice.join")).toEqual([]);
    }
  });
});

describe("a migration", () => {
  const order = { channelId: 5, wsUrl: NODE, reasonCode: "optimal_region", seq: 3 };

  test("takes the session along once, however often it is ordered", async () => {
    const { gateway, service, state, room } = await aMutedMember();
    // Named for another session, this order is passed over. Of the two that follow with the same
    // seq 3 one is carried out, hence the single join and no leave.
    gateway.receive("voice.migrate", { ...order, voiceSessionId: "another" });
    gateway.receive("voice.migrate", order);
    gateway.receive("voice.migrate", order);
    expect(state().error).toBe("Администратор переносит голосовой сервер...");
    await settled();
    expect(state()).toMatchObject({ connected: true, muted: true, voiceSocketUrl: NODE });
    expect(service.sentSince("voice.join", "voice.leave")).toMatchObject([{ url: NODE }]);

    // He is already on this server, so there is nothing to do. The order must not use up its
    // number either: the next one also has seq 4, names another server, and is obeyed.
    service.sockets.at(-1)!.receive("voice.migrate", { ...order, seq: 4 });
    expect(state().error).toBeNull();
    service.sockets.at(-1)!.receive("voice.migrate", { ...order, seq: 4, wsUrl: GATEWAY });
    await settled();
    expect(state()).toMatchObject({ connected: true, voiceSocketUrl: GATEWAY });
    expect(room.producers.get("microphone")).toMatchObject({ paused: true });
  });

  test("is no way to stay for who leaves on the way", async () => {
    const { gateway, service, room, pass } = await aMutedMember();
    // The join on the new server hangs, so he leaves in the middle of the migration. A join that
    // went on regardless would leave him in rooms().
    service.answers["voice.join"] = () => new Promise(() => {});
    gateway.receive("voice.migrate", order);
    await settled();
    room.leaveChannel();
    await pass(2000);
    expect(service.rooms()).toEqual([]);
  });

  test("to a server that can't be reached ends on the old one", async () => {
    const { gateway, service, state, pass } = await aMutedMember();
    service.unreachable.add(NODE);
    gateway.receive("voice.migrate", order);
    await settled();
    expect(state().error).toBe("Не удалось сменить голосовой сервер. Переподключаемся...");
    // The retry has to go back to the old address. Had the unreachable one been kept, he would
    // fail there again.
    await pass(1500);
    await settled();
    expect(state()).toMatchObject({ connected: true, muted: true, voiceSocketUrl: GATEWAY });
  });
});

describe("who is moved", () => {
  test("joins there as he was, and goes on reading why", async () => {
    const { gateway, service, state, voice, pass } = await aMutedMember();
    // Comes ahead of the move and has to be ignored for its reasonCode. Taken as a kick without a
    // target, it would make him leave, and the move would then find nobody to take along.
    gateway.receive("voice.kicked", { channelId: 5, reasonCode: "member_moved" });
    const target = { targetChannelId: 6, targetChannelName: "Тихая", guildId: 7 };
    gateway.receive("voice.moved", { channelId: 5, ...target });
    const notice = "Вас переместили в другой голосовой канал.";
    expect(state().error).toBe(notice);
    await settled();
    expect(state()).toMatchObject({ connected: true, roomId: 6, muted: true, error: notice });
    expect(service.rooms()).toEqual([6]);
    expect(voice.getState()).toMatchObject({
      voiceChannel: { id: 6, name: "Тихая", guildId: 7 },
      voiceMode: "hidden",
      focusChannelId: 6,
      voiceLeft: false,
    });
    // The 8000 ms run from his connection in channel 6. The notice is set after he has left
    // channel 5, since losing a connection clears it.
    await pass(8000);
    expect(state()).toMatchObject({ connected: true, error: null });
  });

  test("while he is still asked for his microphone joins there, and nowhere else", async () => {
    const { gateway, service, state, devices, join } = aRoom();
    const open = devices.getUserMedia.bind(devices);
    let allow = (): void => {};
    // Each request puts its own resolver into allow, so a later request waits until allow is
    // called again.
    devices.getUserMedia = async () => {
      await new Promise<void>((resolve) => (allow = resolve));
      return open();
    };
    await join(5);
    // He is not connected yet. The move counts because session.joining is set, and the join of
    // channel 5 must not finish once he is allowed the microphone.
    gateway.receive("voice.moved", { channelId: 5, targetChannelId: 6, guildId: 7 });
    allow();
    await settled();
    allow();
    await settled();
    expect(state()).toMatchObject({ connected: true, roomId: 6 });
    expect(service.rooms()).toEqual([6]);
  });

  test("out of the channel stays out, and reads why, also on another page", async () => {
    const { gateway, state, voice, pass, log } = await aMutedMember();
    // Meant for channel 4, so neither its order nor its reason reaches him. The next one names his
    // own channel as the target, which is no move: he is put out, and without a reason he reads
    // the default text.
    gateway.receive("voice.kicked", { channelId: 4, reason: "Не сюда" });
    gateway.receive("voice.kicked", { channelId: 5, targetChannelId: 5 });
    await pass(5000);
    expect(state()).toMatchObject({
      connected: false,
      users: [2],
      error: "Доступ к голосовому каналу закрыт.",
    });
    expect(voice.getState().voiceLeft).toBe(true);
    expect(log.at(-1)).toBe("tell: Доступ к голосовому каналу закрыт.");
  });
});

test("a slow network asks for a relay, and a changed one for another way and other servers", async () => {
  const connection = Object.assign(new EventTarget(), { effectiveType: "3g" });
  vi.stubGlobal("navigator", Object.assign(Object.create(navigator), { connection }));
  const { room, service, pass } = await aMutedMember();
  const hints = () => service.sentSince("voice.rebalanceHint").map(({ payload }) => payload);
  expect(room.session.forceRelay).toBe(true);
  connection.effectiveType = "4g";
  // From 3g to 4g the relay is no longer forced, both transports look for another way, and one
  // hint names the preferred servers.
  connection.dispatchEvent(new Event("change"));
  await settled();
  expect(room.session.forceRelay).toBe(false);
  expect(service.sentSince("voice.restartIce", "voice.rebalanceHint")).toMatchObject([
    { event: "voice.restartIce" },
    { event: "voice.restartIce" },
    { payload: { channelId: 5, preferredNodeIds: ["msk-1"] } },
  ]);
  // The hint is repeated once in these 30 s. After he leaves, twice that time brings none, so the
  // repetition ends with the session.
  await pass(30_000);
  expect(hints()).toHaveLength(1);
  room.leaveChannel();
  await pass(60_000);
  expect(hints()).toEqual([]);
});
