/*
 * Turns the member's presses into wishes in the room's state and into stored settings. A press on
 * the microphone changes the wish at once and may start the capture, while suppression,
 * push-to-talk and gain are only saved and read anew from the room's settings at each call. The
 * zero-gain notice links two parts: toggleMic sets it, and a follower registered at creation
 * withdraws it.
 */
import type { NoiseSuppressionOption } from "../settings/noiseSuppressionOption";
import { clampVoiceNoiseValue } from "../settings/noiseSuppressionProfile";
import type { VoiceMicrophone } from "./voiceMicrophone";
import { saveNoiseSuppressionOption, saveVoiceSetting } from "../settings/voiceSettings";
import { openByPress, shut } from "../session/ownWishes";
import type { RoomBase } from "../session/roomBase";
import { isMicrophoneOff, isTurnedDown, waitsForKey } from "../session/ownMicrophone";

const TURNED_DOWN = "Громкость микрофона стоит на нуле. Прибавьте её в настройках звонка.";

/** What the member sets on his microphone. Stored settings come back to the room by their announcement. */
export interface MicrophoneControls {
  readonly toggleMic: () => void;
  readonly toggleNoiseSuppression: () => void;
  readonly togglePushToTalk: () => void;
  /** Takes a number or its text, and nothing else. */
  readonly updateMicGain: (value: unknown) => void;
}

export function microphoneControls(
  { kind, state, dependencies, tellError, follow }: RoomBase,
  microphone: VoiceMicrophone,
): MicrophoneControls {
  /** Comes back when suppression is switched on again. */
  let lastNoiseSuppression: NoiseSuppressionOption = "sonveil";

  // The text is compared because tellError with null would also clear another error of the
  // microphone.
  follow(
    () => [isTurnedDown(state.getState())],
    () => {
      const { errors } = state.getState();
      if (errors.some(({ text }) => text === TURNED_DOWN)) tellError("microphone", null);
    },
  );

  return {
    toggleMic() {
      const now = state.getState();
      if (now.serverDeafened) return;
      if (!now.voicePermissions.speak) {
        tellError("microphone", kind.texts.whyNotSpeak(now.serverMuted));
        return;
      }
      const isOpen = now.wishes.microphone;
      // A microphone that waits for its key is off but counts as open, so a press shuts it.
      const looksShut = isMicrophoneOff(now) && !waitsForKey(now);
      // At zero gain the wish is still recorded, but no sound plays and no capture starts.
      if (looksShut && isTurnedDown(now)) {
        openByPress(state, "microphone");
        tellError("microphone", TURNED_DOWN);
        return;
      }
      // Sounds only when the wish turns over. If the wish is open and the microphone still looks
      // shut, both are true, and the press starts it again silently.
      if (isOpen !== looksShut) dependencies.playToggleSound(!isOpen);
      if (!looksShut) {
        shut(state, "microphone");
        return;
      }
      // Whoever presses what looks shut wants to be heard.
      openByPress(state, "microphone");
      // An earlier start may have failed.
      void microphone.start();
    },
    toggleNoiseSuppression() {
      const { noiseSuppressionModeSetting: current } = state.getState().settings;
      // Only an option left through this toggle is remembered; before that, switching on saves
      // sonveil.
      if (current !== "off") lastNoiseSuppression = current;
      saveNoiseSuppressionOption(current === "off" ? lastNoiseSuppression : "off");
    },
    togglePushToTalk() {
      saveVoiceSetting("voicePushToTalk", !state.getState().settings.pushToTalk);
    },
    updateMicGain(value) {
      const { micGain } = state.getState().settings;
      // The gain stays within 0 and 2, so 3 becomes 2; a result equal to the present gain saves
      // nothing.
      const next = clampVoiceNoiseValue(value, 0, 2, micGain);
      if (next !== micGain) saveVoiceSetting("voiceMicGain", next);
    },
  };
}
