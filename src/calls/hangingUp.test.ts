/*
 * Hangs up at successive moments of a call and checks what is left: who is in a voice room, what
 * still rings, how many captures run. A fresh `aCall()` is built for each moment, a call is begun
 * without awaiting it, `settled(step)` lets it get a little further, and then `endCall` cuts in.
 * What the service and the gateway were told is compared with the client's own state, since either
 * may lag behind the other.
 */
import { expect, test } from "vitest";
import { settled } from "../core/aClock.testing";
import type { Id } from "../core/records";
import { aCall } from "./aCall.testing";

/** From the press to the moment when the call stands, and a little longer. */
const STEPS = 24;
const NODE = "https://msk-1.velmora.test";

type Call = ReturnType<typeof aCall>;

/** The service runs calls on a voice server of their own. */
function onNode({ service: { answers } }: Call): void {
  // Taken before the handler is replaced, as the new one still needs it for sockets that reach
  // `NODE`.
  const join = answers["dm.voice.join"]!;
  answers["dm.voice.join"] = (payload, socket) =>
    socket.url === NODE ? join(payload, socket) : { redirect: { wsUrl: NODE } };
}

/**
 * The promise is dropped on purpose: awaiting it would leave no moment inside the call's start to
 * hang up in. The operations never reject, so nothing goes unhandled.
 */
const place = (dialogId: Id) => (call: Call) =>
  void call.store.getState().startOutgoingCall("audio", dialogId);
const answer = (call: Call) => {
  call.invited(5);
  void call.store.getState().acceptIncomingCall();
};

// Calling 5 again is the harder case: the dialog is the same, so only the identity that `holdCall`
// compares tells the old call's late steps from the new call.
test.each([
  { what: "places a call", begin: place(5), next: 6 },
  { what: "places a call", begin: place(5), next: 5 },
  { what: "answers", begin: answer, next: 6 },
  { what: "places a call on a voice server", begin: place(5), next: 6, prepare: onNode },
  { what: "places a call on a voice server", begin: place(5), next: 5, prepare: onNode },
  { what: "answers on a voice server", begin: answer, next: 5, prepare: onNode },
])(
  "who $what, hangs up at any moment and calls $next is in that call alone",
  async ({ begin, next, prepare }) => {
    for (let step = 0; step < STEPS; step += 1) {
      const call = aCall();
      const { store, service, ringing, runningCaptures, now } = call;
      const at = `after ${step} steps`;
      prepare?.(call);
      service.slowDown(() => settled(2));
      begin(call);
      await settled(step);
      store.getState().endCall();
      // Nothing is awaited after `endCall`, so the first call's leftovers run while the second one
      // starts.
      place(next)(call);
      await settled(60);
      expect([at, now().callState.status, now().roomId, now().connected]).toEqual([
        at,
        "outgoing",
        next,
        true,
      ]);
      // Anything left of the first call would show here as a second room, a second ringing id or a
      // second capture.
      expect([at, service.rooms(), [...ringing], runningCaptures()]).toEqual([
        at,
        [next],
        [call.callId()],
        1,
      ]);
      store.getState().endCall();
      await settled(20);
      expect([at, service.rooms(), [...ringing], runningCaptures()]).toEqual([at, [], [], 0]);
      call.stop();
    }
  },
  60_000,
);

test.each([
  { what: "his line is away", cause: ({ gateway }: Call) => gateway.disconnect() },
  {
    what: "the call moves to another server",
    // The session id is read when the move is triggered; it exists because the call has had 30
    // steps to load its session.
    cause: ({ gateway, session }: Call) =>
      gateway.receive("dm.voice.migrate", {
        dialogId: 5,
        voiceSessionId: session.getState()!.room.session.voiceSessionId,
        reasonCode: "manual_admin",
        wsUrl: NODE,
        seq: 1,
      }),
  },
])(
  "who hangs up while $what is out of the call as soon as that can be heard",
  async ({ cause }) => {
    for (let step = 0; step < STEPS; step += 1) {
      const call = aCall();
      const { store, service, gateway, runningCaptures, pass } = call;
      place(5)(call);
      await settled(30);
      service.slowDown(() => settled(2));
      cause(call);
      await settled(step);
      store.getState().endCall();
      await settled(5);
      gateway.connect();
      await settled(60);
      await pass(5000);
      expect([step, service.rooms(), runningCaptures()]).toEqual([step, [], 0]);
      call.stop();
    }
  },
  60_000,
);

test("who answers and hangs up at any moment lets nobody wait for him", async () => {
  for (let step = 0; step < STEPS; step += 1) {
    const call = aCall();
    call.service.slowDown(() => settled(2));
    answer(call);
    await settled(step);
    call.store.getState().endCall();
    await settled(60);
    // Exactly one answer may go out: none would leave the caller waiting, and both would
    // contradict each other.
    const told = call.said().filter((event) => event === "accept" || event === "reject");
    expect([step, told]).toEqual([step, [expect.any(String)]]);
    // The caller repeats himself when he has not heard the refusal.
    call.invited(5);
    // A declined call must stay silent when its invitation is repeated, while one that was
    // accepted and then left may ring again.
    const isDeclined = told[0] === "reject";
    expect([step, call.status()]).toEqual([step, isDeclined ? "idle" : "incoming"]);
    call.stop();
  }
});

test("whoever ends it, a call that met another one before it stood rings no longer", async () => {
  for (const isOwnEnd of [true, false]) {
    const call = aCall();
    // A slow line: the way into the voice room is still being looked for.
    Object.assign(call.dependencies, { rankNodes: () => new Promise(() => {}) });
    place(5)(call);
    await settled(30);
    // Without this check, the empty set expected below would also pass for a call that never rang.
    expect([...call.ringing]).toEqual([call.callId()]);
    const theirs = { dialogId: 5, fromUserId: 2, callId: "theirs" };
    call.gateway.receive("dm.voice.invite", theirs);
    if (isOwnEnd) call.store.getState().endCall();
    else call.gateway.receive("dm:5:voice.end", { ...theirs, reason: "ended" });
    await settled(30);
    expect([isOwnEnd, [...call.ringing]]).toEqual([isOwnEnd, []]);
    const refused = call.service.sentSince("dm.voice.reject").map(({ payload }) => payload.callId);
    // Only the user's own hang-up has to refuse their call; one that they ended themselves needs
    // no answer.
    expect(refused).toEqual(isOwnEnd ? ["theirs"] : []);
  }
});
