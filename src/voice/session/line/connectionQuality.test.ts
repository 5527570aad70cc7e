/*
 * Runs a joined room on fake transport reports and checks what the service is sent about the
 * connection, both while it lasts and after the cleanup.
 */
import { expect, test } from "vitest";
import { aVoiceRoom } from "../aVoiceRoom.testing";

/**
 * Three packets lost out of 997 + 3 make the expected 0.3 percent; the round trip is reported in
 * seconds.
 */
const report = (rttMs: number) =>
  new Map([
    ["pair", { type: "candidate-pair", state: "succeeded", currentRoundTripTime: rttMs / 1000 }],
    ["sound", { type: "inbound-rtp", kind: "audio", packetsReceived: 997, packetsLost: 3 }],
  ]);

test("the service hears how the connection fares, while there is one", async () => {
  const { room, service, transports, join, pass } = aVoiceRoom();
  await join(5);
  let rttMs = 299;
  for (const transport of transports) {
    Object.assign(transport, { getStats: () => Promise.resolve(report(rttMs)) });
  }
  // Discards what was sent up to here, so the next look holds a single poll.
  service.sentSince();
  await pass(5000);
  expect(service.sentSince()).toEqual([
    {
      event: "voice.stats",
      payload: { channelId: 5, rttMs: 299, packetLossPct: 0.3 },
      url: expect.any(String),
    },
  ]);
  // One millisecond more makes the connection poor. Ten seconds hold two polls, hence two hints.
  rttMs = 300;
  await pass(10_000);
  const events = service.sentSince().map(({ event }) => event);
  expect(events.filter((event) => event === "voice.rebalanceHint")).toHaveLength(2);

  room.cleanup(true);
  await pass(20_000);
  expect(service.sentSince("voice.stats")).toEqual([]);
});
