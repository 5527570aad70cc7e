import { createStore } from "zustand/vanilla";
import { aClock, settled } from "../../core/aClock.testing";
import type { AuthUser, Channel, Id } from "../../core/records";
import { createCallUiStore } from "../../voice/callUiStore";
import { createVoiceStore } from "../../voice/voiceStore";
import {
  aMediaDevice,
  anAudioContext,
  aStream,
  aTrack,
} from "../../voice/session/aMediaDevice.testing";
import { aVoiceService } from "../../voice/session/aVoiceService.testing";
import { createGuildVoiceRoom } from "../../voice/session/createVoiceRoom";
import type { RoomDependencies } from "../../voice/session/roomDependencies";

export const GATEWAY = "https://velmora.test";

export const aVoiceChannel = (id: Id, changes: Partial<Channel> = {}): Channel => ({
  id,
  name: `Комната ${id}`,
  type: "voice",
  position: id,
  guildId: 7,
  ...changes,
});

/** For tests: a microphone that opens a moment late, for everybody who asks; it knows its captures. */
function aMicrophone() {
  const captures: MediaStreamTrack[] = [];
  const devices = Object.assign(new EventTarget(), {
    async getUserMedia() {
      const track = aTrack();
      captures.push(track);
      await settled(1);
      return aStream(track);
    },
    enumerateDevices: () => Promise.resolve([]),
  });
  Object.defineProperty(navigator, "mediaDevices", { configurable: true, value: devices });
  // As it is captured: there is no sound here to treat.
  localStorage.setItem("voiceNoiseSuppressionMode", "off");
  localStorage.setItem("voiceMicGain", "1");
  return { captures, devices };
}

/** For tests: the room of the member 1, and all that is around it. It is in no channel yet. */
export function aRoom(changes: Partial<RoomDependencies> = {}) {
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
  const hear = (name: keyof typeof page) => (job: () => void) => {
    page[name] = job;
    return () => (page[name] = () => {});
  };
  const gateway = service.open(GATEWAY);
  gateway.connect();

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
    voice.getState().setVoiceChannel(aVoiceChannel(channelId));
    voice.getState().requestJoin();
  };
  return {
    clock: time.clock,
    pass: time.passSettling,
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
    runningCaptures: () => captures.filter((track) => track.readyState === "live").length,
    /** What a press on a channel does. */
    pick,
    join: async (channelId: Id) => {
      pick(channelId);
      await settled();
    },
  };
}
