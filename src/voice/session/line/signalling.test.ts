/*
 * Drives the signalling of a test room against a scripted service and a clock moved by hand. The
 * first test covers refusals and time limits, the second what becomes of messages given while the
 * connection is down. Both join a room before they send.
 */
import { expect, test } from "vitest";
import { settled } from "../../../core/aClock.testing";
import { aVoiceRoom } from "../aVoiceRoom.testing";

test("requests fail in the service's words, or when the answer is late", async () => {
  const { room, service, join, pass } = aVoiceRoom();
  await join(5);
  const { emitVoiceAsync } = room.signalling;
  // An answer with an error field rejects with that text, while an empty answer counts as success.
  service.answers["voice.invite"] = () => ({ error: "Участник занят." });
  await expect(emitVoiceAsync("invite")).rejects.toThrow("Участник занят.");
  service.answers["voice.invite"] = () => undefined;
  await expect(emitVoiceAsync("invite")).resolves.toBeUndefined();

  // Keeps the resolver of the open request, so that the answer can be given after the limit.
  let answer = (_reply: unknown): void => {};
  service.answers["voice.invite"] = () => new Promise((resolve) => (answer = resolve));
  // A limit of 0 or NaN falls back to ten seconds.
  for (const [timeoutMs, limit] of [
    [300, 300],
    [0, 10_000],
    [Number.NaN, 10_000],
  ] as const) {
    let failure: unknown = null;
    emitVoiceAsync("invite", {}, { timeoutMs }).catch((error: unknown) => (failure = error));
    // One millisecond before the limit nothing has failed yet; the next one brings the error.
    await pass(limit - 1);
    expect(failure).toBeNull();
    await pass(1);
    expect(failure).toEqual(new Error("Timeout waiting for voice.invite"));
    // Nobody waits for this answer any more; it runs its course before the next round.
    answer({ callId: "late" });
    await settled();
  }
});

test("what is said without a connection is not said later to another session", async () => {
  const { room, service, gateway, join, pass } = aVoiceRoom();
  await join(5);
  gateway.disconnect();
  // Read and thrown away, so that the last check sees only what went out afterwards.
  service.sentSince();
  const { emitVoiceAsync, emitVoiceEvent } = room.signalling;
  emitVoiceEvent("stats", { rttMs: 20 });
  emitVoiceAsync("invite", { userId: 2 }, { timeoutMs: 1000 }).catch(() => {});
  emitVoiceAsync("produce").catch(() => {});
  // The invite's limit runs out while offline, and the event was lost at once. Only "produce" is
  // still waiting when the connection returns.
  await pass(1000);
  gateway.connect();
  expect(service.sentSince().map(({ event }) => event)).toEqual(["voice.produce"]);
});
