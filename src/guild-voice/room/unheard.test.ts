import { expect, test } from "vitest";
import { onVoiceSettings } from "../../voice/settings/voiceSettings";
import { aRoom } from "./aRoom.testing";

test("who leaves on another page while his line is lost is not told that he was put out", async () => {
  const { join, gateway, room, state, log } = aRoom();
  await join(5);
  gateway.disconnect();
  expect(state().error).toMatch(/^Соединение потеряно/);
  room.leaveChannel();
  expect(log.filter((line) => line.startsWith("tell: "))).toEqual([]);
});

test("who presses his microphone on another page reads there why nobody hears him", async () => {
  const { join, room, voice, log } = aRoom({ onSettings: onVoiceSettings });
  await join(5);
  room.controls.updateMicGain(0);
  for (const voiceMode of ["full", "hidden"] as const) {
    voice.setState({ voiceMode });
    room.controls.updateMicGain(0.5);
    room.controls.updateMicGain(0);
    room.controls.toggleMic();
  }
  const told = log.filter((line) => line.startsWith("tell: "));
  expect(told).toEqual([expect.stringMatching(/^tell: Громкость микрофона стоит на нуле/)]);
});
