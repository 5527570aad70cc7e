/*
 * Puts the room's microphone into a simulated voice room and checks what the member reads in the
 * state, what the voice service is sent and which captures exist. aMember joins channel 5 and
 * hands out the room with a few helpers: told reads the pauses and resumes sent since the last
 * look, refuse makes further captures fail, and leaveOnly replaces the list of devices. Tests play
 * the hardware by dispatching "devicechange" and "ended" themselves, wait with settled for pending
 * work and move the time with pass. Stored settings and open rooms are shared between tests, so
 * both are cleared after each one.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { onVoiceSettings, readVoiceSettings, saveVoiceSetting } from "../settings/voiceSettings";
import { settled } from "../../core/aClock.testing";
import { aVoiceRoom } from "../session/aVoiceRoom.testing";

/** They would hear of the settings of the next test, too. */
const opened: { close: () => void }[] = [];
afterEach(() => {
  // splice(0) empties the shared list while it hands over the rooms, so that no room is closed a
  // second time after the next test.
  for (const room of opened.splice(0)) room.close();
  localStorage.clear();
});

/** In channel 5, with the settings of the page. */
async function aMember() {
  const room = aVoiceRoom({ onSettings: onVoiceSettings });
  opened.push(room.room);
  await room.join(5);
  // Reads off what the join itself has sent, so that told reports only what a test causes.
  room.service.sentSince();
  const told = async (): Promise<string[]> => {
    // The others learn of it when they have heard the voice end.
    await room.pass(400);
    // "voice.pauseProducer" becomes "pause": the first six characters and the last eight are cut
    // off.
    return room.service
      .sentSince("voice.pauseProducer", "voice.resumeProducer")
      .map(({ event }) => event.slice("voice.".length, -"Producer".length));
  };
  const refuse = (name: string): void => {
    // The name of the exception decides how the failure is treated. The replacement stays until a
    // test puts the earlier function back.
    room.devices.getUserMedia = () => Promise.reject(new DOMException("refused", name));
  };
  /** Until the result is called, the system has no other microphones than these. */
  const leaveOnly = (...labels: string[]): (() => void) => {
    const { devices } = room;
    const list = devices.enumerateDevices;
    // The headphones stay in the list, so it is never empty: a microphone has to be recognised
    // among the other devices, not by the length of the list.
    const headphones = { kind: "audiooutput", deviceId: "1", label: "Headphones" };
    const inputs = labels.map((label) => ({ kind: "audioinput", deviceId: "2", label }));
    devices.enumerateDevices = () => Promise.resolve([headphones, ...inputs]);
    // This only brings the list back. A test still has to dispatch "devicechange", as the browser
    // would.
    return () => (devices.enumerateDevices = list);
  };
  return { ...room, controls: room.room.controls, told, refuse, leaveOnly };
}

const TURNED_DOWN = "Громкость микрофона стоит на нуле. Прибавьте её в настройках звонка.";

describe("the switch of the microphone", () => {
  test("tells the others, with a sound", async () => {
    const { controls, captures, told, log, state } = await aMember();
    controls.toggleMic();
    // The elements are evaluated in order, so the state and the track are read at once after the
    // press, before told lets 400 ms pass.
    expect([state().muted, captures[0]!.enabled, await told()]).toEqual([true, false, ["pause"]]);
    controls.toggleMic();
    expect([state().muted, captures[0]!.enabled, await told()]).toEqual([false, true, ["resume"]]);
    expect(log.slice(-2)).toEqual(["off", "on"]);
  });

  test("is told once more when the voice server hasn't heard it, and with the next press", async () => {
    const { controls, service, told } = await aMember();
    controls.toggleMic();
    await told();
    // The service goes on refusing for the rest of the test, so the first list holds the resume
    // and its one repetition.
    service.answers["voice.resumeProducer"] = () => ({ error: "Не расслышал." });
    controls.toggleMic();
    expect(await told()).toEqual(["resume", "resume"]);
    controls.toggleMic();
    // Shut and opened again with no time between, so no pause is sent. The resume that the server
    // has not accepted yet goes out again, with its one repetition.
    controls.toggleMic();
    expect(await told()).toEqual(["resume", "resume"]);
  });

  test("is held by who may not speak", async () => {
    const { controls, room, log, state } = await aMember();
    const before = log.length;
    const { voicePermissions } = state();
    // Only the right to speak is taken away here; the press then leaves the microphone as it was
    // and gives the reason.
    room.state.setState({ voicePermissions: { ...voicePermissions, speak: false } });
    controls.toggleMic();
    expect(state()).toMatchObject({ muted: false, error: "Нельзя говорить." });
    // The earlier error is removed first, so that the null below shows that this press adds none.
    // The unchanged length of the log shows that neither press made a sound.
    room.state.setState({ serverDeafened: true, errors: [] });
    controls.toggleMic();
    expect([state().muted, state().error, log.length]).toEqual([false, null, before]);
  });

  test("says where the volume is that keeps it silent, until that is turned up", async () => {
    const { controls, captures, told, log, state } = await aMember();
    controls.toggleMic();
    const before = log.length;
    controls.updateMicGain(0);
    controls.toggleMic();
    expect(state()).toMatchObject({ muted: false, error: TURNED_DOWN });
    // muted tells what the member wants, enabled whether he can be heard: with the volume at zero
    // the two differ, and no sound claims that he is on.
    expect([captures[0]!.enabled, log.length]).toEqual([false, before]);
    // Reads off the pause of the first press, so that the last list holds nothing but the resume
    // that the volume brings about.
    await told();
    controls.updateMicGain(1);
    await settled();
    expect([state().error, await told()]).toEqual([null, ["resume"]]);
  });
});

test("settings are announced once for each change, whoever makes it", async () => {
  const { controls, captures, state } = await aMember();
  const announced = vi.fn<() => void>();
  const stop = onVoiceSettings(announced);
  controls.updateMicGain("2.5");
  controls.updateMicGain(2);
  controls.updateMicGain("loud");
  localStorage.setItem("voiceSonveilAggressiveness", "0.3");
  saveVoiceSetting("voicePttKey", "");
  await settled();
  // Five writes, one of them straight into the storage, come to two announcements. The gain ends
  // at 2, so "loud" has not replaced it.
  expect([announced.mock.calls.length, readVoiceSettings().micGain]).toEqual([2, 2]);
  stop();

  controls.updateMicGain(1);
  const { noiseSuppressionRuntime } = state();
  saveVoiceSetting("voiceOutputVolume", 0.5);
  // toBe compares the object itself: the room builds this state anew only when the mode of the
  // noise suppression changes, not for a volume.
  expect(state().noiseSuppressionRuntime).toBe(noiseSuppressionRuntime);
  saveVoiceSetting("voiceNoiseSuppressionMode", "basic");
  expect(state().noiseSuppressionRuntime).toMatchObject({ requestedMode: "basic" });
  controls.toggleNoiseSuppression();
  controls.toggleNoiseSuppression();
  // Off and on again must come back to "basic", the mode that was chosen before, and not to the
  // full mode.
  expect(readVoiceSettings().noiseSuppressionModeSetting).toBe("basic");
  controls.toggleNoiseSuppression();
  await settled(20);
  expect(state().noiseSuppressionRuntime).toMatchObject({ engine: "off", degraded: false });
  // Several captures were made on the way here. Those that were replaced must have been stopped,
  // or the browser would go on showing a microphone in use.
  expect(captures.filter(({ readyState }) => readyState === "live")).toHaveLength(1);
});

test("a microphone that could not be changed goes on as it was, and the member reads that", async () => {
  const { refuse, room, captures, state } = await aMember();
  refuse("NotReadableError");
  await room.microphone.restart();
  const error = "Не удалось обновить микрофон. Используем предыдущие настройки.";
  // The earlier capture still counts as on when the failure arrives, so the text speaks of the
  // previous settings instead of a missing microphone.
  expect(state()).toMatchObject({ microphoneOn: true, muted: false, error });
  expect(captures[0]).toMatchObject({ readyState: "live", enabled: true });
});

describe("a microphone that can't be had", () => {
  // The second name has no text of its own, so the general text of the room is shown in its place.
  test.each([
    ["NotAllowedError", "Доступ к микрофону запрещен. Разрешите доступ в браузере."],
    ["UnknownError", "Нет микрофона."],
  ])("leaves the member listening, and says why: %s", async (name, error) => {
    const { refuse, join, state } = await aMember();
    refuse(name);
    await join(6);
    expect(state()).toMatchObject({ connected: true, muted: true, error });
  });

  test("because the member said no is asked for again by his own press alone", async () => {
    const { devices, gateway, join, controls, pass, state } = await aMember();
    // The spy is set after the first join, so the capture for channel 5 is not counted.
    const ask = vi
      .spyOn(devices, "getUserMedia")
      .mockRejectedValue(new DOMException("dismissed", "NotAllowedError"));
    await join(6);
    // The changed devices and the returning line would each start the microphone again. After a
    // refusal, produce gives null while the wish to speak is off, so nobody is asked.
    devices.dispatchEvent(new Event("devicechange"));
    gateway.disconnect();
    gateway.connect();
    await pass(5000);
    expect(state()).toMatchObject({ connected: true, muted: true, error: "Нет микрофона." });
    expect(ask).toHaveBeenCalledOnce();
    // The press sets the wish, which lets the question through once more. It is still answered
    // with no, hence the second call.
    controls.toggleMic();
    await settled();
    expect(ask).toHaveBeenCalledTimes(2);
    ask.mockRestore();
    controls.toggleMic();
    await settled();
    expect(state()).toMatchObject({ microphoneOn: true, muted: false, error: null });
  });

  test("because the member said no while his line was away is not asked for when it is back", async () => {
    const { devices, gateway, join, pass, state } = await aMember();
    // Filled in when the browser is asked, so that the test decides when the member answers.
    let refuse = (): void => {};
    const ask = vi.spyOn(devices, "getUserMedia").mockImplementation(
      () =>
        new Promise((_, reject) => {
          refuse = () => reject(new DOMException("dismissed", "NotAllowedError"));
        }),
    );
    await join(6);
    gateway.disconnect();
    // The answer comes while the line is away. Other failures are dropped then, but a refusal is
    // still noted and turns the wish off, so the next session does not ask.
    refuse();
    await settled();
    gateway.connect();
    await pass(5000);
    expect(state()).toMatchObject({ connected: true, muted: true });
    expect(ask).toHaveBeenCalledOnce();
  });

  test("is replaced by the next one that is plugged in", async () => {
    const { captures, devices, room, service, state } = await aMember();
    // With a working microphone a change of the devices must not lead to another capture.
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    expect(captures).toHaveLength(1);
    captures[0]!.dispatchEvent(new Event("ended"));
    expect(state().error).toBe("Микрофон отключен или устройство потеряно.");
    expect(room.producers.get("microphone")).toBeNull();
    expect(service.sentSince("voice.closeProducer")).toHaveLength(1);
    // Two events in a row, yet one new capture: the list holds the lost microphone and its single
    // replacement.
    devices.dispatchEvent(new Event("devicechange"));
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    expect(room.producers.get("microphone")?.track).toBe(captures[1]);
    expect([captures.length, state().error]).toEqual([2, null]);
  });

  test("gives way to another one that is there already", async () => {
    const { captures, devices, pass, room, state } = await aMember();
    // This order is Firefox's.
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    // The end comes after the event and no other event follows, so only the look for another one
    // that onLost has planned can help.
    captures[0]!.dispatchEvent(new Event("ended"));
    // Exactly the time after which onLost looks for another microphone.
    await pass(500);
    expect(room.producers.get("microphone")?.track).toBe(captures[1]);
    expect(state()).toMatchObject({ muted: false, error: null });
  });

  test("on the way into a room is replaced there as well, however long the others take to be heard", async () => {
    const { captures, join, pass, room, service, state } = await aMember();
    const produce = service.answers["voice.produce"]!;
    service.answers["voice.produce"] = (payload, socket) => {
      // The second capture is the one for channel 6; it ends while it is being published. The
      // condition spares the third, which has to take its place.
      if (captures.length === 2) captures[1]!.stop();
      return produce(payload, socket);
    };
    const enter = service.answers["voice.join"]!;
    service.answers["voice.join"] = (payload, socket) => ({
      ...(enter(payload, socket) as object),
      producers: [{ producerId: "audio-2", userId: 2, kind: "audio" }],
    });
    let hearOthers = (): void => {};
    const heard = new Promise<null>((resolve) => (hearOthers = () => resolve(null)));
    // The join waits for the sound of the other member, which comes only when hearOthers is
    // called. Until then the room is not connected.
    vi.spyOn(room.remoteMedia, "consumeProducer").mockReturnValue(heard);
    await join(6);
    // Longer than the 500 ms after which another microphone is looked for, so the loss is dealt
    // with before the room is connected.
    await pass(1000);
    expect(state().connected).toBe(false);
    hearOthers();
    await settled();
    expect(state()).toMatchObject({ connected: true, muted: false, error: null });
    expect(room.producers.get("microphone")?.track).toBe(captures[2]);
  });

  // The monitor is listed as an input as well, but it must not count as a microphone, or the
  // others would hear themselves.
  test.each([
    ["none is left", []],
    ["only what the loudspeakers play is left", ["Monitor of Headphones"]],
  ])("stays open for the next one where %s", async (_what, labels) => {
    const { captures, devices, leaveOnly, pass, room, state } = await aMember();
    const plugIn = leaveOnly(...labels);
    captures[0]!.dispatchEvent(new Event("ended"));
    devices.dispatchEvent(new Event("devicechange"));
    // Past the 500 ms of the look for another one, but within the 15 seconds after which the wish
    // to speak is dropped. So the next microphone is published open.
    await pass(5000);
    expect([captures.length, room.producers.get("microphone")]).toEqual([1, null]);
    plugIn();
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    expect(room.producers.get("microphone")).toMatchObject({ paused: false });
    expect(state()).toMatchObject({ muted: false, error: null });
  });

  test("since it went with the line stays open for the next one", async () => {
    const { devices, gateway, leaveOnly, pass, refuse, room, state } = await aMember();
    // Keeps the working function before refuse overwrites it; bound, since it is called apart from
    // its object.
    const open = devices.getUserMedia.bind(devices);
    gateway.disconnect();
    // The microphone disappears while the line is away, so the new session is the first to find it
    // missing.
    const plugIn = leaveOnly();
    refuse("NotFoundError");
    gateway.connect();
    await pass(5000);
    expect(state()).toMatchObject({ microphoneOn: false, error: "Микрофон не найден." });
    devices.getUserMedia = open;
    plugIn();
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    expect(room.producers.get("microphone")).toMatchObject({ paused: false });
    expect(state()).toMatchObject({ muted: false, error: null });
  });

  test("for longer than one changes a headset stays shut until the member presses", async () => {
    const { captures, devices, leaveOnly, pass, room, state } = await aMember();
    const plugIn = leaveOnly();
    captures[0]!.dispatchEvent(new Event("ended"));
    // Exactly the time within which a headset may be changed. With no microphone on by then, the
    // wish is turned off, and the next one is published paused.
    await pass(15_000);
    plugIn();
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    expect(room.producers.get("microphone")).toMatchObject({ paused: true });
    expect([state().muted, captures[1]!.enabled]).toEqual([true, false]);
  });

  test("is ready as soon as it is free, and heard when the member opens it", async () => {
    const { refuse, join, controls, devices, room, state } = await aMember();
    const open = devices.getUserMedia.bind(devices);
    // A microphone that another program holds turns the wish off at once, without the 15 seconds.
    // That is why it comes back paused.
    refuse("NotReadableError");
    await join(6);
    expect(state()).toMatchObject({ microphoneOn: false, muted: true });
    devices.getUserMedia = open;
    devices.dispatchEvent(new Event("devicechange"));
    await settled();
    expect(room.producers.get("microphone")).toMatchObject({ paused: true });
    controls.toggleMic();
    await settled();
    expect(room.producers.get("microphone")).toMatchObject({ paused: false });
    expect(state()).toMatchObject({ microphoneOn: true, muted: false, error: null });
  });
});
