/*
 * Drives the audio output of a test room through fake audio elements and watches their volume,
 * mute, device and calls to `play`. `listening` registers a voice and a screen element for member
 * 2, and each test then changes the state, the settings, the device list or the page. Much of the
 * output's work follows such changes by itself, so the tests often wait for `settled`, `pass` or
 * `join` before they look. Registering plays an element at once, which is why some tests clear the
 * mock before they count.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { Id } from "../../../core/records";
import { readUserVolumes, saveVolume, USER_VOLUME_KEY } from "../../settings/listeningPreferences";
import { readVoiceSettings } from "../../settings/voiceSettings";
import { aStream } from "../aMediaDevice.testing";
import { settled } from "../../../core/aClock.testing";
import { aVoiceRoom } from "../aVoiceRoom.testing";

// Volumes and settings are stored there and would leak into the next test.
beforeEach(() => localStorage.clear());

/**
 * Plays unless `refusal` names an error, and takes any device but `refusedSink`. Both are read at
 * the time of the call, so a test can lift a refusal halfway.
 */
function anElement(refusal: string | null) {
  const element = {
    muted: false,
    volume: 1,
    srcObject: null as MediaStream | null,
    refusal,
    refusedSink: "",
    // Registering replaces it, and a test then calls it to act as a pause from outside.
    onpause: () => {},
    play: vi.fn<() => Promise<void>>(async () => {
      if (element.refusal) throw new DOMException("", element.refusal);
    }),
    setSinkId: vi.fn<(id: string) => Promise<void>>(async (id) => {
      if (id === element.refusedSink) throw new DOMException("", "NotFoundError");
    }),
  };
  return element;
}

function listening(refusal: string | null = null) {
  /** Whom the user does not want to hear. */
  const unwanted = new Set<Id>();
  // The room asks the set anew each time it works out a loudness, so tests can change it later.
  const room = aVoiceRoom({}, { isUnwanted: (userId) => unwanted.has(userId) });
  const stream = aStream();
  const [voice, screen] = [anElement(refusal), anElement(refusal)];
  const { registerAudioElement } = room.room.output;
  registerAudioElement(2, voice as unknown as HTMLAudioElement, stream);
  registerAudioElement(2, screen as unknown as HTMLAudioElement, stream, "screen");
  return { ...room, unwanted, output: room.room.output, heard: voice, screen, stream };
}

test("every member sounds as loud as the user wants, on this device and the next", async () => {
  const room = listening();
  const { output, heard, screen } = room;
  const volumes = () => [heard.volume, screen.volume];
  const silent = () => [heard.muted, screen.muted];
  // This only saves the setting; the room takes it over with the settings change on the next line.
  output.updateOutputVolume("0.5");
  room.page.changeSettings();
  output.updateUserVolume(2, 0.5);
  // Output 0.5 times the member's 0.5 gives 0.25 for the voice. The screen has a volume of its
  // own, still at 1, and stays at 0.5.
  expect(volumes()).toEqual([0.25, 0.5]);
  expect(readVoiceSettings().outputVolume).toBe(0.5);

  output.updateScreenShareAudioVolume(2, -0.2);
  // Changing the set tells the room nothing; the settings change after it makes it look again.
  room.unwanted.add(2);
  room.page.changeSettings();
  expect([volumes(), silent()], "also where no volume can be set").toEqual([
    [0, 0],
    [true, true],
  ]);
  room.unwanted.clear();
  // Text that is no number counts as full volume, so the screen is back at 0.5 times 1.
  output.updateScreenShareAudioVolume(2, "громко");
  expect([volumes(), silent()]).toEqual([
    [0.25, 0.5],
    [false, false],
  ]);

  output.toggleOutputMute();
  expect(volumes()).toEqual([0, 0]);
  output.toggleOutputMute();
  expect(room.log).toEqual(["off", "on"]);

  // A call that runs beside the room has stored another member's volume.
  saveVolume(USER_VOLUME_KEY, {}, 3, 0.1);
  // The room's own copy knows nothing of member 3, whose volume survives only if saving starts
  // from what is stored.
  output.updateUserVolume(2, 0.7);
  expect(readUserVolumes()).toEqual({ 2: 0.7, 3: 0.1 });
});

test("whom the service deafens hears nothing until it ends, and hears at once then", () => {
  const { room, heard, stream } = listening();
  expect(heard.srcObject).toBe(stream);
  room.state.setState({ serverDeafened: true });
  expect(heard).toMatchObject({ muted: true, volume: 0 });
  // Registering and the deafening have each called `play` already; only the call after the release
  // should count.
  heard.play.mockClear();
  room.state.setState({ serverDeafened: false });
  expect(heard).toMatchObject({ muted: false, volume: 1 });
  expect(heard.play).toHaveBeenCalledOnce();
});

test("the others are told of an output mute, on joining and on every change", async () => {
  const { output, service, join } = listening();
  // Gives only what was sent since the last look, so each expectation sees its own change alone.
  const told = () =>
    service.sentSince("voice.outputMute").map(({ payload }) => payload.outputMuted);
  output.toggleOutputMute();
  // Nobody is told before the room is joined; joining then sends the mute as it stands.
  expect(told()).toEqual([]);
  await join(5);
  expect(told()).toEqual([true]);
  output.toggleOutputMute();
  expect(told()).toEqual([false]);
});

test("a voice that something has paused goes on by itself, for as long as its member is there", async () => {
  const { output, pass, heard } = listening();
  heard.play.mockClear();
  heard.onpause();
  await pass(1000);
  expect(heard.play).toHaveBeenCalledOnce();
  heard.onpause();
  // The restart is already due, but it looks first whether its element is still the registered
  // one.
  output.registerAudioElement(2, null);
  await pass(1000);
  expect(heard.play).toHaveBeenCalledOnce();
});

describe("the chosen output device", () => {
  async function refused() {
    const room = listening();
    const { voice, heard, screen, devices } = room;
    heard.refusedSink = screen.refusedSink = "headphones";
    const list = (...ids: string[]) => {
      const outputs = ids.map((deviceId) => ({ kind: "audiooutput", deviceId, label: deviceId }));
      devices.enumerateDevices = () => Promise.resolve(outputs);
    };
    // Both elements refuse the device, which makes the output ask for a fresh list. The choice
    // itself must outlive that refusal.
    voice.getState().setAudioOutputId("headphones");
    await settled();
    return { ...room, list, chosen: () => voice.getState().audioOutputId };
  }

  test("waits until the microphone is allowed, since the browser refuses it before", async () => {
    const { heard, screen, list, join, chosen } = await refused();
    expect(chosen()).toBe("headphones");
    heard.refusedSink = screen.refusedSink = "";
    heard.setSinkId.mockClear();
    list("speakers", "headphones");
    await join(5);
    // The chosen name is the same as before. The output tries again because it also follows
    // whether that device is in the list.
    expect(heard.setSinkId).toHaveBeenLastCalledWith("headphones");
    expect(chosen()).toBe("headphones");
  });

  test("gives way to the system's when it is gone", async () => {
    const { heard, screen, list, join, chosen } = await refused();
    list("speakers");
    await join(5);
    // The list no longer has the chosen device, so the choice falls back to the empty name, which
    // stands for the system's device, and both elements move there.
    expect(chosen()).toBe("");
    expect(heard.setSinkId).toHaveBeenLastCalledWith("");
    expect(screen.setSinkId).toHaveBeenLastCalledWith("");
  });
});

test("sound that was held back while the browser asked starts by itself when it may", async () => {
  const room = listening("NotAllowedError");
  await settled();
  expect(room.state().audioUnlockNeeded).toBe(true);
  room.heard.refusal = room.screen.refusal = null;
  // No press here: the microphone going on is what makes the output try again.
  await room.join(5);
  expect(room.state().audioUnlockNeeded).toBe(false);
});

test("sound that the browser holds back starts with the next press", async () => {
  const room = listening("NotAllowedError");
  // Joining tries again too, but the elements still refuse, so the wish for a press stays.
  await room.join(5);
  expect(room.state().audioUnlockNeeded).toBe(true);
  room.heard.refusal = room.screen.refusal = null;
  room.page.press();
  await settled();
  expect(room.state().audioUnlockNeeded).toBe(false);
  room.heard.play.mockClear();
  room.page.press();
  // With nothing blocked any more, a further press must not start the elements again.
  expect(room.heard.play).not.toHaveBeenCalled();

  room.heard.refusal = "AbortError";
  // A new array counts as a change even when it is empty, and so makes every element play again.
  room.room.state.setState({ remoteStreams: [] });
  await settled();
  expect(room.heard.play).toHaveBeenCalled();
  expect(room.state().audioUnlockNeeded, "only interrupted").toBe(false);
});
