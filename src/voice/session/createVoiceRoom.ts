import { toId } from "../../core/recordFields";
import { whenChanged } from "../../core/whenChanged";
import { readVoiceSettings } from "../settings/voiceSettings";
import { audioOutput } from "./audioOutput";
import { followQuality, qualityProbes } from "./connectionQuality";
import { followVoiceContext } from "../../guild-voice/room/followVoiceContext";
import type { GuildVoiceRoom, RoomBase, RoomSession } from "./voiceRoom";
import { startVoice } from "./joining";
import { cleanup, leaveChannel } from "./leaving";
import { microphoneControls } from "../microphone/microphoneControls";
import { followNetwork } from "./networkPolicy";
import { followMigrations } from "./nodeMigration";
import { ownProducers } from "./producers";
import { followPushToTalk } from "../../guild-voice/room/pushToTalk";
import { rebalanceHints } from "./rebalanceHints";
import { remoteMedia } from "./remoteMedia";
import { roomCamera } from "../pictures/roomCamera";
import { publishHud, tellShellOfVoice } from "../../guild-voice/room/roomHud";
import { followMembers } from "./roomMembers";
import { roomMicrophone } from "../microphone/roomMicrophone";
import { followMoves } from "../../guild-voice/room/roomMoves";
import { roomRecovery } from "./roomRecovery";
import { followRights } from "../../guild-voice/room/roomRights";
import { roomScreenShare } from "../pictures/roomScreenShare";
import { createRoomState } from "./roomState";
import type { RoomDependencies } from "./roomDependencies";
import { followScreenLayouts } from "../pictures/screenLayoutHints";
import { signalling } from "./signalling";
import { speakingDetection } from "./speaking";
import { voiceRouting } from "./voiceRouting";

/** From now on the room follows the voice context, until it is closed. */
export function createGuildVoiceRoom(dependencies: RoomDependencies): GuildVoiceRoom {
  const state = createRoomState(dependencies.gatewayUrl);
  const session = newSession();
  const ends: (() => void)[] = [];

  const base: RoomBase = {
    state,
    session,
    dependencies,
    audio: dependencies.media.createAudio(),
    ownId: () => toId(dependencies.session.getState().user?.id),
    isHere(event) {
      const { channelId } = state.getState();
      return channelId !== null && toId(event?.channelId) === channelId;
    },
    holdSession() {
      const { number } = session;
      return () => session.number === number;
    },
    follow(read, react) {
      ends.push(whenChanged([state, dependencies.voice, dependencies.callUi], read, react));
    },
    onClose: (end) => void ends.push(end),
  };
  const routing = voiceRouting(base);
  const talking = { ...base, signalling: signalling(base, routing) };

  const media = {
    ...talking,
    output: audioOutput(talking),
    speaking: speakingDetection(talking),
    producers: ownProducers(talking),
    remoteMedia: remoteMedia(talking),
  };
  const microphone = roomMicrophone(media);

  const room: GuildVoiceRoom = {
    ...media,
    microphone,
    controls: microphoneControls(media, microphone),
    camera: roomCamera(media),
    screenShare: roomScreenShare(media),
    get recovery() {
      return recovery;
    },

    startVoice: (options) => startVoice(room, routing, options),
    leaveChannel: (options) => leaveChannel(room, options),
    cleanup: (emitLeave, options) => cleanup(room, routing, emitLeave, options),
    close() {
      dependencies.callUi.getState().clearHud("guild");
      room.cleanup(true);
      state.setState({ channelId: null });
      for (const end of ends.splice(0)) end();
    },
  };
  const recovery = roomRecovery(room);

  followMembers(room);
  followRights(room);
  followScreenLayouts(room);
  followPage(room);
  followPushToTalk(room);
  followMoves(room);
  followMigrations(room);
  followConnection(room);
  followVoiceContext(room);
  return room;
}

function followConnection(room: GuildVoiceRoom): void {
  const hints = rebalanceHints(room);
  const probes = qualityProbes(room);
  followNetwork(room, hints);
  followQuality(room, probes, hints);
  publishHud(room, probes);
  tellShellOfVoice(room);
}

function followPage(room: GuildVoiceRoom): void {
  const { state, dependencies, signalling: talk, audio } = room;
  room.onClose(dependencies.onSettings(() => state.setState({ settings: readVoiceSettings() })));
  room.onClose(
    dependencies.page.onHide(() => {
      if (state.getState().connected) talk.emitVoiceEvent("voice.leave");
    }),
  );
  room.onClose(
    dependencies.page.onVisible(() => {
      void wakeMicrophone();
    }),
  );

  /** A phone puts the audio context to sleep with the page, and the microphone's graph with it. */
  async function wakeMicrophone(): Promise<void> {
    const isCurrent = room.holdSession();
    if (!audio.current || (await audio.resumeAudioContext(audio.current)) || !isCurrent()) return;
    await room.microphone.restart();
  }
}

function newSession(): RoomSession {
  return {
    number: 0,
    joining: null,
    connectedChannelId: null,
    voiceSessionId: null,
    lastMigrationSeq: 0,
    manualLeave: false,
    reconnectPending: false,
    forceRelay: false,
    moving: false,
    notice: null,
    mutedWithoutRight: false,
    device: null,
    sendTransport: null,
    recvTransport: null,
  };
}
