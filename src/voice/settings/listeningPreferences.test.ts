/*
 * Checks volumes and mutes against the real `localStorage`: what is read from damaged text, and
 * how a save changes both the stored map and the copy its holder keeps.
 */
import { beforeEach, expect, test } from "vitest";
import {
  storedUserMutes,
  readUserVolumes,
  saveUserMute,
  saveVolume,
  USER_MUTE_KEY,
  USER_VOLUME_KEY,
  volumeOf,
} from "./listeningPreferences";

beforeEach(() => localStorage.clear());

test("only what makes sense is read", () => {
  // 1.7 and -1 are clamped to 1 and 0, while "loud" and null are dropped, so those users are heard
  // at full volume.
  localStorage.setItem(USER_VOLUME_KEY, '{"1":1.7,"2":"0.3","3":"loud","4":-1,"5":null}');
  localStorage.setItem(USER_MUTE_KEY, '{"1":true,"2":"true","3":1}');
  expect(readUserVolumes()).toEqual({ 1: 1, 2: 0.3, 4: 0 });
  expect(storedUserMutes.read()).toEqual({ 1: true });
  expect([volumeOf(readUserVolumes(), 2), volumeOf(readUserVolumes(), 9)]).toEqual([0.3, 1]);
});

test.each(["loud", "null", "5", ""])("a stored '%s' holds nobody", (text) => {
  localStorage.setItem(USER_VOLUME_KEY, text);
  expect(readUserVolumes()).toEqual({});
});

test("two holders of one stored map keep each other's entries", () => {
  // Both copies are read before either saves. A save that wrote the whole copy would lose user 2
  // at the third step.
  let room = readUserVolumes();
  let call = readUserVolumes();
  room = saveVolume(USER_VOLUME_KEY, room, 1, 0.5);
  call = saveVolume(USER_VOLUME_KEY, call, 2, "x");
  room = saveVolume(USER_VOLUME_KEY, room, 3, -0.2);
  expect(readUserVolumes()).toEqual({ 1: 0.5, 2: 1, 3: 0 });
  expect([room, call]).toEqual([{ 1: 0.5, 3: 0 }, { 2: 1 }]);
  // Without a user id the very same object comes back.
  expect(saveVolume(USER_VOLUME_KEY, room, null, 0.1)).toBe(room);
});

test("who is heard again leaves the map", () => {
  let mutes = saveUserMute(saveUserMute({}, 1, true), 2, true);
  mutes = saveUserMute(mutes, 1, false);
  expect([mutes, storedUserMutes.read()]).toEqual([{ 2: true }, { 2: true }]);
});
