import type { Id } from "../../core/records";
import type { Follow } from "../../core/whenChanged";
import type { RoomDependencies } from "./roomDependencies";
import type { RoomKind } from "./roomKind";
import type { RoomSession } from "./roomSession";
import type { RoomError, RoomStore } from "./roomState";
import type { VoiceAudioContext } from "./sound/voiceAudioContext";

/**
 * What each part of the room works with. The room is put together in steps, and a part knows only what stands
 * before it: first this, then `TalkingRoom`, `MediaRoom` and the whole `VoiceRoom`.
 */
export interface RoomBase {
  readonly kind: RoomKind;
  readonly state: RoomStore;
  readonly session: RoomSession;
  readonly dependencies: RoomDependencies;
  /** One for microphone, speaking detection and playback; it ends with the session. */
  readonly audio: VoiceAudioContext;
  /** The signed-in user. */
  readonly ownId: () => Id | null;
  /** Whether an event is about this room, and about the call that runs in it. */
  readonly isHere: (event: object | null | undefined) => boolean;
  /** The session stands, and where it is a call, somebody has answered. */
  readonly isTalking: () => boolean;
  /** The text stands for what is said of the subject from now on; null when all is well. */
  readonly tellError: (about: RoomError["about"], text: string | null) => void;
  /** Asked after every step that waits: whether the session is still the one of this call. */
  readonly holdSession: () => () => boolean;
  /**
   * Until the room is closed, runs `react` now and whenever one of the values changes that `read` takes from
   * the room's state, the voice context or the heads-up record. What `react` returns ends its work.
   */
  readonly follow: Follow;
  /** What has to end with the room: each part of it hands in its own. */
  readonly onClose: (end: () => void) => void;
}
