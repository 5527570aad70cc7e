import { describeMediaError } from "../voice/mediaErrorMessage";
import type { PictureStart } from "../voice/screen-picker/screenPicker";
import type { Produce } from "../voice/videoPublishing";
import type { GuildVoiceRoom } from "./guildVoiceRoom";
import type { OwnProducer } from "./producers";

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
}

/** Shows a camera or a screen in the room, and tells the member why when that fails. Never fails. */
export async function startPicture(
  room: Pick<GuildVoiceRoom, "state" | "session" | "holdSession">,
  { kind, right, noRight, failed }: PictureKind,
  show: (publishing: Publishing) => Promise<boolean>,
): Promise<PictureStart> {
  const { state, session } = room;
  const { sendTransport } = session;
  const isCurrent = room.holdSession();
  const isAllowed = (): boolean => state.getState().voicePermissions[right];
  const refuse = (message: string): PictureStart => {
    state.setState({ error: message });
    return { isOn: false, message };
  };

  if (!state.getState().connected || !sendTransport) return { isOn: false };
  if (!isAllowed()) return refuse(noRight);
  try {
    const isOn = await show({
      produce: (options) => sendTransport.produce(options),
      isWanted: () => isCurrent() && isAllowed(),
    });
    return { isOn };
  } catch (error) {
    // What ends with its session needs no words.
    return isCurrent() ? refuse(describeMediaError(error, failed, kind)) : { isOn: false };
  }
}
