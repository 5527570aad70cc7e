/*
 * Builds a voice room for tests on top of fake surroundings. `aroundRoom` wires a fake service,
 * media client, audio context, page and clock into the dependencies of a room, and `aVoiceRoom`
 * creates a room from them with a plain room kind. A test acts through the returned fakes and
 * reads what came of it from the stores, `log`, `captures` and `transports`. The microphone and
 * its settings live in `navigator` and `localStorage`, so building new surroundings replaces those
 * of the last.
 */
import { createStore } from "zustand/vanilla";
import { aClock, settled } from "../../core/aClock.testing";
import type { AuthUser, Id } from "../../core/records";
import { createCallUiStore } from "../callUiStore";
import { createVoiceStore } from "../voiceStore";
import { aMediaDevice, anAudioContext, aStream, aTrack } from "./aMediaDevice.testing";
import { aVoiceService } from "./aVoiceService.testing";
import { createVoiceRoom } from "./createVoiceRoom";
import { createLoudness } from "./people/loudness";
import { openByPress } from "./ownWishes";
import type { RoomDependencies } from "./roomDependencies";
import type { RoomKind } from "./roomKind";
import { newRoomState } from "./roomState";

export const GATEWAY = "https://velmora.test";

/** For tests: a microphone that opens a moment late, for everybody who asks; it knows its captures. */
function aMicrophone() {
  const captures: MediaStreamTrack[] = [];
  // A real event target, so that code can listen for changes of the devices and a test can
  // dispatch them.
  const devices = Object.assign(new EventTarget(), {
    async getUserMedia() {
      const track = aTrack();
      // Noted before the wait, so a test can see a capture whose request has not been answered
      // yet.
      captures.push(track);
      await settled(1);
      return aStream(track);
    },
    /** What a page reads of them before the user has allowed any. */
    enumerateDevices: () => Promise.resolve([{ kind: "audioinput", deviceId: "", label: "" }]),
    getSupportedConstraints: () => ({}),
  });
  Object.defineProperty(navigator, "mediaDevices", { configurable: true, value: devices });
  // As it is captured: there is no sound here to treat.
  localStorage.setItem("voiceNoiseSuppressionMode", "off");
  localStorage.setItem("voiceMicGain", "1");
  return { captures, devices };
}

/** For tests: all that is around a room of the member 1. */
export function aroundRoom(changes: Partial<RoomDependencies> = {}) {
  // The service and the room share this clock, so letting time pass moves the reply timeouts of
  // the one together with the timers of the other.
  const time = aClock();
  const service = aVoiceService(time.clock);
  const device = aMediaDevice();
  const sound = anAudioContext();
  const voice = createVoiceStore();
  const callUi = createCallUiStore();
  const { captures, devices } = aMicrophone();
  const log: string[] = [];
  const page = { hide: () => {}, show: () => {}, press: () => {}, changeSettings: () => {} };
  localStorage.setItem("devLogLevels", "error");
  // Keeps the latest job under its name, so that a test plays the page by calling, for example,
  // `page.hide()`. A second registration replaces the first, and unsubscribing puts an empty job
  // back. Read the job from `page` at the moment of the call, as it changes.
  const hear = (name: keyof typeof page) => (job: () => void) => {
    page[name] = job;
    return () => (page[name] = () => {});
  };
  const gateway = service.open(GATEWAY);
  // Connects at once, as nothing slows the service down yet, so the room is created with its
  // gateway already connected.
  gateway.connect();

  const dependencies: RoomDependencies = {
    voice,
    callUi,
    session: createStore(() => ({ user: { id: 1, username: "Аня" } as AuthUser })),
    gateway,
    gatewayUrl: GATEWAY,
    // Each call opens another socket on the same fake service; it is not connected until someone
    // calls `connect` on it.
    createNodeSocket: (url) => Promise.resolve(service.open(url)),
    rankNodes: () => Promise.resolve({ preferredNodeIds: ["MSK-1 "], nodes: [] }),
    loadDevice: () => Promise.resolve(device.DeviceClass),
    onSettings: hear("changeSettings"),
    playToggleSound: (isOn) => log.push(isOn ? "on" : "off"),
    diagnostics: () => undefined,
    clock: time.clock,
    page: { onHide: hear("hide"), onVisible: hear("show"), onPress: hear("press") },
    media: {
      createStream: () => aStream(),
      createAudio: () => ({
        current: sound.context,
        // The same context each time, so levels that a test sets in `sound` reach whoever listens.
        ensureAudioContext: () => sound.context,
        resumeAudioContext: () => Promise.resolve(true),
        closeAudioContext: () => {},
      }),
    },
    ...changes,
  };
  // These are the fakes made above. A dependency replaced through `changes` is not among them, so
  // a test that passes its own store has to read that one.
  return {
    dependencies,
    clock: time.clock,
    pass: time.passSettling,
    sleep: time.sleep,
    drawFrames: time.drawFrames,
    service,
    gateway,
    voice,
    callUi,
    page,
    log,
    sound,
    captures,
    devices,
    transports: device.transports,
    datagrams: device.datagrams,
    // Counts the microphone tracks that nobody has stopped; 0 means that the room has released
    // each one it opened.
    runningCaptures: () => captures.filter((track) => track.readyState === "live").length,
  };
}

/** The plainest kind of room that there can be. */
function aRoomKind(changes: Partial<RoomKind>): RoomKind {
  const state = createStore(() => newRoomState(GATEWAY));
  return {
    owner: "dm",
    prefix: "voice",
    key: "channelId",
    state,
    absent: "Not in channel",
    // Waits longer with each count: 600 ms at 0, 1100 at 1, 1600 at 2.
    retryMs: (count) => 600 + count * 500,
    transports: ["recv", "send"],
    leavesToRejoin: false,
    makeRoom: () => {},
    welcome: () => {},
    mayRejoin: () => true,
    createLoudness,
    // Reads the room when asked, so it follows a later change of room.
    telemetry: () => ({ guildId: null, channelId: null, scopeId: state.getState().roomId }),
    texts: {
      joinFailed: "Не вошли.",
      noReply: "Нет ответа.",
      noMicrophone: "Нет микрофона.",
      migrationFailed: "Не перенесли.",
      whyNotSpeak: () => "Нельзя говорить.",
      noCameraRight: "Нельзя показать себя.",
      noScreenRight: "Нельзя показать экран.",
    },
    ...changes,
  };
}

/** For tests: the room of the member 1, which is neither a guild's nor a call's. It is for no place yet. */
export function aVoiceRoom(
  changes: Partial<RoomDependencies> = {},
  kindChanges: Partial<RoomKind> = {},
) {
  const around = aroundRoom(changes);
  const room = createVoiceRoom(around.dependencies, aRoomKind(kindChanges));
  return {
    ...around,
    room,
    // A snapshot with two derived values: `muted` is the opposite of the wish for a microphone,
    // and `error` is the text of the latest error, or null. Call it again after each step, since
    // an earlier result does not change.
    state: () => {
      const now = room.state.getState();
      const muted = !now.wishes.microphone;
      return { ...now, muted, error: now.errors.at(-1)?.text ?? null };
    },
    /** As the user joins it: with a press that also opens his microphone. */
    join: async (roomId: Id) => {
      room.changeRoom(roomId);
      // The wish is set before the start, so the microphone is already wanted while the room is
      // being joined.
      openByPress(room.state, "microphone");
      // Not awaited, so a join that gets stuck, as on a slowed service, does not hold up the test;
      // `settled` gives the pending steps time to run.
      void room.startVoice();
      await settled();
    },
  };
}
