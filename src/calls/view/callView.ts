import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { showCallChat } from "../../core/dialogs/callHost";
import type { Id } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whenChanged } from "../../core/whenChanged";
import type { MenuOrigin } from "../../ui/menu/menuPlace";
import { menuPointOf } from "../../ui/menu/useMenu";
import type { MenuGesture } from "../../ui/menu/useMenu";
import type { ScreenLayout } from "../../voice/session/roomState";
import { keepUnchanged } from "../../core/keepUnchanged";
import { selectPrimaryStageEntry } from "../../voice/stage/stageSelection";
import type { DmCall } from "../createDmCall";
import { callPeople } from "./callPeople";
import type { CallPerson } from "./callPeople";
import type { FullView } from "./fullView";
import type { PersonCards } from "./personCards";

/** What of somebody the menu was opened on. */
export type VolumeRole = "voice" | "screen";

export interface VolumeMenuState {
  readonly userId: Id;
  readonly preferRole: VolumeRole;
  readonly at: MenuOrigin;
}

/** What the user sees of the call, and what he has chosen to look at. */
export interface CallView {
  readonly people: readonly CallPerson[];
  /** Whose picture is the large one; null while nobody shows any. */
  readonly stageUserId: Id | null;
  /** The call has the room of the messages as well. */
  readonly isChatHidden: boolean;
  readonly volumeMenu: VolumeMenuState | null;

  readonly selectStage: (userId: Id) => void;
  readonly toggleChatVisibility: () => void;
  /** How loud somebody else is; for himself the user gets the browser's own menu. */
  readonly openVolumeMenu: (
    from: MenuGesture | HTMLElement,
    person: Pick<CallPerson, "id" | "isLocal">,
    preferRole: VolumeRole,
  ) => void;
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

    function showPeople(): void {
      const room = session.getState()?.room;
      const people = callPeople({
        call: call.getState(),
        media: media.getState(),
        user: account.getState().user,
        ownStream: room?.producers.localVideoStream ?? null,
        producers: [...(room?.remoteMedia.producers.values() ?? [])],
      });
      set({ people: keepUnchanged(get().people, people), stageUserId: nextStageId(people) });
      cards.getState().show(get().people);
      if (get().stageUserId === null) leaveStage();
    }

    /** A picture stays as long as it is there; but nobody wants to look at himself when others come. */
    function nextStageId(people: readonly CallPerson[]): Id | null {
      const { stageUserId } = get();
      const held = people.find(({ id }) => id === stageUserId);
      if (held?.isChangingPicture) return held.id;
      const keeps = held && (!held.isLocal || held.id === chosenId);
      return selectPrimaryStageEntry(people, keeps ? stageUserId : chosenId)?.id ?? null;
    }

    function setChatHidden(isChatHidden: boolean): void {
      if (isChatHidden === get().isChatHidden) return;
      set({ isChatHidden });
      showCallChat(!isChatHidden);
    }

    function leaveStage(): void {
      setChatHidden(false);
      if (full.getState().isExpanded) full.getState().collapse();
    }

    function tellLayouts(): void {
      if (call.getState().callState.status !== "connected") return;
      const { people, stageUserId } = get();
      const { isExpanded, isFullscreen } = full.getState();
      const large: ScreenLayout = isExpanded || isFullscreen ? "fullscreen" : "focus";
      const screens = people.filter((one) => one.isScreenStream && !one.isLocal);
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
        if (!get().people.some(({ id, hasVideo }) => id === userId && hasVideo)) return;
        chosenId = userId;
        set({ stageUserId: userId });
      },
      toggleChatVisibility: () => setChatHidden(!get().isChatHidden),
      openVolumeMenu(from, { id: userId, isLocal }, preferRole) {
        if (isLocal) return;
        if (from instanceof HTMLElement) {
          set({ volumeMenu: { userId, preferRole, at: from } });
          return;
        }
        from.preventDefault();
        from.stopPropagation();
        set({ volumeMenu: { userId, preferRole, at: menuPointOf(from) } });
      },
      closeVolumeMenu: () => set({ volumeMenu: null }),
      appear() {
        const endFull = full.getState().follow();
        return () => {
          setChatHidden(false);
          endFull();
        };
      },
      follow() {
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
