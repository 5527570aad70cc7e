import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getDirectDialogPeer } from "../core/dialogs/dialogPeople";
import { onForceDmCallClose } from "../voice/forceDmCallClose";
import { newRoomState } from "../voice/session/roomState";
import type { RoomStore } from "../voice/session/roomState";
import type { CallSession } from "./callSession";
import { callTitleOf } from "./callTitle";
import { NO_CALL } from "./dmCallStore";
import type { DmCallStore } from "./dmCallStore";
import { answering } from "./lifecycle/answering";
import { callBase } from "./lifecycle/callBase";
import type { CallBase, CallDependencies } from "./lifecycle/callBase";
import { callLine } from "./lifecycle/callLine";
import { followCompany } from "./lifecycle/company";
import { connecting } from "./lifecycle/connecting";
import { callControls } from "./lifecycle/controls";
import { ending } from "./lifecycle/ending";
import type { ClosePeer } from "./lifecycle/ending";
import { followInvitations } from "./lifecycle/invitations";
import { followMissedNews } from "./lifecycle/missedNews";
import { followNewcomers } from "./lifecycle/newcomers";
import { placing } from "./lifecycle/placing";
import { publishCall } from "./lifecycle/publishCall";
import { followNotices } from "./lifecycle/remoteEvents";
import { followSessionNews } from "./lifecycle/sessionNews";
import { followSessionReports } from "./lifecycle/sessionReports";
import { followDesktopPrompt } from "./ringing/desktopPrompt";
import { followRinging } from "./ringing/ringing";

/** The client's one call, from the first ring to the end, and then the next one. */
export interface DmCall {
  readonly store: DmCallStore;
  /** What is heard and seen of it. */
  readonly media: RoomStore;
  /** Null until the first call. */
  readonly session: StoreApi<CallSession | null>;
  /** Rings and can be called until the result is called, which hangs up. */
  readonly start: () => () => void;
}

export function createDmCall(dependencies: CallDependencies): DmCall {
  const media: RoomStore = createStore(() => newRoomState(dependencies.gatewayUrl));
  const session = createStore<CallSession | null>(() => null);
  let start = (): void => {};
  const ends: (() => void)[] = [];

  const store: DmCallStore = createStore((_set, _get, api) => {
    const call = callBase({ store: api, media, session, dependencies, ends });
    const line = callLine(call);
    const closePeer = ending(call, line);
    const { connect, waitOn } = connecting(call);
    const answers = answering(call, line, closePeer);
    const startOutgoingCall = placing(call, line, closePeer, { ...answers, waitOn });

    start = () => {
      line.start();
      followSessionNews(call);
      followSessionReports(call);
      followInvitations(call, line, closePeer, { ...answers, connect });
      followNotices(call, closePeer, { connect, waitOn });
      followCompany(call, closePeer, connect);
      followMissedNews(call, closePeer);
      followTitle(call);
      followNewcomers(call);
      holdDialogRoom(call);
      followRinging(call);
      followDesktopPrompt(call);
      publishCall(call);
      call.onClose(giveWayToRooms(call, closePeer));
      call.onClose(dependencies.onLeaving(() => closePeer()));
    };

    return {
      ...NO_CALL,
      ...callControls(call),
      ...answers,
      startOutgoingCall,
      endCall: () => closePeer(),
      endCallWith(userId) {
        const { callState, dialog } = api.getState();
        if (getDirectDialogPeer(dialog, call.ownId())?.id !== userId) return;
        if (callState.status === "incoming") answers.rejectIncomingCall();
        else closePeer();
      },
    };
  });

  return {
    store,
    media,
    session,
    start() {
      start();
      return () => {
        store.getState().endCall();
        for (const end of ends.splice(0).toReversed()) end();
      };
    },
  };
}

function followTitle({ store, ownId, follow }: CallBase): void {
  follow(
    () => [store.getState().dialog, ownId()],
    () => store.setState({ callTitle: callTitleOf(store.getState().dialog, ownId()) }),
  );
}

/** What the others do to the call is told in its dialog's room. */
function holdDialogRoom({ store, dependencies, follow }: CallBase): void {
  follow(
    () => [store.getState().callState.dialogId],
    () => {
      const { dialogId } = store.getState().callState;
      return dialogId === null ? undefined : dependencies.rooms.getState().hold(dialogId);
    },
  );
}

/** Whoever goes into a guild's voice room hangs up; a call that only rings goes on ringing. */
function giveWayToRooms({ store }: CallBase, closePeer: ClosePeer): () => void {
  return onForceDmCallClose((details) => {
    if (store.getState().callState.status === "incoming") return;
    closePeer("guild_voice_join", { details: { ...details } });
  });
}
