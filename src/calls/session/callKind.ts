import { isWithin } from "../../core/clock";
import { callHost } from "../../core/dialogs/callHost";
import { toText } from "../../core/toText";
import { rootMeanSquare } from "../../voice/session/people/loudness";
import type { Loudness } from "../../voice/session/people/loudness";
import type { RoomKind } from "../../voice/session/roomKind";
import {
  readScreenShareAudioVolumes,
  readUserVolumes,
} from "../../voice/settings/listeningPreferences";
import type { CallBase } from "../lifecycle/callBase";

/** What a call does in its own way. */
export function callKind(call: CallBase, onMissingSound: () => void): RoomKind {
  const { store, media, dependencies } = call;
  const { voice } = dependencies;
  return {
    owner: "dm",
    prefix: "dm.voice",
    key: "dialogId",
    state: media,
    absent: "Not in call",
    retryMs: (count) => 800 * (count + 1),
    onGivenUp: onMissingSound,
    transports: ["send", "recv"],
    // A second "dm.voice.join" over one connection is answered with the session that there is.
    leavesToRejoin: true,
    keepsRelay: true,
    // When the last one leaves, the service lets nobody ring any more.
    mustStay: () => store.getState().callState.status === "outgoing",
    makeRoom() {
      // A server's voice room may have changed them.
      media.setState({
        userVolumes: readUserVolumes(),
        screenShareAudioVolumes: readScreenShareAudioVolumes(),
      });
      if (voice.getState().voiceChannel) voice.getState().leaveVoice();
    },
    callId: () => store.getState().callState.callId,
    welcome({ callId }) {
      // A call that runs already keeps its id.
      if (callId) call.change({ callId: toText(callId) });
    },
    mayRejoin() {
      const { status } = store.getState().callState;
      return status === "outgoing" || status === "connected";
    },
    createLoudness: createCallLoudness,
    // On other pages nobody sees the marks.
    hearsEveryFrame: () => callHost.getState().element !== null,
    explainsPictures: true,
    note: call.note,
    telemetry() {
      const { dialogId, callId } = store.getState().callState;
      return { dialogId, callId, scopeId: dialogId };
    },
    texts: {
      joinFailed: "Не удалось войти в звонок",
      noReply: "Не удалось войти в звонок",
      noMicrophone: "Микрофон недоступен. Вы подключены без передачи аудио.",
      migrationFailed: "Смена голосового сервера не удалась, переподключаемся...",
      // In a call everybody may do everything.
      whyNotSpeak: () => "",
      noCameraRight: "",
      noScreenRight: "",
    },
  };
}

const SPEECH = 0.035;
const HOLD_MS = 220;

/** A few people who have called each other: whoever makes a sound speaks. */
function createCallLoudness(): Loudness {
  let lastSpokeAt = -Infinity;
  return {
    isSpeaking(samples, now) {
      if (rootMeanSquare(samples) > SPEECH) lastSpokeAt = now;
      return isWithin(HOLD_MS, lastSpokeAt, now);
    },
  };
}
