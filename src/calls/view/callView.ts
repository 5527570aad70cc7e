/*
 * Keeps what the user sees of a call in one store: the people, whose picture is on the stage,
 * whether the messages are hidden, and the volume menu. Changes of the call, media, session or
 * account rebuild the people, which settles the stage and feeds the face cards. Changes of the
 * stage or window size are then written to the media store as screen layouts. Nothing moves until
 * follow is called, and its result ends both subscriptions and the card timers.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { showCallChat } from "../../core/dialogs/callHost";
import type { Id } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whenChanged } from "../../core/whenChanged";
import type { ScreenLayout } from "../../voice/session/roomState";
import { keepUnchanged } from "../../core/keepUnchanged";
import { openLoudnessMenu } from "../../voice/stage/loudnessMenu";
import type { LoudnessMenuState } from "../../voice/stage/loudnessMenu";
import { selectPrimaryStageEntry } from "../../voice/stage/stageSelection";
import type { DmCall } from "../createDmCall";
import { callPeople } from "./callPeople";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import type { FullView } from "./fullView";
import type { PersonCards } from "./personCards";

/** What the user sees of the call, and what he has chosen to look at. */
export interface CallView {
  readonly people: readonly ParticipantEntry[];
  /** Whose picture is the large one; null while nobody shows any. */
  readonly stageUserId: Id | null;
  /** The call has the room of the messages as well. */
  readonly isChatHidden: boolean;
  readonly volumeMenu: LoudnessMenuState | null;

  readonly selectStage: (userId: Id) => void;
  readonly toggleChatVisibility: () => void;
  readonly openVolumeMenu: (...gesture: Parameters<typeof openLoudnessMenu>) => void;
  readonly closeVolumeMenu: () => void;

  /** The call is seen from now on, until the result is called. */
  readonly appear: () => () => void;
  /** Follows the call until the result is called. */
  readonly follow: () => () => void;
}

interface Dependencies extends Pick<DmCall, "store" | "media" | "session"> {
  readonly account: SessionSource;
  readonly full: StoreApi<FullView>;
  readonly cards: StoreApi<PersonCards>;
}

export function createCallView(dependencies: Dependencies): StoreApi<CallView> {
  const { store: call, media, session, account, full, cards } = dependencies;

  return createStore<CallView>((set, get, view) => {
    /** The user himself has put this picture there. */
    let chosenId: Id | null = null;

    // The one place where people are renewed; it reads all four stores afresh, whichever of them
    // has changed.
    function showPeople(): void {
      const people = callPeople({
        call: call.getState(),
        media: media.getState(),
        user: account.getState().user,
        room: session.getState()?.room,
      });
      // The next stage is worked out before set runs, so it still sees who held the stage until
      // now.
      set({ people: keepUnchanged(get().people, people), stageUserId: nextStageId(people) });
      cards.getState().show(get().people);
      // Runs at each renewal while the stage is empty, so leaving it must be harmless when
      // repeated.
      if (get().stageUserId === null) leaveStage();
    }

    /** A picture stays as long as it is there; but nobody wants to look at himself when others come. */
    function nextStageId(people: readonly ParticipantEntry[]): Id | null {
      const { stageUserId } = get();
      const held = people.find(({ id }) => id === stageUserId);
      // Between two pictures he shows none, and the choice below would give his place away; going
      // from camera to screen would then lose the stage.
      if (held?.isChangingPicture) return held.id;
      // A picture of somebody else stays by itself, the user's own only if he chose it. Otherwise
      // his earlier choice is proposed, and null comes out when nobody can be shown.
      const keeps = held && (!held.isLocal || held.id === chosenId);
      return selectPrimaryStageEntry(people, keeps ? stageUserId : chosenId)?.id ?? null;
    }

    function setChatHidden(isChatHidden: boolean): void {
      // Only a real change is announced; otherwise every renewal with an empty stage would show
      // the messages again.
      if (isChatHidden === get().isChatHidden) return;
      set({ isChatHidden });
      showCallChat(!isChatHidden);
    }

    function leaveStage(): void {
      setChatHidden(false);
      if (full.getState().isExpanded) full.getState().collapse();
    }

    function tellLayouts(): void {
      // Before the call is connected the layouts are left as they were.
      if (call.getState().callState.status !== "connected") return;
      const { people, stageUserId } = get();
      const { isExpanded, isFullscreen } = full.getState();
      const large: ScreenLayout = isExpanded || isFullscreen ? "fullscreen" : "focus";
      const screens = people.filter((one) => one.isScreenStream && !one.isLocal);
      // The map is built anew, so whoever has stopped sharing drops out of it. With 2 and 3
      // sharing and 3 on the stage of an expanded window, 2 is "thumbnail" and 3 "fullscreen".
      media.setState({
        screenLayouts: new Map(
          screens.map(({ id }) => [id, id === stageUserId ? large : "thumbnail"]),
        ),
      });
    }

    return {
      people: [],
      stageUserId: null,
      isChatHidden: false,
      volumeMenu: null,
      selectStage(userId) {
        // Somebody without a picture can't be chosen, and the earlier choice stays.
        if (!get().people.some(({ id, hasVideo }) => id === userId && hasVideo)) return;
        // Remembered apart from the stage, as this alone lets the user's own picture stay when
        // others come.
        chosenId = userId;
        set({ stageUserId: userId });
      },
      toggleChatVisibility: () => setChatHidden(!get().isChatHidden),
      openVolumeMenu(...gesture) {
        const volumeMenu = openLoudnessMenu(...gesture);
        // A gesture that yields no menu leaves an open one as it is.
        if (volumeMenu) set({ volumeMenu });
      },
      closeVolumeMenu: () => set({ volumeMenu: null }),
      appear() {
        const endFull = full.getState().follow();
        // The messages return even if the call goes on unseen; ending the full view also collapses
        // it.
        return () => {
          setChatHidden(false);
          endFull();
        };
      },
      follow() {
        // The first subscription writes the people and the stage, the second reads them from this
        // very store.
        const ends = [
          whenChanged([call, media, session, account], seenFacts, showPeople),
          whenChanged(
            [call, view, full],
            () => [
              call.getState().callState.status,
              get().people,
              get().stageUserId,
              full.getState().isExpanded || full.getState().isFullscreen,
            ],
            tellLayouts,
          ),
        ];
        return () => {
          for (const end of ends) end();
          cards.getState().end();
        };
      },
    };
  });

  // Changes outside this list do not renew the people. Who is speaking is left out, as the faces
  // read it themselves, and so are the layouts, which tellLayouts writes into the same media
  // store. A media fact that callPeople comes to depend on has to be added here.
  function seenFacts(): readonly unknown[] {
    const { callState, dialog, declinedIds, incomingOffer } = call.getState();
    const now = media.getState();
    return [
      callState,
      dialog,
      declinedIds,
      incomingOffer,
      account.getState().user,
      session.getState(),
      now.connected,
      now.users,
      now.remoteStreams,
      now.remotePictures,
      now.remoteScreenVideoUserIds,
      now.cameraOn,
      now.screenOn,
      now.settings,
    ];
  }
}
