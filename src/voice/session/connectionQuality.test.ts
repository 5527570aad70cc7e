/*
 * Puts a guild room on a poor line and checks who learns of it: the service gets figures and
 * hints, while subscribers of the call display hear nothing until something visible changes. The
 * transports' statistics are replaced after the join, so setting `rttMs` decides what the next
 * measurement finds. `sentSince` hands over what was sent since it was last asked, which is why
 * its result is once thrown away.
 */
import { expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aRoom } from "../../guild-voice/room/aRoom.testing";

/**
 * WebRTC reports the round trip in seconds, hence the division: 299 becomes 0.299. Of 997 + 3 =
 * 1000 packets 3 are lost, which gives the 0.3 percent expected below.
 */
const report = (rttMs: number) =>
  new Map([
    ["pair", { type: "candidate-pair", state: "succeeded", currentRoundTripTime: rttMs / 1000 }],
    ["sound", { type: "inbound-rtp", kind: "audio", packetsReceived: 997, packetsLost: 3 }],
  ]);

test("the service hears how the connection fares, the rest of the client how the room does", async () => {
  const setVoiceActive = vi.fn<(state: object) => Promise<void>>(() => Promise.resolve());
  vi.stubGlobal("velmoraDesktop", { setVoiceActive });
  const { room, service, callUi, transports, join, pass } = aRoom();
  const hud = () => callUi.getState().hud;
  await join(5);
  const published = vi.fn<() => void>();
  callUi.subscribe(published);
  expect(hud()).toMatchObject({ owner: "guild", channelId: 5, guildId: 7, micMuted: false });
  expect(await hud()?.getQualityStats?.()).toBeNull();

  let rttMs = 299;
  for (const transport of transports) {
    Object.assign(transport, { getStats: () => Promise.resolve(report(rttMs)) });
  }
  service.sentSince();
  await pass(5000);
  expect(service.sentSince()).toEqual([
    {
      event: "voice.stats",
      payload: { channelId: 5, rttMs: 299, packetLossPct: 0.3 },
      url: expect.any(String),
    },
  ]);
  // One millisecond more is enough: 299 brought statistics alone, 300 brings hints too.
  rttMs = 300;
  await pass(10_000);
  const events = service.sentSince().map(({ event }) => event);
  expect(events.filter((event) => event === "voice.rebalanceHint")).toHaveLength(2);
  expect(published, "nothing to be seen has changed").not.toHaveBeenCalled();

  hud()!.onToggleMic!();
  expect(hud()).toMatchObject({ micMuted: true });
  expect(published).toHaveBeenCalledOnce();
  hud()!.onEnd!();
  await settled();
  expect(hud()).toBeNull();
  expect(room.session.manualLeave).toBe(true);
  await pass(20_000);
  expect(service.sentSince("voice.stats")).toEqual([]);
  expect(setVoiceActive.mock.calls).toEqual(
    [false, true, false].map((active) => [{ source: "server", active }]),
  );
});
