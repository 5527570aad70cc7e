/*
 * Checks with bare closable objects that a room is opened and closed only as the store goes
 * between no channel and some channel.
 */
import { expect, test, vi } from "vitest";
import { createVoiceStore } from "../../voice/voiceStore";
import { aVoiceChannel } from "./aRoom.testing";
import { keepVoiceRoom } from "./keepVoiceRoom";

test("there is one room from the first channel to the last, and none without", () => {
  const voice = createVoiceStore();
  const rooms: { close: () => void }[] = [];
  const keeper = keepVoiceRoom(voice, () => {
    const room = { close: vi.fn<() => void>() };
    rooms.push(room);
    return room;
  });
  const end = keeper.follow();
  expect(keeper.current.getState()).toBeNull();
  voice.getState().setVoiceChannel(aVoiceChannel(5));
  // From 5 to 6 there is a channel throughout, so the room stays the same.
  voice.getState().setVoiceChannel(aVoiceChannel(6));
  expect(rooms).toHaveLength(1);
  expect(keeper.current.getState()).toBe(rooms[0]);
  expect(rooms[0]!.close).not.toHaveBeenCalled();

  voice.getState().leaveVoice();
  expect(rooms[0]!.close).toHaveBeenCalledOnce();
  expect(keeper.current.getState()).toBeNull();

  voice.getState().setVoiceChannel(aVoiceChannel(5));
  // Ending the watch closes the second room though channel 5 is still set; the first must not be
  // closed again.
  end();
  expect(rooms[1]!.close).toHaveBeenCalledOnce();
  expect(rooms[0]!.close).toHaveBeenCalledOnce();
});
