/*
 * Drives a test room through join, lost line, microphone presses and changed rights, then filters
 * the shared log for lines starting with "tell: ", which stand for notices shown outside the room.
 */
import { expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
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

test("who presses his microphone on another page reads there each time why nobody hears him", async () => {
  const { join, room, voice, log } = aRoom({ onSettings: onVoiceSettings });
  await join(5);
  room.controls.updateMicGain(0);
  // Three presses give two notices: the one in "full" mode is skipped, and the two in "hidden"
  // carry equal text but are separate error records.
  for (const voiceMode of ["full", "hidden", "hidden"] as const) {
    voice.setState({ voiceMode });
    room.controls.toggleMic();
  }
  const text = expect.stringMatching(/^tell: Громкость микрофона стоит на нуле/);
  expect(log.filter((line) => line.startsWith("tell: "))).toEqual([text, text]);
});

test("who may not speak is told so once, and not at every change in the server", async () => {
  const { join, gateway, service, log } = aRoom();
  await join(5);
  const rights = { voicePermissions: { speak: false }, muted: true };
  service.answers["voice.refreshPermissions"] = () => rights;
  // Both rounds fetch the same refusal. The second finds its text already among the errors, so no
  // new record is made.
  for (let change = 0; change < 2; change += 1) {
    gateway.receive("guild.sync");
    await settled();
  }
  const told = log.filter((line) => line.startsWith("tell: "));
  expect(told).toEqual(["tell: Вы замьючены и не можете говорить."]);
});
