/*
 * Exercises the store behind the call's heads-up record directly, without rendering, except for
 * the last test, which needs React to show what the hook does without its provider. Records are
 * compared by identity: the store keeps the old object while its visible signature is unchanged
 * and takes the new one otherwise.
 */
import { render } from "@testing-library/react";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { type CallHud, useCallUi } from "./CallUiProvider";
import { type CallUiStore, createCallUiStore } from "./callUiStore";

let store: CallUiStore;

beforeEach(() => {
  store = createCallUiStore();
});

/**
 * Cases name only the fields that matter to them; the others are equal on both sides and can't
 * cause a replacement.
 */
function aHud(fields: Partial<CallHud> = {}): CallHud {
  return { owner: "guild", title: "Голосовая связь подключена", micGain: 1, ...fields };
}

function aDevice(label: string): MediaDeviceInfo {
  return { kind: "audioinput", deviceId: "a", label, groupId: "", toJSON: () => ({}) };
}

describe("a record replaces the current one when something shown differs", () => {
  // Gains enter the signature with two decimals: 0.951 and 0.954 both read "0.95", so the first
  // record stays, while 0.96 differs. Operations aren't part of it, devices are by id and label:
  // "a:" becomes "a:USB".
  test.each<{ what: string; from?: Partial<CallHud>; to: Partial<CallHud>; replaced: boolean }>([
    { what: "only the operations", from: { onEnd() {} }, to: { onEnd() {} }, replaced: false },
    {
      what: "less than a visible step",
      from: { micGain: 0.951 },
      to: { micGain: 0.954 },
      replaced: false,
    },
    { what: "a visible step", from: { micGain: 0.95 }, to: { micGain: 0.96 }, replaced: true },
    { what: "the server", to: { voiceServerLabel: "Москва" }, replaced: true },
    { what: "a held key", to: { pttActive: true }, replaced: true },
    {
      what: "a device's label",
      from: { audioInputDevices: [aDevice("")] },
      to: { audioInputDevices: [aDevice("USB")] },
      replaced: true,
    },
  ])("$what", ({ from, to, replaced }) => {
    const first = aHud(from);
    const second = aHud(to);
    store.getState().setHud(first);
    // The function form must pass through the same comparison as a plain record.
    store.getState().setHud(() => second);
    expect(store.getState().hud).toBe(replaced ? second : first);
  });
});

test("one session never withdraws the other's record", () => {
  const hud = aHud();
  store.getState().setHud(hud);
  // An owner given to `clearHud` must match the record's own, so a session that ends late can't
  // take down its successor's.
  store.getState().clearHud("dm");
  expect(store.getState().hud).toBe(hud);
  store.getState().clearHud("guild");
  expect(store.getState().hud).toBeNull();
});

// Both ways of withdrawing are tried, by null and by `clearHud` without an owner. Were the old
// signature remembered after either, the equal record would be taken for unchanged and never
// appear.
test("after a withdrawal an equal record counts anew", () => {
  store.getState().setHud(aHud());
  store.getState().setHud(null);
  const again = aHud();
  store.getState().setHud(again);
  expect(store.getState().hud).toBe(again);
  store.getState().clearHud();
  store.getState().setHud(again);
  expect(store.getState().hud).toBe(again);
});

test("outside the provider there is no record", () => {
  // React also logs what a render throws; this keeps the expected error out of the output.
  vi.spyOn(console, "error").mockReturnValue();
  const Stray = () => <>{useCallUi((callUi) => callUi.hud?.title)}</>;
  expect(() => render(<Stray />)).toThrow("useCallUi must be used within CallUiProvider");
});
