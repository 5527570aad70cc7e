/*
 * Runs a voice room set up as a call against a fake service, gateway and clock, and checks what
 * the room's kind changes: the names in its requests, the way it rejoins and the pace of its
 * retries. Every test starts from a member who has already joined, then pushes gateway events or
 * moves the clock by hand. The recorded requests and notes are drained as they are read, so the
 * order of the reads matters.
 */
import { expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aVoiceRoom } from "./aVoiceRoom.testing";
import type { SessionEvent } from "./roomKind";

/** The member 1 in the call "c" of the dialog 5. */
async function aCall() {
  const note = vi.fn<(event: SessionEvent) => void>();
  const onGivenUp = vi.fn<() => void>();
  const call = aVoiceRoom(
    {},
    {
      prefix: "dm.voice",
      key: "dialogId",
      absent: "Not in call",
      transports: ["send", "recv"],
      retryMs: (count) => 800 * (count + 1),
      leavesToRejoin: true,
      callId: () => "c",
      note,
      onGivenUp,
    },
  );
  const { answers } = call.service;
  // Must come before the join, whose requests carry the "dm." prefix and would find no answer
  // under it. Object.entries takes its list first, so the added keys are not prefixed again.
  for (const [event, answer] of Object.entries(answers)) answers[`dm.${event}`] = answer;
  await call.join(5);
  return {
    ...call,
    onGivenUp,
    sent: () =>
      call.service
        .sentSince()
        .map(({ event, payload }) => [event.slice("dm.voice.".length), payload as object]),
    // Emptying the mock's calls makes each reading start where the last one ended.
    notes: () => note.mock.calls.splice(0).map(([{ type }]) => type),
  };
}

test("a kind of room names itself, its place and its call in its own way", async () => {
  const { sent, gateway, state, notes } = await aCall();
  expect(sent().slice(0, 3)).toEqual([
    ["join", { dialogId: 5, callId: "c", preferredNodeIds: ["msk-1"] }],
    ["createTransport", { dialogId: 5, direction: "send" }],
    ["createTransport", { dialogId: 5, direction: "recv" }],
  ]);
  expect(notes()).toEqual(["joined", "transport", "ready"]);
  gateway.receive("dm.voice.users", { dialogId: 5, callId: "c", userIds: [1, 3] });
  // Neither this event, with a foreign call id, nor the next, without a dialogId, may replace the
  // users [1, 3].
  gateway.receive("dm.voice.users", { dialogId: 5, callId: "another", userIds: [1] });
  gateway.receive("dm.voice.users", { channelId: 5, userIds: [1] });
  expect(state().users).toEqual([1, 3]);
});

test("one that would go on with its old session leaves it before it joins again", async () => {
  const { sent, room, state, pass, notes } = await aCall();
  room.controls.toggleMic();
  // Drops what the join and the toggle have left, so that "leave" can be expected first.
  sent();
  notes();
  room.recovery.triggerVoiceReconnect("Связь потеряна.");
  // With no failed join yet, a lost session waits 1500 ms for its successor.
  await pass(1500);
  await settled();
  expect(state()).toMatchObject({ connected: true, muted: true });
  expect(sent().slice(0, 2)).toMatchObject([
    ["leave", { dialogId: 5 }],
    ["join", { dialogId: 5 }],
  ]);
  expect(notes()).toEqual(["reconnecting", "joined", "transport", "ready"]);
});

test("what it can't receive is asked for at its own pace, and then given up", async () => {
  const { service, gateway, clock, pass, onGivenUp } = await aCall();
  service.answers["dm.voice.consume"] = () => ({ error: "Not in call" });
  const start = clock.now();
  gateway.receive("dm.voice.newProducer", { dialogId: 5, producerId: "audio-2", userId: 2 });
  // Counts 0 to 5 give waits of 800, 1600 and so on up to 4800 ms, 16 800 in all; one millisecond
  // earlier the sixth wait still runs.
  await pass(800 * (1 + 2 + 3 + 4 + 5 + 6) - 1);
  expect([service.sentSince("dm.voice.consume").length, onGivenUp.mock.calls.length]).toEqual([
    6, 0,
  ]);
  await pass(1);
  await settled();
  expect(onGivenUp).toHaveBeenCalledOnce();
  expect(clock.now() - start).toBe(16_800);
});
