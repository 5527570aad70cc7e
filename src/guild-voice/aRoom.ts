/*
 * Sets up a complete voice room for tests, with a service, media devices and a clock that the test
 * controls. The room and the service run on the same clock, so `pass` moves both. A test picks or
 * joins a channel, lets the work settle, and then looks at the state, the log or the captures. The
 * microphone and the settings are put into the global `navigator` and `localStorage`, so rooms
 * within one page share them.
 */
import { setImmediate } from "node:timers/promises";
import { createStore } from "zustand/vanilla";
import type { AuthUser, Channel, Id } from "../core/records";
import { createCallUiStore } from "../voice/callUiStore";
import { createVoiceStore } from "../voice/voiceStore";
import { aMediaDevice, anAudioContext, aStream, aTrack } from "./aMediaDevice";
import { aVoiceService } from "./aVoiceService";
import { createGuildVoiceRoom } from "./createGuildVoiceRoom";
import type { Clock, RoomSurroundings } from "./roomSurroundings";

export const GATEWAY = "https://velmora.test";

export const aVoiceChannel = (id: Id, changes: Partial<Channel> = {}): Channel => ({
  id,
  name: `Комната ${id}`,
  type: "voice",
  position: id,
  guildId: 7,
  ...changes,
});

/** Lets everything happen that waits for nothing but its turn. */
export async function settled(turns = 5): Promise<void> {
  // Promise callbacks that are ready run out before the next turn, so a whole chain of them fits
  // into one. Several turns are needed for work that itself waits for a turn, as `getUserMedia`
  // below does.
  for (let turn = 0; turn < turns; turn += 1) await setImmediate();
}

/** For tests: time that passes when it is told to. */
export function aClock() {
  let now = Date.parse("2026-05-01T12:00:00Z");
  const timers = new Set<{ at: number; job: () => void }>();
  const clock: Clock = {
    now: () => now,
    after(delayMs, job) {
      const timer = { at: now + delayMs, job };
      timers.add(timer);
      return () => timers.delete(timer);
    },
    every(periodMs, job) {
      // The same object is put back at each round, so the returned function can still cancel it
      // later. It goes back before the job runs, which lets the job cancel its own repetition.
      const timer = { at: now + periodMs, job: again };
      timers.add(timer);
      function again(): void {
        timers.add(Object.assign(timer, { at: now + periodMs }));
        job();
      }
      return () => timers.delete(timer);
    },
  };
  return {
    clock,
    // Runs the due timers one by one, each at its own time. With `every(5000)` set at 0,
    // `pass(12000)` runs the job at 5000 and 10000 and leaves the clock at 12000; the next round
    // is due at 15000.
    pass: async (milliseconds: number) => {
      const end = now + milliseconds;
      for (;;) {
        // Comes before each choice of a timer, because the last job may have started work that
        // sets an earlier one.
        await settled();
        const [next] = [...timers].sort((left, right) => left.at - right.at);
        // A timer due exactly at the end still runs.
        if (!next || next.at > end) break;
        timers.delete(next);
        now = next.at;
        next.job();
      }
      now = end;
    },
  };
}

/** For tests: a microphone that opens a moment late, for everybody who asks; it knows its captures. */
function aMicrophone() {
  const captures: MediaStreamTrack[] = [];
  const devices = Object.assign(new EventTarget(), {
    async getUserMedia() {
      const track = aTrack();
      // Noted before the wait, so a test can see a capture that is still under way.
      captures.push(track);
      await settled(1);
      return aStream(track);
    },
    enumerateDevices: () => Promise.resolve([]),
  });
  // Configurable, so that the next room can define it again.
  Object.defineProperty(navigator, "mediaDevices", { configurable: true, value: devices });
  // As it is captured: there is no sound here to treat.
  localStorage.setItem("voiceNoiseSuppressionMode", "off");
  localStorage.setItem("voiceMicGain", "1");
  return { captures, devices };
}

/** For tests: the room of the member 1, and all that is around it. It is in no channel yet. */
export function aRoom(changes: Partial<RoomSurroundings> = {}) {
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
  // Keeps the room's handler under its name, so a test can call `page.hide()` as if the page had
  // been hidden. The returned function puts an empty one back.
  const hear = (name: keyof typeof page) => (job: () => void) => {
    page[name] = job;
    return () => (page[name] = () => {});
  };
  const gateway = service.open(GATEWAY);
  // Connected before the room is made, so the room starts with its line up.
  gateway.connect();

  // `changes` is spread last and replaces whole entries: a test that passes `media` has to bring
  // both of its functions.
  const room = createGuildVoiceRoom({
    voice,
    callUi,
    session: createStore(() => ({ user: { id: 1, username: "Аня" } as AuthUser })),
    gateway,
    gatewayUrl: GATEWAY,
    connectGateway: () => gateway.connect(),
    createNodeSocket: (url) => Promise.resolve(service.open(url)),
    rankNodes: () => Promise.resolve({ preferredNodeIds: ["MSK-1 "], nodes: [] }),
    loadDevice: () => Promise.resolve(device.DeviceClass),
    onSettings: hear("changeSettings"),
    playToggleSound: (isOn) => log.push(isOn ? "on" : "off"),
    closeDmCall: (channelId) => log.push(`close calls for ${channelId}`),
    diagnostics: () => undefined,
    clock: time.clock,
    page: { onHide: hear("hide"), onVisible: hear("show"), onPress: hear("press") },
    media: {
      createStream: () => aStream(),
      createAudio: () => ({
        current: sound.context,
        ensureAudioContext: () => sound.context,
        resumeAudioContext: () => Promise.resolve(true),
        closeAudioContext: () => {},
      }),
    },
    ...changes,
  });
  const pick = (channelId: Id): void => {
    // The channel is set first, so whoever reacts to the request finds the new one in the store.
    voice.getState().setVoiceChannel(aVoiceChannel(channelId));
    voice.getState().requestJoin();
  };
  return {
    ...time,
    room,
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
    state: room.state.getState,
    // Ended tracks stay in `captures`, so they are counted by their state.
    runningCaptures: () => captures.filter((track) => track.readyState === "live").length,
    /** What a press on a channel does. */
    pick,
    // Waits for turns, and lets no time pass on the clock.
    join: async (channelId: Id) => {
      pick(channelId);
      await settled();
    },
  };
}
