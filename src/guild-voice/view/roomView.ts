import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { keepUnchanged } from "../../core/keepUnchanged";
import { openLoudnessMenu } from "../../voice/stage/loudnessMenu";
import type { LoudnessMenuState } from "../../voice/stage/loudnessMenu";
import { selectPrimaryStageEntry } from "../../voice/stage/stageSelection";
import { hasLeft, sessionFacts } from "../mayJoin";
import type { GuildVoiceRoom } from "../room/guildVoiceRoom";
import { membersById, participantEntries } from "./participants";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";

export interface FullscreenTarget {
  readonly userId: Id;
  readonly stream: MediaStream;
  readonly name: string;
  readonly isScreen: boolean;
  readonly isLocal: boolean;
  readonly screenBadge?: string | null;
}

export interface RoomViewState {
  readonly participants: readonly ParticipantEntry[];
  /** Whose camera is the large picture; null while everybody has a tile. */
  readonly selectedStageUserId: Id | null;
  readonly fullscreenTarget: FullscreenTarget | null;
  readonly userMenu: LoudnessMenuState | null;
}

/** What the user sees of the room, and what he has chosen to look at. */
export interface RoomView {
  readonly state: StoreApi<RoomViewState>;
  readonly selectStage: (entry: ParticipantEntry) => void;
  readonly openFullscreen: (entry: ParticipantEntry) => void;
  readonly closeFullscreen: () => void;
  readonly openUserMenu: (...gesture: Parameters<typeof openLoudnessMenu>) => void;
  readonly closeUserMenu: () => void;
}

/** Whose connection was lost shows his picture again sooner. */
const PICTURE_BACK_MS = 3000;

/** Follows the room until the room is closed. */
export function createRoomView(room: GuildVoiceRoom): RoomView {
  const { voice, clock } = room.dependencies;
  const view = createStore<RoomViewState>(() => ({
    participants: [],
    selectedStageUserId: null,
    fullscreenTarget: null,
    userMenu: null,
  }));
  /** The user has closed the picture of his own screen, which stays closed for this share. */
  let localScreenFullscreenDismissed = false;
  /** The user himself has put his own camera on the stage. */
  let isOwnStageChosen = false;
  let memberMap = membersById([]);

  function showParticipants(): void {
    const { participants, selectedStageUserId: shownId, fullscreenTarget } = view.getState();
    const isOut = hasLeft(sessionFacts(room)) || room.state.getState().failed;
    const next = keepUnchanged(
      participants,
      participantEntries({
        state: room.state.getState(),
        ownId: room.ownId(),
        hasLeft: isOut,
        memberMap,
        room,
      }),
    );
    // Nobody wants to look at himself when others come.
    const keeps = shownId !== room.ownId() || isOwnStageChosen;
    view.setState({
      participants: next,
      selectedStageUserId: stageUserIdOf(next, keeps ? shownId : null),
      // It would stand still over the page, and over why he is out.
      fullscreenTarget: isOut ? null : fullscreenTarget,
    });
  }

  /** Whoever shares his screen sees at once what the others see. */
  function showOwnScreen(): void {
    const userId = room.ownId();
    const isWanted = room.state.getState().screenOn && !localScreenFullscreenDismissed;
    if (!isWanted || view.getState().fullscreenTarget || userId === null) return;
    const stream = room.producers.localVideoStream;
    view.setState({
      fullscreenTarget: { userId, stream, name: "Ваш экран", isScreen: true, isLocal: true },
    });
  }

  function closeOwnPicture(): void {
    if (view.getState().fullscreenTarget?.isLocal) view.setState({ fullscreenTarget: null });
  }

  function closeFullscreen(): void {
    if (room.state.getState().screenOn) localScreenFullscreenDismissed = true;
    view.setState({ fullscreenTarget: null });
  }

  /** Another member is still here, and shows nothing any more. */
  function isFullscreenOver(): boolean {
    const { fullscreenTarget, participants } = view.getState();
    const entry = participants.find(({ id }) => id === fullscreenTarget?.userId);
    return room.state.getState().connected && !!entry && !entry.isLocal && !entry.stream;
  }

  room.follow(
    () => [voice.getState().voiceMembers],
    (members) => {
      memberMap = membersById(members);
    },
  );
  room.follow(() => {
    const now = room.state.getState();
    const { voiceLeft, voiceMembers } = voice.getState();
    return [
      voiceLeft,
      voiceMembers,
      now.connected,
      now.failed,
      now.users,
      now.voiceStates,
      now.pendingInvites,
      now.remotePictures,
      now.remoteScreenVideoUserIds,
      now.cameraOn,
      now.screenOn,
      now.settings,
    ];
  }, showParticipants);
  room.onClose(
    whenChanged(
      [room.state, view],
      () => [room.state.getState().screenOn, view.getState().fullscreenTarget],
      showOwnScreen,
    ),
  );
  room.onClose(
    room.state.subscribe(({ screenOn, cameraOn, wishes }, previous) => {
      if (previous.screenOn && !screenOn) {
        localScreenFullscreenDismissed = false;
        closeOwnPicture();
      }
      // One that is still wanted makes way for another camera.
      if (!screenOn && !cameraOn && !wishes.camera) closeOwnPicture();
    }),
  );
  room.onClose(
    whenChanged(
      [room.state, view],
      () => [isFullscreenOver()],
      () => (isFullscreenOver() ? clock.after(PICTURE_BACK_MS, closeFullscreen) : undefined),
    ),
  );
  room.onClose(
    whenChanged(
      [view],
      () => [fullscreenScreenUserIdOf(view.getState())],
      () => {
        const userId = fullscreenScreenUserIdOf(view.getState());
        const screenLayouts = new Map(userId === null ? [] : [[userId, "fullscreen"] as const]);
        room.state.setState({ screenLayouts });
      },
    ),
  );

  return {
    state: view,
    selectStage({ id, hasVideo, isLocal }) {
      if (!hasVideo) return;
      isOwnStageChosen = isLocal;
      view.setState({ selectedStageUserId: id });
    },
    openFullscreen(entry) {
      if (entry.isLocal) localScreenFullscreenDismissed = false;
      const fullscreenTarget = targetOf(entry);
      if (fullscreenTarget) view.setState({ fullscreenTarget });
    },
    closeFullscreen,
    openUserMenu(...gesture) {
      const userMenu = openLoudnessMenu(...gesture);
      if (userMenu) view.setState({ userMenu });
    },
    closeUserMenu: () => view.setState({ userMenu: null }),
  };
}

/** As soon as anybody shares a screen, all have tiles; a camera alone gets the stage. */
function stageUserIdOf(
  participants: readonly ParticipantEntry[],
  selectedId: Id | null,
): Id | null {
  if (participants.some(({ isScreenStream }) => isScreenStream)) return null;
  return selectPrimaryStageEntry(participants, selectedId)?.id ?? null;
}

function targetOf(entry: ParticipantEntry): FullscreenTarget | null {
  const { id: userId, stream, name, isScreenStream: isScreen, isLocal, screenBadge } = entry;
  return stream && { userId, stream, name, isScreen, isLocal, screenBadge };
}

/** The target as it is now; of who has gone, the last that was seen. */
export function resolveFullscreenTarget({
  fullscreenTarget,
  participants,
}: RoomViewState): FullscreenTarget | null {
  const entry = participants.find(({ id }) => id === fullscreenTarget?.userId);
  return (entry && targetOf(entry)) ?? fullscreenTarget;
}

function fullscreenScreenUserIdOf(view: RoomViewState): Id | null {
  const target = resolveFullscreenTarget(view);
  return target?.isScreen && !target.isLocal ? target.userId : null;
}
