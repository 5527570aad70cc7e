import type { ScreenPicker } from "../voice/pictures/screen-picker/screenPicker";
import type { QualityProbes } from "../voice/session/line/connectionQuality";
import type { VoiceRoom } from "../voice/session/voiceRoom";
import type { DmCallType } from "./dmCallState";

/** Sound and pictures of the calls, one after another. It comes as a part of its own, with the first call. */
export interface CallSession {
  readonly room: VoiceRoom;
  /** Where the user chooses what the others see. */
  readonly picker: ScreenPicker;
  readonly pictures: CallPictures;
  readonly quality: QualityProbes;
}

/** In a call, camera and screen replace each other. What fails to start changes nothing. */
export interface CallPictures {
  readonly toggleCamera: () => Promise<void>;
  /** As it was chosen last, without the picker. */
  readonly toggleScreen: () => Promise<void>;
  readonly stop: () => void;
  /** What a call of this type begins with. */
  readonly prepare: (type: DmCallType) => FirstPicture;
}

/** The user has been asked for it already, where the browser wants that at once. */
export interface FirstPicture {
  readonly show: () => Promise<void>;
  readonly drop: () => void;
}
