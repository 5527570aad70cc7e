/*
 * Builds the guild voice room on stores of its own and returns the actions and readings a test
 * needs. A keeper makes rooms through the factory given to it, and each new room gets its own
 * listener for the others' sound. Actions and readings look up the keeper's current room when they
 * are called, so they follow a replacement.
 */
import { createStore } from "zustand/vanilla";
import type { AuthUser, Id } from "../../src/core/records";
import { messageOf } from "../../src/guild-voice/room/guildRoomState";
import { createGuildVoiceRoom } from "../../src/guild-voice/room/createGuildVoiceRoom";
import { keepVoiceRoom } from "../../src/guild-voice/room/keepVoiceRoom";
import { pageDependencies } from "../../src/voice/session/pageDependencies";
import { createCallUiStore } from "../../src/voice/callUiStore";
import { forceDmCallClose } from "../../src/voice/forceDmCallClose";
import { saveVoiceSetting } from "../../src/voice/settings/voiceSettings";
import { createVoiceStore } from "../../src/voice/voiceStore";
import { watchCaptures } from "./captures";
import { hearOthers } from "./hearing";

/** Somebody's voice room, without the screens around it. */
export function openRoom(userId: Id) {
  const voice = createVoiceStore();
  const dependencies = {
    ...pageDependencies({
      voice,
      callUi: createCallUiStore(),
      session: createStore(() => ({ user: { id: userId } as AuthUser })),
    }),
    closeDmCall: forceDmCallClose,
    tellUser: () => {},
  };
  // Replaced with every room the factory makes. `received` and `voices` read it at the time of the
  // call, so they need a room to have been made and always ask the latest.
  let hearing: ReturnType<typeof hearOthers>;
  const keeper = keepVoiceRoom(voice, () => {
    const room = createGuildVoiceRoom(dependencies);
    hearing = hearOthers(room.state, () => room);
    return room;
  });
  keeper.follow();

  const captures = watchCaptures();

  return {
    // The channel is put into the store before the join is requested, so the request finds it
    // chosen. Only the id is real here; the name is left blank.
    pick(channelId: Id): void {
      voice.getState().setVoiceChannel({ id: channelId, name: "", type: "voice", position: 0 });
      voice.getState().requestJoin();
    },
    // Without a current room this does nothing, as do the two toggles below.
    leave: () => keeper.current.getState()?.leaveChannel(),
    toggleMic: () => keeper.current.getState()?.controls.toggleMic(),
    pushToTalk: () => saveVoiceSetting("voicePushToTalk", true),
    toggleCamera: () => keeper.current.getState()?.camera.toggleCamera(),
    unplugMicrophone: captures.unplugMicrophone,
    received: () => hearing.received(),
    voices: () => hearing.voices(),
    /** How many packets of sound or pictures have come in. */
    async packets(of: "audio" | "video") {
      // With no room or no receiving transport the list is empty and the sum is 0. Otherwise the
      // entries of the wanted kind are added up: two audio streams with 120 and 80 packets give
      // 200.
      const report = await keeper.current.getState()?.session.recvTransport?.getStats();
      const entries = [...(report?.values() ?? [])] as Record<string, unknown>[];
      const wanted = entries.filter(({ type, kind }) => type === "inbound-rtp" && kind === of);
      return wanted.reduce((sum, { packetsReceived }) => sum + Number(packetsReceived), 0);
    },
    /** What a test looks at, as it can travel to it. */
    now() {
      // Without a room the fields taken from it are undefined, so `muted` tells "no room" apart
      // from false, while the capture counts are there regardless.
      const state = keeper.current.getState()?.state.getState();
      return {
        channelId: state?.roomId,
        connected: state?.connected,
        error: state && messageOf(state),
        muted: state && !state.wishes.microphone,
        heard: state?.remoteStreams.map((remote) => remote.userId),
        ...captures.now(),
      };
    },
  };
}
