/*
 * Plays whole calls through the store and checks what the user, the service and the log get to
 * know of them. Tests press the store's actions or feed events in through gateway.receive, let
 * things happen with settled or pass, and then read state, tones, log and sent events. Reading
 * said() also empties it, so a bare said() drops the events of the set-up and the order of reads
 * matters. Most tests of a running call begin with aPlacedCall, while those about ringing use
 * invited, whose call id is "theirs" unless another is given.
 */
import { describe, expect, onTestFinished, test } from "vitest";
import { settled } from "../core/aClock.testing";
import { readCallLog } from "../core/dialogs/callLog";
import { HANGING_UP_MS } from "../core/dialogs/callTimes";
import type { Channel, Dialog, Id } from "../core/records";
import { learnServiceTime } from "../core/serviceTime";
import { forceDmCallClose } from "../voice/forceDmCallClose";
import { aCall } from "./aCall.testing";
import { isMicrophoneOff } from "../voice/session/ownMicrophone";

const MINUTE_MS = 60_000;

/** The member 1 calls 2, who is heard from then on unless `isRinging`. */
async function aPlacedCall({ isRinging = false, dialogId = 5 } = {}) {
  const call = aCall();
  // Not awaited: the placing runs on while settled lets its steps happen, as it does when a button
  // is pressed.
  void call.store.getState().startOutgoingCall("audio", dialogId);
  await settled(30);
  // Seeing both members in the room is what turns the outgoing call into a connected one.
  if (!isRinging) call.showsPeople(dialogId, [1, 2]);
  return {
    ...call,
    // Fills in the ids of the call and of its present session, read at the moment of the notice.
    // What more holds is spread last and replaces them, so { callId: "earlier" } makes a notice
    // about another call.
    notice: (event: string, more = {}) => {
      call.gateway.receive(`dm:${dialogId}:voice.${event}`, {
        dialogId,
        callId: call.callId(),
        voiceSessionId: call.session.getState()?.room.session.voiceSessionId,
        ...more,
      });
    },
  };
}

test("one calls, somebody comes, and the end leaves nothing behind but one line", async () => {
  const { now, store, gateway, said, log, ringing, runningCaptures, tones, callUi } = aCall();
  const { startOutgoingCall, toggleAudio, endCall } = store.getState();
  void startOutgoingCall("audio", 5);
  // A second press.
  void startOutgoingCall("audio", 5);
  // Both presses have had their time by now, and a single invite and join show that the second one
  // was ignored.
  await settled(30);
  expect(said()).toEqual(["invite", "join"]);
  expect(now()).toMatchObject({ connected: true, callState: { status: "outgoing" } });
  // tones holds what sounds at this moment, not a history: it is empty again as soon as 2 is in
  // the room.
  expect([tones, callUi.getState().hud?.owner]).toEqual([["outgoing"], "dm"]);

  // No accept is sent here. The list with 2 in it is enough to connect the call.
  gateway.receive("dm.voice.users", { dialogId: 5, userIds: [1, 2] });
  expect(now().callState).toMatchObject({ status: "connected", type: "audio", fromUserId: 1 });
  expect(tones).toEqual([]);
  // Muted before the end on purpose: the state after the call still says muted, so the user's
  // choice outlasts it.
  toggleAudio();
  endCall();
  await settled();
  expect(now()).toMatchObject({ connected: false, muted: true, users: [] });
  // The invite and the join were taken out by the earlier read, so leave is all that remains.
  expect([said(), log(), [...ringing], runningCaptures()]).toEqual([["leave"], ["ended 5"], [], 0]);
  expect(callUi.getState().hud).toBeNull();
});

describe("a call that rings", () => {
  test("and was declined is declined again, unheard, and a new one rings", async () => {
    const { invited, store, status, said, tones } = aCall();
    invited(5);
    store.getState().rejectIncomingCall();
    expect(said()).toEqual(["reject"]);
    // The same call id once more. It is rejected again without a tone or a change of status, while
    // the different id that follows rings as usual.
    invited(5);
    expect([status(), said(), tones]).toEqual(["idle", ["reject"], []]);
    invited(5, { callId: "the next" });
    expect(status()).toBe("incoming");
  });

  test("is answered with what the user's own button says", async () => {
    for (const type of ["audio", "video", "screen"] as const) {
      const { invited, store, now, callId } = aCall();
      invited(5, { callType: "video" });
      // Placing a call in a dialog that already rings answers that ring, which is why the id is
      // "theirs". The pressed type counts, not the invited one: "audio" leaves the camera off
      // although the invitation says "video".
      void store.getState().startOutgoingCall(type, 5);
      await settled(30);
      const { cameraOn, screenOn } = now();
      expect([callId(), cameraOn, screenOn]).toEqual([
        "theirs",
        type === "video",
        type === "screen",
      ]);
    }
    const running = aCall();
    // An offer that is passed in needs no ring before it, and its own type is used: "screen"
    // starts the screen.
    const offer = { dialogId: 7, callId: "theirs", callType: "screen", fromUserId: 2 };
    void running.store.getState().acceptIncomingCall(offer);
    await settled(30);
    expect(running.now().screenOn).toBe(true);
  });

  test("and is answered on another device ends this one's room", async () => {
    const { invited, gateway, voice, told } = aCall();
    // The user sits in a voice channel while the dialog rings. This client hasn't answered, so the
    // accept must come from elsewhere, and the channel here is given up with a word about it.
    voice.getState().setVoiceChannel({ id: 12, name: "Кухня", type: "voice" } as Channel);
    invited(5);
    await settled(10);
    gateway.receive("dm:5:voice.accept", { dialogId: 5, callId: "theirs" });
    expect(voice.getState().voiceChannel).toBeNull();
    expect(told).toEqual(["Вы подключились с другого устройства."]);
  });

  test("from somebody who is blocked now is declined", async () => {
    const { invited, store, status, said } = aCall();
    invited(5);
    // endCallWith looks for the peer in the stored dialog, so the dialog has to arrive first.
    await settled(10);
    // 3 is not the peer of dialog 5 and changes nothing. 2 is, and because the call still rings it
    // is declined instead of closed.
    store.getState().endCallWith(3);
    expect(status()).toBe("incoming");
    store.getState().endCallWith(2);
    expect([status(), said()]).toEqual(["idle", ["reject"]]);
  });

  test("is answered: nothing rings any more, and the service hears of it once", async () => {
    const { invited, store, now, tones, said, log, callUi } = aCall();
    invited(5, { callType: "screen" });
    // A repeated invitation of the same call adds no second tone.
    invited(5);
    expect([now().callState.status, tones]).toEqual(["incoming", ["incoming"]]);
    expect(callUi.getState().hud).toBeNull();
    const { acceptIncomingCall } = store.getState();
    void acceptIncomingCall();
    // The second press must not answer twice: one join and one accept are expected.
    void acceptIncomingCall();
    await settled(30);
    // Whoever answers somebody's screen doesn't show his own.
    expect(now().callState).toMatchObject({ status: "connected", type: "audio", callId: "theirs" });
    // The room is joined before the accept is said. The log is empty because a call that was
    // answered and still runs is neither missed nor ended.
    expect([tones, said(), log()]).toEqual([[], ["join", "accept"], []]);
  });

  // The name, what happens, the expected lines of the log and the expected events to the service,
  // in this order. A ring that was answered elsewhere leaves no line, one that nobody answered
  // leaves "missed 5", and a reject is sent just for the decline made here.
  type End = [string, (call: ReturnType<typeof aCall>) => void | Promise<void>, string[], string[]];
  test.each<End>([
    [
      "declined here",
      (call) => call.store.getState().rejectIncomingCall(),
      ["missed 5"],
      ["reject"],
    ],
    ["taken back", (call) => hear(call, "end", { reason: "ended" }), ["missed 5"], []],
    ["answered on another client", (call) => hear(call, "accept"), [], []],
    [
      "answered elsewhere, as the group hears",
      (call) => hear(call, "end", { reason: "answered" }),
      [],
      [],
    ],
    ["answered elsewhere, as the room shows", (call) => showsRoom(call, [1, 2]), [], []],
    ["over, as the room shows", (call) => showsRoom(call, [2], []), ["missed 5"], []],
    [
      "given up by a caller who never came into the room",
      (call) => {
        // The room is known and nobody is in it, so the ring is over within 20 seconds. The next
        // case has no such news of the room and waits 70.
        showsRoom(call, []);
        return call.pass(20_000);
      },
      ["missed 5"],
      [],
    ],
    ["never ended by the service", (call) => call.pass(70_000), ["missed 5"], []],
  ])(
    "and is %s stops ringing, and the next one rings again",
    async (_what, happen, logged, told) => {
      const call = aCall();
      call.invited(5);
      await settled(10);
      await happen(call);
      await settled(10);
      expect([call.status(), call.tones, call.log(), call.said()]).toEqual([
        "idle",
        [],
        logged,
        told,
      ]);
      // Whichever way the ring ended, no microphone may be left open.
      expect(call.runningCaptures()).toBe(0);
      // A new id has to ring, which shows that the ending left nothing behind that blocks the next
      // call.
      call.invited(5, { callId: "the next" });
      expect(call.status()).toBe("incoming");
    },
  );

  function hear({ gateway }: ReturnType<typeof aCall>, event: string, more = {}): void {
    // Speaks of the ringing call on the channel of dialog 5. What more holds can replace the ids.
    gateway.receive(`dm:5:voice.${event}`, { dialogId: 5, callId: "theirs", ...more });
  }
  /** One after another. */
  function showsRoom({ rooms }: ReturnType<typeof aCall>, ...people: Id[][]): void {
    for (const userIds of people) {
      // Each step replaces the whole map, so [2] followed by [] looks like a caller who came into
      // the room and left it.
      rooms.setState({ voiceStates: new Map([[5, { userIds, callId: "theirs" }]]) });
    }
  }

  test("for a group goes on when somebody else answers or declines", async () => {
    const { invited, gateway, status } = aCall();
    invited(7);
    await settled(10);
    // In a group this may be another member's answer, so it doesn't stop the ring.
    gateway.receive("dm:7:voice.accept", { dialogId: 7, callId: "theirs" });
    // The call id fits, but the dialog is 5 and the ring is in 7. Both have to match.
    gateway.receive("dm:5:voice.end", { dialogId: 5, callId: "theirs" });
    expect(status()).toBe("incoming");
  });

  test("is declined for a dialog that is closed to the user, and rings on without a line", async () => {
    // axios recognizes its own errors by the isAxiosError flag, so this plain Error passes for an
    // HTTP refusal whose status can be read.
    const refusal = Object.assign(new Error("403"), {
      isAxiosError: true,
      response: { status: 403 },
    });
    const closed = aCall({ getDialog: () => Promise.reject(refusal) });
    closed.invited(5);
    // Without a response nothing is known about the user's access, so this failure must not
    // decline the call as the 403 does.
    const cut = aCall({ getDialog: () => Promise.reject(new Error("Network Error")) });
    cut.invited(5);
    await settled(10);
    expect([closed.status(), closed.said(), cut.status()]).toEqual([
      "idle",
      ["reject"],
      "incoming",
    ]);
  });
});

describe("a placed call", () => {
  test("that is declined ends in a dialog of two, and goes on in a group", async () => {
    const pair = await aPlacedCall({ isRinging: true });
    pair.notice("reject", { fromUserId: 2, reason: "rejected" });
    const group = await aPlacedCall({ isRinging: true, dialogId: 7 });
    group.notice("reject", { fromUserId: 2, reason: "rejected" });
    // In the dialog of two the decline closes the call without a line in the log. In the group it
    // is merely remembered in declinedIds, since others may still answer.
    expect([pair.status(), pair.log(), group.status()]).toEqual(["idle", [], "outgoing"]);
    expect(group.now().declinedIds).toEqual([2]);
    group.store.getState().endCall();
    expect(group.now().declinedIds, "and may be called again").toEqual([]);
  });

  test("hears nothing that is said of an earlier one, or in another dialog", async () => {
    const { notice, gateway, status } = await aPlacedCall({ isRinging: true });
    // The first event names another dialog, the next two the right dialog with an old call id.
    // Either mismatch is enough for an event to be ignored.
    gateway.receive("dm.voice.reject", { dialogId: 6, fromUserId: 3, reason: "rejected" });
    notice("reject", { fromUserId: 2, reason: "rejected", callId: "earlier" });
    notice("end", { reason: "ended", callId: "earlier" });
    expect(status()).toBe("outgoing");
  });

  test("that nobody answers stays open for a while", async () => {
    const { pass, now, said, status, log } = await aPlacedCall({ isRinging: true });
    said();
    await pass(MINUTE_MS);
    // After a minute the ringing is withdrawn with a reject, yet the status becomes "connected":
    // the caller stays in the room alone, with a warning. Three more minutes end that as well.
    expect([now().callState.status, said()]).toEqual(["connected", ["reject"]]);
    expect(now().callWarning).toMatch(/^Пользователь не ответил/);
    await pass(3 * MINUTE_MS);
    expect([status(), log()]).toEqual(["idle", ["ended 5"]]);
    const [{ startedAt, endedAt }] = JSON.parse(localStorage.getItem("dm-call-log:5")!);
    expect(endedAt, "nobody has talked").toBe(startedAt);
  });

  test("rings its whole time, however short the one before was", async () => {
    const { store, pass, status } = await aPlacedCall({ isRinging: true });
    await pass(MINUTE_MS / 2);
    store.getState().endCall();
    await store.getState().startOutgoingCall("audio", 6);
    // With a timer left over from the first call, its 30 seconds and these 30 would make the full
    // minute and stop the ringing here. The second call has its own minute and reaches it half a
    // minute later.
    await pass(MINUTE_MS / 2);
    expect(status()).toBe("outgoing");
    await pass(MINUTE_MS / 2);
    expect(status()).toBe("connected");
  });

  test("is reported on only once somebody has answered", async () => {
    const { store, transports, service, notice, pass } = await aPlacedCall({
      isRinging: true,
    });
    for (const transport of transports) {
      // Gives the transports statistics to read. An empty Map is a report without entries, which
      // is enough to have "stats" sent.
      Object.assign(transport, { getStats: () => Promise.resolve(new Map()) });
    }
    const reports = () => {
      const names = ["outputMute", "rebalanceHint", "stats"].map((name) => `dm.voice.${name}`);
      // Keeps the names alone, because the test asks which reports went out and not what they
      // contain.
      return service.sentSince(...names).map(({ event }) => event);
    };
    // Toggled while it still rings, so nothing is sent yet. After the accept the mute is reported
    // without another press.
    store.getState().toggleOutputMute();
    // Forty seconds stay below the minute after which an unanswered call counts as connected, so
    // the accept alone can start the reports.
    await pass(40_000);
    expect(reports()).toEqual([]);
    notice("accept");
    await settled(10);
    // Sorted, because the order in which the three are sent is no part of the rule.
    expect(reports().toSorted()).toEqual([
      "dm.voice.outputMute",
      "dm.voice.rebalanceHint",
      "dm.voice.stats",
    ]);
  });

  test("that is refused says so, and stands in the way of no other call", async () => {
    const { store, service, told, status, now, invited, ringing, runningCaptures } = aCall();
    // Kept so that the usual answer can be put back for the last call.
    const join = service.answers["dm.voice.join"]!;
    // The service refuses by answering with an error text, and the user is told that very text.
    service.answers["dm.voice.join"] = () => ({
      error: "Пользователь не принимает от вас звонки.",
    });
    await store.getState().startOutgoingCall("audio", 5);
    await settled(20);
    expect([status(), told]).toEqual(["idle", ["Пользователь не принимает от вас звонки."]]);
    expect([[...ringing], runningCaptures()]).toEqual([[], 0]);

    // A refusal must not leave the client busy: first a ring in another dialog gets through, then
    // a new call to the same dialog.
    invited(6);
    expect(status()).toBe("incoming");
    store.getState().rejectIncomingCall();
    service.answers["dm.voice.join"] = join;
    await store.getState().startOutgoingCall("audio", 5);
    expect(now()).toMatchObject({ connected: true, callState: { status: "outgoing" } });
  });

  test("that does not come about leaves a record for who looks into it", async () => {
    const { store, service, callId, status } = aCall();
    service.answers["dm.voice.createTransport"] = () => ({ error: "Голосовой сервер занят." });
    const placing = store.getState().startOutgoingCall("video", 5);
    // The id is read while the call is still being placed, because the state is idle again once
    // the placing has failed.
    const failed = { dialogId: 5, callId: callId(), type: "video" };
    await placing;
    expect(status()).toBe("idle");
    // The stage names the step that failed: here the join had worked, and the sending transport
    // was refused.
    expect(window.__lastDmCallFailure).toMatchObject({
      ...failed,
      stage: "send_transport_create",
      error: { message: "Голосовой сервер занят." },
    });
  });

  test("that has no line says so in words of its own", async () => {
    const awaitGateway = () => Promise.reject(new Error("websocket error"));
    const { store, told, status } = aCall({ awaitGateway });
    await store.getState().startOutgoingCall("audio", 5);
    // The raw "websocket error" is not shown. This differs from a refusal by the service, whose
    // words are passed on as they are.
    expect([status(), told]).toEqual(["idle", ["Не удалось начать звонок."]]);
  });

  test("meets the one of the other, who calls at the same moment", async () => {
    const { invited, store, now, said } = aCall();
    void store.getState().startOutgoingCall("audio", 5);
    // The other's invitation arrives while this client's own call is being placed. The client
    // takes over the id "theirs" and accepts, and the call is connected without anybody pressing a
    // button.
    invited(5);
    await settled(30);
    expect(now().callState).toMatchObject({ status: "connected", callId: "theirs" });
    // One join serves both calls. The accept follows it instead of a second joining.
    expect(said()).toEqual(["invite", "join", "accept"]);
  });

  test("rings on through a lost line, and is asked for again", async () => {
    const { gateway, pass, now, said } = await aPlacedCall({ isRinging: true });
    gateway.disconnect();
    // Drops the first invite and join, so that what is read at the end belongs to the new
    // connection.
    said();
    gateway.connect();
    await pass(1500);
    await settled(30);
    expect(now()).toMatchObject({ connected: true, callState: { status: "outgoing" } });
    // The other way round than at first, when the invite went before the join: here the room is
    // entered again before the others are called again.
    expect(said()).toEqual(["join", "invite"]);
  });
});

test("a call begins with sound, whatever the last one was heard with", async () => {
  const { store, now } = await aPlacedCall();
  store.getState().toggleOutputMute();
  expect(now().outputMuted).toBe(true);
  store.getState().endCall();
  // Reset by the end of the call, unlike the microphone's mute, which the first test sees outlast
  // it.
  expect(now().outputMuted).toBe(false);
});

test("a group's next call shows what it is called by now", async () => {
  let name = "Дача";
  const participants = [1, 2, 3].map((id) => ({ id, username: `№${id}` }));
  // Reads name anew at each request. A title kept from the first round would still say "Дача" in
  // the second.
  const getDialog = () => Promise.resolve({ id: 7, isGroup: true, name, participants } as Dialog);
  const { store, now } = aCall({ getDialog });
  for (const title of ["Дача", "Баня"]) {
    name = title;
    void store.getState().startOutgoingCall("audio", 7);
    await settled(30);
    expect(now().callTitle).toBe(title);
    store.getState().endCall();
  }
});

test("a call is noted by the service's time, as messages are", async () => {
  const HOUR_MS = 60 * MINUTE_MS;
  const learn = (ahead: number): void => {
    // A message stamped ahead of the local clock is how the client learns the difference between
    // the two clocks.
    const createdAt = new Date(Date.now() + ahead).toISOString();
    learnServiceTime("dm.notify", { createdAt });
  };
  learn(HOUR_MS);
  // The learnt difference belongs to the module and not to the call, so it is set back to zero for
  // the tests that follow, even if this one fails.
  onTestFinished(() => learn(0));
  const { store, clock } = await aPlacedCall();
  store.getState().endCall();
  const [{ endedAt }] = JSON.parse(localStorage.getItem("dm-call-log:5")!);
  // Three digits allow a deviation of 0.0005 hours, or 1.8 seconds.
  expect((endedAt - clock.now()) / HOUR_MS).toBeCloseTo(1, 3);
});

test("who leaves a call that goes on and joins it again has a line for each stay", async () => {
  const { store, service, showsPeople, pass } = aCall();
  const join = service.answers["dm.voice.join"]!;
  // Both joins are answered with the same call id, so the two stays belong to one call that went
  // on in between.
  service.answers["dm.voice.join"] = (...asked) => ({
    ...(join(...asked) as object),
    callId: "theirs",
  });
  for (const minutes of [1, 5]) {
    await store.getState().startOutgoingCall("audio", 7);
    showsPeople(7, [1, 2]);
    await pass(minutes * MINUTE_MS);
    store.getState().endCall();
  }
  // Were stays matched by call id alone, the second would overwrite or lengthen the first. Two
  // lines of 60,000 and 300,000 ms show that each is kept by itself.
  const stays = readCallLog(7, 1).map((stay) => Number(stay.endedAt) - Number(stay.startedAt));
  expect(stays).toEqual([MINUTE_MS, 5 * MINUTE_MS]);
});

test("a call begins with the settings of that moment", async () => {
  const { store, now, service } = aCall();
  localStorage.setItem("voiceUserVolumes", '{"2":0.4}');
  localStorage.setItem("voiceOutputVolume", "0.5");
  // Still the old volume, although the storage has changed: the settings are read when a call
  // starts, not when they are written.
  expect(now().settings.outputVolume).toBe(1);
  void store.getState().startOutgoingCall("audio", 5);
  await settled(30);
  expect(now()).toMatchObject({ userVolumes: { 2: 0.4 }, settings: { outputVolume: 0.5 } });
  expect(service.rooms()).toEqual([5]);
});

test("a refused microphone is told on other pages at every try, and no more once it works", async () => {
  const { devices, store, now, told } = aCall({ isDialogOpen: () => false });
  // Bound to devices, so that the real method still has its receiver when it is put back later.
  const getMicrophone = devices.getUserMedia.bind(devices);
  devices.getUserMedia = () => Promise.reject(new DOMException("refused", "NotAllowedError"));
  void store.getState().startOutgoingCall("audio", 5);
  await settled(30);
  expect(now().micError).toMatch(/^Доступ к микрофону запрещен/);
  store.getState().toggleAudio();
  await settled(10);
  // The start of the call and the press of the button are two tries, and each tells the same
  // message.
  expect(told).toEqual([now().micError, now().micError]);
  devices.getUserMedia = getMicrophone;
  await store.getState().retryMic();
  expect(now()).toMatchObject({
    microphoneOn: true,
    muted: false,
    micError: null,
    callError: null,
  });
  // Still two: the retry that worked has cleared micError and told nothing.
  expect(told).toHaveLength(2);
});

test("a microphone that is turned down to nothing counts as off, and its press says why", async () => {
  const { store, media, now, told, callUi, page } = aCall({ isDialogOpen: () => false });
  const turnTo = (gain: number): void => {
    store.getState().updateMicGain(gain);
    page.changeSettings();
  };
  void store.getState().startOutgoingCall("audio", 5);
  await settled(30);
  turnTo(0);
  // Asks the media state and the hud together, because both must agree on whether the microphone
  // is off.
  const isOff = (): unknown => [isMicrophoneOff(media.getState()), callUi.getState().hud?.micMuted];
  // Turning the gain down tells nothing by itself. The explanation comes with the press.
  expect([isOff(), told]).toEqual([[true, true], []]);
  store.getState().toggleAudio();
  expect(isOff()).toEqual([true, true]);
  expect(now().callWarning).toMatch(/^Громкость микрофона стоит на нуле/);
  expect(told).toEqual([now().callWarning]);
  turnTo(1);
  // Raising the gain is enough to be heard again, so the press at zero has not left the microphone
  // muted.
  expect(isOff()).toEqual([false, false]);
});

test("a broken way to the server ends no ringing, and is mended for whoever answers", async () => {
  const { transports, gateway, pass, now, said } = await aPlacedCall({ isRinging: true });
  // The list keeps the order in which transports were made, and the sending one was made last.
  const sending = transports.at(-1)!;
  for (const state of ["disconnected", "failed"]) {
    // The property is set as well as the handler called, so that code reading either one sees the
    // same state.
    Object.assign(sending, { connectionState: state });
    sending.handlers.get("connectionstatechange")!(state as never);
  }
  said();
  await pass(3000);
  // Three seconds after the failure nothing has been sent: while it rings, the stage shows the
  // trouble and the room is not left.
  expect([now().connected, now().connectionStage, said()]).toEqual([true, "reconnecting", []]);
  // Now somebody is there to talk to, and this sets off the leave and join that mend the
  // connection.
  gateway.receive("dm.voice.users", { dialogId: 5, userIds: [1, 2] });
  await pass(1500);
  await settled(30);
  expect(said()).toEqual(["leave", "join"]);
  expect(now()).toMatchObject({ connected: true, callState: { status: "connected" } });
  expect(now().connectionStage).toBeNull();
});

test("a relay that failures have forced stays until the network changes", async () => {
  const { transports, service, session, pass } = await aPlacedCall();
  // Offers a relay server, so that a connection by relay is possible. The count in the id keeps
  // the ids of later transports apart.
  service.answers["dm.voice.createTransport"] = ({ direction }) => ({
    id: `${String(direction)} ${transports.length}`,
    iceServers: [{ urls: "turn:relay.test" }],
  });
  const reconnect = async (): Promise<unknown> => {
    session.getState()!.room.recovery.triggerVoiceReconnect("");
    await pass(1500);
    await settled(30);
    // The newest transport shows which policy the last connection was made with.
    return transports.at(-1)!.options.iceTransportPolicy;
  };
  const sending = transports.at(-1)!;
  for (const state of ["disconnected", "failed"]) {
    sending.handlers.get("connectionstatechange")!(state as never);
  }
  await pass(1500);
  await settled(30);
  // The failure has already caused one reconnect. This second one is asked for by hand and still
  // goes by relay, so the choice is remembered beyond a single attempt.
  expect(await reconnect()).toBe("relay");
  // The browser's online event counts as a change of network. After it no policy is set, and
  // WebRTC then allows direct ways as well.
  window.dispatchEvent(new Event("online"));
  expect(await reconnect()).toBeUndefined();
});

test("what the user sends himself is not played to him, and is no company", async () => {
  const { store, service, now, pass, status } = aCall();
  const join = service.answers["dm.voice.join"]!;
  // The answer lists a producer of member 1, who is the user himself.
  service.answers["dm.voice.join"] = (...asked) => ({
    ...(join(...asked) as object),
    producers: [{ producerId: "own-audio", userId: 1, kind: "audio" }],
  });
  void store.getState().startOutgoingCall("audio", 5);
  await settled(40);
  expect([now().remoteStreams, status()]).toEqual([[], "outgoing"]);
  // If his own sound counted as company, the call would still be open after five minutes.
  await pass(5 * MINUTE_MS);
  expect(status()).toBe("idle");
});

describe("a connection that is well again says so also where", () => {
  test("the other one sends nothing", async () => {
    const { transports, now } = await aPlacedCall();
    transports.at(-1)!.tell("disconnected");
    expect(now().connectionStage).toBe("reconnecting");
    // The receiving transport is still "new", which stageOfTransport accepts beside "connected",
    // so the stage becomes null. If "new" didn't count, the result would be "dtls_connecting", and
    // nextConnectionStage would hold a connected call at "reconnecting".
    transports.at(-1)!.tell("connected");
    expect(now().connectionStage).toBeNull();
  });

  test("the user only listens", async () => {
    const { store, devices, gateway, transports, now } = aCall();
    // Without a microphone there is nothing to send, so the sending transport stays "new" and the
    // receiving one has to carry the news alone.
    devices.getUserMedia = () => Promise.reject(new DOMException("refused", "NotAllowedError"));
    void store.getState().startOutgoingCall("audio", 5);
    await settled(30);
    const producer = { dialogId: 5, producerId: "audio-2", userId: 2, kind: "audio" };
    gateway.receive("dm.voice.users", { dialogId: 5, userIds: [1, 2] });
    gateway.receive("dm.voice.newProducer", producer);
    await settled(30);
    const [receiving, sending] = transports;
    expect([receiving!.connectionState, sending!.connectionState]).toEqual(["connected", "new"]);
    receiving!.tell("disconnected");
    expect(now().connectionStage).toBe("reconnecting");
    receiving!.tell("connected");
    expect(now().connectionStage).toBeNull();
  });
});

test("a session that is lost is looked for until the call would have ended anyway", async () => {
  const { gateway, service, pass, status, now, log } = await aPlacedCall();
  // Each attempt to come back is refused, but this text doesn't end the call. The client goes on
  // trying.
  service.answers["dm.voice.join"] = () => ({ error: "Голосовые серверы недоступны." });
  gateway.disconnect();
  gateway.connect();
  await pass(2 * MINUTE_MS);
  // Two things are told apart here: status says the call still exists, connected says there is no
  // session at the moment.
  expect([status(), now().connected]).toEqual(["connected", false]);
  expect(service.sentSince("dm.voice.join").length).toBeGreaterThan(10);
  await pass(MINUTE_MS);
  expect([status(), log()]).toEqual(["idle", ["ended 5"]]);
});

describe("a conversation", () => {
  test("lasts as long as people talk", async () => {
    const { pass, status, said, now, store, log } = await aPlacedCall();
    said();
    await pass(10 * MINUTE_MS);
    // Now and then the lists are read.
    const heard = said().filter((event) => event !== "join");
    expect([status(), heard, now().callWarning]).toEqual(["connected", [], null]);
    store.getState().endCall();
    expect(log()).toEqual(["ended 5"]);
  });

  test("is told that it will end once the others have gone, and is as long as it was with them", async () => {
    const { showsPeople, pass, status, now } = await aPlacedCall({ dialogId: 7 });
    await pass(5 * MINUTE_MS);
    showsPeople(7, [1]);
    // After 5 seconds alone there is no warning yet, after 10 there is. From then on three minutes
    // remain.
    await pass(5000);
    expect(now().callWarning, "a call of two would end now").toBeNull();
    await pass(5000);
    expect(now().callWarning).toMatch(/^Вы один в голосовой комнате/);
    await pass(3 * MINUTE_MS);
    expect(status()).toBe("idle");
    const [{ startedAt, endedAt }] = JSON.parse(localStorage.getItem("dm-call-log:7")!);
    // Counted until the others went: the five minutes with them, without the three minutes and
    // more spent alone.
    expect(endedAt - startedAt).toBe(5 * MINUTE_MS);
  });

  test("goes on when somebody comes back in time", async () => {
    const { showsPeople, pass, status, now } = await aPlacedCall({ dialogId: 7 });
    showsPeople(7, [1]);
    await pass(2 * MINUTE_MS);
    // It is 3 who comes, not 2 who left. Company of either kind stops the countdown, and the ten
    // minutes after it show that it doesn't run on.
    showsPeople(7, [1, 3]);
    await pass(10 * MINUTE_MS);
    expect([status(), now().callWarning]).toEqual(["connected", null]);
  });

  test("ends for whoever comes back and finds nobody", async () => {
    const { gateway, listsPeople, showsPeople, pass, status, now, told } = await aPlacedCall();
    const cut = async (): Promise<void> => {
      // What is read on coming back names nobody but the user, so he returns to an empty room.
      listsPeople([1]);
      gateway.disconnect();
      gateway.connect();
      await pass(1500);
      await settled(30);
    };
    await cut();
    expect(now()).toMatchObject({ connected: true, users: [1] });
    // Within this time the call waits for a late return, and 2 comes just before it is over. The
    // second cut has nobody coming, and 20 seconds end it.
    await pass(18_000);
    showsPeople(5, [1, 2]);
    await pass(MINUTE_MS);
    expect(status(), "the other one was late").toBe("connected");
    await cut();
    await pass(20_000);
    expect([status(), told]).toEqual(["idle", ["Соединение потеряно, звонок завершён."]]);
  });

  test("is back before the service takes its member for gone, however slow the line is", async () => {
    const { session, dependencies, pass, said, now } = await aPlacedCall();
    // Changes the object the running call was given, so that ranking the nodes hangs for good. The
    // reconnect may not depend on its result.
    Object.assign(dependencies, { rankNodes: () => new Promise(() => {}) });
    said();
    session.getState()!.room.recovery.triggerVoiceReconnect("");
    // Half of HANGING_UP_MS has to be enough to be back in the room, which leaves a margin before
    // the service gives the member up.
    await pass(HANGING_UP_MS / 2);
    await settled(30);
    expect([said(), now().connected]).toEqual([["leave", "join"], true]);
  });

  test("is over for a machine that has slept, and was as long as it was awake", async () => {
    const { pass, sleep, gateway, status, told, runningCaptures } = await aPlacedCall();
    await pass(5 * MINUTE_MS);
    sleep(120 * MINUTE_MS);
    gateway.disconnect();
    gateway.connect();
    await pass(5000);
    expect([status(), told, runningCaptures()]).toEqual([
      "idle",
      ["Соединение потеряно, звонок завершён."],
      0,
    ]);
    const [{ startedAt, endedAt }] = JSON.parse(localStorage.getItem("dm-call-log:5")!);
    // The two hours of sleep are left out: the length is 5 minutes, not 125.
    expect(endedAt - startedAt).toBe(5 * MINUTE_MS);
  });

  test("goes on when the computer's clock is set back", async () => {
    const { pass, sleep, said, status, now } = await aPlacedCall();
    await pass(MINUTE_MS);
    said();
    // A negative sleep sets the clock back by a minute. It must not look like a lost connection,
    // so neither a leave nor a join may follow.
    sleep(-MINUTE_MS);
    await pass(5000);
    expect([status(), now().connected, said()]).toEqual(["connected", true, []]);
  });

  test("outlives the word about its own answer that comes between two sessions", async () => {
    const { gateway, notice, status } = await aPlacedCall({ dialogId: 7 });
    gateway.disconnect();
    // An end with the reason "answered" stops the ringing on other clients. Here it arrives
    // between two sessions of a conversation that already runs, and must not be taken for its end.
    notice("end", { reason: "answered" });
    expect(status()).toBe("connected");
  });

  test("stays with the device that was chosen last", async () => {
    const { gateway, service, pass, status, told, runningCaptures } = await aPlacedCall();
    const error = "Вы подключились с другого устройства.";
    // This refusal ends the call at once, unlike one about unavailable servers, after which the
    // client keeps trying. Otherwise two devices would take the call from each other in turn.
    service.answers["dm.voice.join"] = () => ({ error });
    gateway.disconnect();
    gateway.connect();
    await pass(1500);
    await settled(30);
    expect([status(), told, runningCaptures()]).toEqual(["idle", [error], 0]);

    const other = await aPlacedCall();
    // The same words can come as the reason of an end instead of a refused join, with the same
    // outcome.
    other.notice("end", { reason: error });
    expect([other.status(), other.told]).toEqual(["idle", [error]]);
  });

  test("moves into a group with mute and camera", async () => {
    const { store, now, said, log, pictures } = await aPlacedCall();
    store.getState().toggleAudio();
    store.getState().toggleVideo();
    await settled(30);
    expect(now()).toMatchObject({ cameraOn: true, callState: { type: "video" } });
    said();
    // Names the conversation it grows out of. That one is left and logged before the group is
    // invited, and mute and camera go along.
    void store.getState().startOutgoingCall("video", 7, { upgradeFromDialogId: 5 });
    await settled(30);
    expect([said(), log()]).toEqual([["leave", "invite", "join"], ["ended 5"]]);
    expect(now()).toMatchObject({ muted: true, cameraOn: true, roomId: 7, connected: true });
    // One request for a picture in all: the running camera is carried over and not asked for a
    // second time.
    expect(pictures()).toEqual({ asked: 1, live: 1 });
  });

  test("follows the other one into his group, without ringing, and shows there what it did", async () => {
    const { store, now, tones, invited, pictures } = await aPlacedCall();
    store.getState().toggleAudio();
    // Because the invitation names the dialog of the running call, it is followed without a ring.
    invited(7, { upgradeFromDialogId: 5, callType: "video" });
    await settled(30);
    expect(now()).toMatchObject({ muted: true, roomId: 7, callState: { status: "connected" } });
    // The invitation says "video", but the user showed nothing before, so no camera is asked for.
    expect([tones, pictures()]).toEqual([[], { asked: 0, live: 0 }]);

    // The same move with a picture: the screen that is shared goes along, and the call's type is
    // "screen" in spite of the invited "video".
    const sharing = await aPlacedCall();
    await sharing.store.getState().startScreenShare();
    sharing.invited(7, { upgradeFromDialogId: 5, callType: "video" });
    await settled(30);
    expect(sharing.now()).toMatchObject({ screenOn: true, callState: { type: "screen" } });
    expect(sharing.pictures()).toEqual({ asked: 1, live: 1 });
  });

  test("that ends on its way into a group leaves nothing running, and calls nobody", async () => {
    const { store, now, service, pictures, said, status } = await aPlacedCall();
    const { toggleVideo, startOutgoingCall, endCall } = store.getState();
    toggleVideo();
    await settled(30);
    // Answers now take settled(5) and the end comes after settled(2), so it falls into the middle
    // of the move.
    service.slowDown(() => settled(5));
    void startOutgoingCall("video", 7, { upgradeFromDialogId: 5 });
    await settled(2);
    endCall();
    await settled(30);
    expect([pictures().live, now().cameraOn]).toEqual([0, false]);
    said();
    // The conversation it refers to is over, so there is nothing to move, and nobody is invited.
    await startOutgoingCall("video", 7, { upgradeFromDialogId: 5 });
    expect([status(), said()]).toEqual(["idle", []]);
    // An ordinary call afterwards begins without the camera, so the broken move has left no
    // picture waiting.
    void startOutgoingCall("audio", 5);
    await settled(60);
    expect(now()).toMatchObject({ connected: true, cameraOn: false, callState: { type: "audio" } });
  });

  test("is not disturbed by other calls, and ends for a guild's room", async () => {
    const { invited, now, status, log, runningCaptures } = await aPlacedCall();
    const { callState } = now();
    invited(6);
    // Even the same dialog doesn't help an invitation with another call id: the running call keeps
    // its state.
    invited(5, { callId: "another" });
    expect(now().callState).toEqual(callState);
    // Reaches the listener that giveWayToRooms has set up, which spares a call that rings but
    // closes this one.
    forceDmCallClose(12);
    expect([status(), log(), runningCaptures()]).toEqual(["idle", ["ended 5"], 0]);
  });

  test("ends when the service says so of this very stay", async () => {
    const { notice, status } = await aPlacedCall();
    // An older stay, another call, and a decline while people already talk: none of the three may
    // end this conversation. The plain end below carries the present ids and does.
    notice("end", { voiceSessionId: "an earlier one" });
    notice("end", { callId: "another" });
    notice("reject", { fromUserId: 2 });
    expect(status()).toBe("connected");
    notice("end", { reason: "ended" });
    expect(status()).toBe("idle");
  });
});
