import { describeMediaError } from "../session/mediaErrorMessage";
import type { PictureStart } from "./screen-picker/screenPicker";
import type { Produce } from "./videoPublishing";
import type { RoomBase } from "../session/voiceRoom";
import type { OwnProducer } from "../session/producers";

interface PictureKind {
  readonly kind: "camera" | "screen";
  readonly right: "video" | "stream";
  readonly noRight: string;
  readonly failed: string;
}

export interface Publishing {
  readonly produce: Produce<OwnProducer>;
  /** Asked after everything that waits for the user: he may have left, or lost the right, meanwhile. */
  readonly isWanted: () => boolean;
  /** For what the member has to know of a picture that is shown all the same. */
  readonly tell: (message: string) => void;
}

/** Shows a camera or a screen in the room, and tells the member why when that fails. Never fails. */
export type StartPicture = (
  show: (publishing: Publishing) => Promise<boolean>,
) => Promise<PictureStart>;

export function pictureStarter(
  { state, session, holdSession }: RoomBase,
  { kind, right, noRight, failed }: PictureKind,
): StartPicture {
  /** Said of an earlier start, and no longer true when a new one begins. */
  let told: string | null = null;

  function tell(message: string): void {
    told = message;
    state.setState({ error: message });
  }

  function refuse(message: string): PictureStart {
    tell(message);
    return { isOn: false, message };
  }

  return async (show) => {
    const { connected, error: shownMessage } = state.getState();
    const { sendTransport } = session;
    const isCurrent = holdSession();
    const isAllowed = (): boolean => state.getState().voicePermissions[right];
    if (!connected || !sendTransport) return { isOn: false };
    if (!isAllowed()) return refuse(noRight);
    if (told !== null && shownMessage === told) state.setState({ error: null });
    try {
      const isOn = await show({
        produce: (options) => sendTransport.produce(options),
        isWanted: () => isCurrent() && isAllowed(),
        tell,
      });
      return { isOn };
    } catch (error) {
      // What ends with its session needs no words.
      return isCurrent() ? refuse(describeMediaError(error, failed, kind)) : { isOn: false };
    }
  };
}
