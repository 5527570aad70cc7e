/*
 * Follows the room's record in the shared call store from join to leave, including the time a
 * direct call covers it. The record's own callbacks steer the room, and each change has to come
 * back as a new record, while an unchanged one must not wake subscribers.
 */
import { expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aRoom } from "./aRoom.testing";

test("the rest of the client and the desktop shell know of the room while it is connected", async () => {
  const setVoiceActive = vi.fn<(state: object) => Promise<void>>(() => Promise.resolve());
  vi.stubGlobal("velmoraDesktop", { setVoiceActive });
  const { room, callUi, join, pass } = aRoom();
  const hud = () => callUi.getState().hud;
  await join(5);
  const published = vi.fn<() => void>();
  callUi.subscribe(published);
  expect(hud()).toMatchObject({ owner: "guild", channelId: 5, guildId: 7, micMuted: false });
  expect(await hud()?.getQualityStats?.()).toBeNull();
  await pass(15_000);
  expect(published, "nothing to be seen has changed").not.toHaveBeenCalled();

  hud()!.onToggleMic!();
  expect(hud()).toMatchObject({ micMuted: true });
  expect(published).toHaveBeenCalledOnce();
  room.state.setState({ cameraOn: true });
  expect(hud()).toMatchObject({ cameraOn: true });
  hud()!.onEnd!();
  await settled();
  expect(hud()).toBeNull();
  expect(room.session.manualLeave).toBe(true);
  // The first false is told before the join, true once connected, and the last false after onEnd.
  expect(setVoiceActive.mock.calls).toEqual(
    [false, true, false].map((active) => [{ source: "server", active }]),
  );
});

test("what a call has covered comes back with its end", async () => {
  const { callUi, join, room } = aRoom();
  await join(5);
  const { setHud, clearHud } = callUi.getState();
  setHud({ owner: "dm" });
  // The camera changes while the call's record stands: it must not be overwritten, yet the room's
  // record has to show the change afterwards.
  room.state.setState({ cameraOn: true });
  expect(callUi.getState().hud).toEqual({ owner: "dm" });
  clearHud("dm");
  expect(callUi.getState().hud).toMatchObject({ owner: "guild", channelId: 5, cameraOn: true });
});
