import { describeMediaError } from "../session/sending/mediaErrorMessage";
import type { OwnProducer } from "../session/sending/producers";
import { shut } from "../session/ownWishes";
import { publishTrack } from "../session/sending/publishTrack";
import { createSingleFlight } from "../session/joining/singleFlight";
import type { MediaRoom } from "../session/mediaRoom";
import type { PictureStart } from "./screen-picker/screenPicker";
import type { Produce } from "./videoPublishing";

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

/**
 * Shows a camera or a screen in the room, as long as it is wanted, and tells the member why when that fails.
 * Never fails. Where the session is lost under it, the wish stands for the next one.
 */
type StartPicture = (
  show: (publishing: Publishing) => Promise<boolean>,
  takenBack?: AbortSignal,
) => Promise<PictureStart>;

const isShown = ({ state }: MediaRoom, kind: "camera" | "screen"): boolean =>
  state.getState()[kind === "camera" ? "cameraOn" : "screenOn"];

export function pictureStarter(
  room: MediaRoom,
  { kind, right, noRight, failed }: PictureKind,
): StartPicture {
  const { state, session, holdSession, tellError } = room;
  /** Said of an earlier start, and no longer true when a new one begins. */
  let told: string | null = null;

  function tell(message: string): void {
    told = message;
    tellError("picture", message);
  }

  function refuse(message: string): PictureStart {
    if (!isShown(room, kind)) shut(state, kind);
    tell(message);
    return { isOn: false, message };
  }

  /** The session was lost under the start, or the user has taken it back. */
  const leftToNext = (): PictureStart => ({ isOn: false, isDue: state.getState().wishes[kind] });

  return async (show, takenBack) => {
    const { connected, errors } = state.getState();
    const { sendTransport } = session;
    const isSameSession = holdSession();
    const isCurrent = (): boolean => isSameSession() && !takenBack?.aborted;
    const isAllowed = (): boolean => state.getState().voicePermissions[right];
    const isWanted = (): boolean => isCurrent() && isAllowed() && state.getState().wishes[kind];
    if (!connected || !sendTransport) return leftToNext();
    if (!isAllowed()) return refuse(noRight);
    if (errors.some(({ about, text }) => about === "picture" && text === told)) {
      tellError("picture", null);
    }
    try {
      const isOn = await show({
        produce: (options) => publishTrack(sendTransport, options),
        isWanted,
        tell,
      });
      if (!isCurrent()) return leftToNext();
      if (!isOn && !isShown(room, kind)) shut(state, kind);
      return { isOn };
    } catch (error) {
      // What ends with its session needs no words.
      return isCurrent() ? refuse(describeMediaError(error, failed, kind)) : leftToNext();
    }
  };
}

/** For a picture that is shown again: what it is like was told when it began. */
export function withoutNotices(publishing: Publishing): Publishing {
  return { ...publishing, tell: () => {} };
}

interface PictureQuestion {
  /** Taken back, it leaves what was shown before, and whoever starts again gets what he has chosen by then. */
  readonly run: (
    start: () => Promise<PictureStart>,
    takenBack?: AbortSignal,
  ) => Promise<PictureStart>;
  readonly forget: () => void;
}

/** Whoever presses again while the browser asks for a picture wants the same one. */
export function oneQuestion(room: MediaRoom, kind: "camera" | "screen"): PictureQuestion {
  const { state, onClose } = room;
  const asking = createSingleFlight<PictureStart>();
  // In the next session nobody waits for a question that was left unanswered in this one.
  onClose(
    state.subscribe(({ connected }) => {
      if (!connected) asking.forget();
    }),
  );
  return {
    run(start, takenBack) {
      takenBack?.addEventListener("abort", () => {
        asking.forget();
        if (!isShown(room, kind)) shut(state, kind);
      });
      return asking.run(start);
    },
    forget: () => asking.forget(),
  };
}

/**
 * A picture outlives its session: the next one publishes the same track, and nobody is asked for it again.
 * What can't be shown there is given back. One that was still on its way begins anew.
 */
export function showAgain(
  { state, producers, holdSession, follow }: MediaRoom,
  slot: "camera" | "screen",
  {
    publish,
    begin,
  }: { publish: (track: MediaStreamTrack) => Promise<PictureStart>; begin: () => void },
): void {
  async function show(track: MediaStreamTrack): Promise<void> {
    const isCurrent = holdSession();
    const { isOn } = await publish(track);
    if (!isOn && isCurrent()) shut(state, slot);
  }

  follow(
    () => [state.getState().connected],
    (connected) => {
      if (!connected || !state.getState().wishes[slot]) return;
      const track = producers.keptTrack(slot);
      if (track) void show(track);
      else begin();
    },
  );
}
