/*
 * Assembles a voice room in layers, each built from the one before: the base, then signalling,
 * then sound and producers, then the microphone, and at last the room with its controls. The
 * layers are spread into one another, but `session` and `state` stay the same objects in all of
 * them, so a change made by one part is seen by the others. Once the room stands, the followers
 * attach themselves to it. What they hand to `follow` or `onClose` is undone when the room closes.
 */
import { toId } from "../../core/recordFields";
import { toText } from "../../core/toText";
import { whenChanged } from "../../core/whenChanged";
import { microphoneControls } from "../microphone/microphoneControls";
import { roomMicrophone } from "../microphone/roomMicrophone";
import { roomCamera } from "../pictures/roomCamera";
import { roomScreenShare } from "../pictures/roomScreenShare";
import { followScreenLayouts } from "../pictures/screenLayoutHints";
import { readVoiceSettings } from "../settings/voiceSettings";
import { audioOutput } from "./sound/audioOutput";
import { followQuality, qualityProbes } from "./line/connectionQuality";
import { startVoice } from "./joining/joining";
import { cleanup } from "./joining/leaving";
import { followNetwork } from "./line/networkPolicy";
import { followMigrations } from "./line/nodeMigration";
import { ownProducers } from "./sending/producers";
import { rebalanceHints } from "./line/rebalanceHints";
import { remoteMedia } from "./people/remoteMedia";
import type { RoomBase } from "./roomBase";
import type { RoomDependencies } from "./roomDependencies";
import type { RoomKind } from "./roomKind";
import { followMembers } from "./people/roomMembers";
import { sessionRecovery } from "./line/sessionRecovery";
import { newSession } from "./roomSession";
import { tellError } from "./roomState";
import { signalling } from "./line/signalling";
import { speakingDetection } from "./people/speaking";
import type { VoiceRoom } from "./voiceRoom";
import { voiceRouting } from "./line/voiceRouting";

/** It is for no place yet: see `changeRoom`, then `startVoice`. */
export function createVoiceRoom(dependencies: RoomDependencies, kind: RoomKind): VoiceRoom {
  const { state } = kind;
  const session = newSession();
  const ends: (() => void)[] = [];

  const base: RoomBase = {
    kind,
    state,
    session,
    dependencies,
    audio: dependencies.media.createAudio(),
    // Asked anew at each call, since the user may change while the room object lives on.
    ownId: () => toId(dependencies.session.getState().user?.id),
    // Tells whether an event concerns this room. If `kind.key` is "channelId" and the room is 5,
    // an event for channel 5 counts and one for 6 does not. The call is compared only if both
    // sides name one: an event without `callId`, or a kind without a running call, is judged by
    // the room alone. Without a room nothing is here, nor is a missing event.
    isHere(event) {
      const { [kind.key]: id, callId } = (event ?? {}) as Record<string, unknown>;
      const { roomId } = state.getState();
      const runningCall = kind.callId?.();
      const isOtherCall = callId && runningCall && toText(callId) !== runningCall;
      return roomId !== null && toId(id) === roomId && !isOtherCall;
    },
    isTalking: () => state.getState().connected && !kind.mustStay?.(),
    tellError: (about, text) => tellError(state, about, text),
    // Copies the number now and compares it later. Work begun in session 3 gets false once the
    // number is 4, and so knows after an `await` that its result is no longer wanted. It must be
    // taken before the wait, not after it.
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
  // A shallow copy: `session` has to be changed in place, for a new object put into one layer
  // would not reach the others.
  const talking = { ...base, signalling: signalling(base, routing) };

  const media = {
    ...talking,
    output: audioOutput(talking),
    speaking: speakingDetection(talking),
    producers: ownProducers(talking),
    remoteMedia: remoteMedia(talking),
  };
  const microphone = roomMicrophone(media);

  const room: VoiceRoom = {
    ...media,
    microphone,
    controls: microphoneControls(media, microphone),
    camera: roomCamera(media),
    screenShare: roomScreenShare(media),
    // A getter, because `sessionRecovery` takes the finished room and so comes after it. A plain
    // property would read the constant before its declaration and throw.
    get recovery() {
      return recovery;
    },

    changeRoom(roomId, options) {
      // Cleaned up while the state still names the old room, so that the leaving can tell which
      // one it is.
      if (state.getState().roomId !== null) room.cleanup(true, options);
      // What was lost was lost in the other room.
      session.reconnectPending = false;
      state.setState({ roomId });
    },
    othersHaveLeft: routing.othersHaveLeft,
    startVoice: () => startVoice(room, routing),
    cleanup: (emitLeave, options) => cleanup(room, routing, emitLeave, options),
    close() {
      // The room is left first, while its followers still listen. `splice(0)` empties the list as
      // it is read, so closing twice runs no ending twice.
      room.changeRoom(null);
      for (const end of ends.splice(0)) end();
    },
  };
  const recovery = sessionRecovery(room);

  followMembers(room);
  followScreenLayouts(room);
  followPage(room);
  followMigrations(room);
  // One object for both followers below, so that network and quality share whatever the hints
  // remember.
  const hints = rebalanceHints(room);
  followNetwork(room, hints);
  followQuality(room, qualityProbes(room), hints);
  return room;
}

/**
 * Ties the room to the page: settings are read again when they change, hiding the page says
 * goodbye, and showing it wakes the sound.
 */
function followPage(room: VoiceRoom): void {
  const { state, dependencies, signalling: talk, audio } = room;
  room.onClose(dependencies.onSettings(() => state.setState({ settings: readVoiceSettings() })));
  room.onClose(
    dependencies.page.onHide(() => {
      // The others see him from the moment he asks to join, long before the session stands.
      if (state.getState().roomId !== null && !room.session.manualLeave) {
        // Only the message goes out; the local session is not cleaned up here.
        talk.emitVoiceEvent("leave");
      }
    }),
  );
  room.onClose(
    dependencies.page.onVisible(() => {
      void wakeMicrophone();
    }),
  );

  /** A phone puts the audio context to sleep with the page, and the microphone's graph with it. */
  async function wakeMicrophone(): Promise<void> {
    // Taken before the context is resumed, since the user may leave or change rooms during that
    // wait.
    const isCurrent = room.holdSession();
    if (!audio.current || (await audio.resumeAudioContext(audio.current)) || !isCurrent()) return;
    // Who has none is not asked for it whenever he looks at the page.
    if (state.getState().microphoneOn) await room.microphone.restart();
  }
}
