import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Dialog, Id } from "../core/records";
import type { DmCallOffer } from "../voice/dmCallOffer";
import { DEFAULT_DM_CALL_STATE } from "./dmCallState";
import type { DmCallState, DmCallType } from "./dmCallState";

/** The one call of the client, as every screen sees it. */
export type DmCallContextValue = DmCallFacts & Possible<DmCallOperations>;

/** An operation is null as long as the client can't do it. A button whose operation is null is not drawn. */
type Possible<Operations> = { [Name in keyof Operations]: Operations[Name] | null };

export interface DmCallFacts {
  callState: DmCallState;
  /** The call that rings here and waits for an answer. */
  incomingOffer: DmCallOffer | null;
  /** The dialog of the call; it stays known after the end. */
  dialog: Dialog | null;
  /** What the call is called in headings, after its people. */
  callTitle: string;
  /** Who is in the call's voice room, the user included. */
  voiceUserIds: readonly Id[];
  connectionStage: ConnectionStage | null;
  /** Both are shown in the call for some seconds. */
  callError: string | null;
  callWarning: string | null;
  /** Why the microphone does not work. */
  micError: string | null;
  micRetrying: boolean;
  /** Everything received is silenced. */
  outputMuted: boolean;
  /** Set while the desktop shell shows the incoming call in its own window. */
  desktopCallPromptKey: Id | string | null;
  overlayVisible: boolean;
}

/** The step of connecting that is under way. */
export type ConnectionStage =
  | "negotiating"
  | "rtc_connecting"
  | "ice_checking"
  | "dtls_connecting"
  | "reconnecting";

/** They never reject: errors are shown in the call (`callError`). */
export interface DmCallOperations {
  /** Ends a call in another dialog, and answers when this dialog's call rings here already. */
  startOutgoingCall: (
    type: DmCallType,
    dialogId: Id,
    /** The one-to-one dialog whose running call moves into this group. */
    options?: { upgradeFromDialogId?: Id | null },
  ) => Promise<void>;
  /**
   * Answers the call that rings. With an offer made by the caller, it joins a call that runs in a dialog
   * without the user: `{ dialogId, callId, callType, fromUserId }`.
   */
  acceptIncomingCall: (offer?: DmCallOffer | null) => Promise<void>;
  rejectIncomingCall: () => void;
  endCall: () => void;
  /** Switches between microphone alone, camera and screen. Places a call when there is none. */
  switchMedia: (type: DmCallType) => Promise<void>;
  startScreenShare: () => Promise<void>;
  retryMic: () => Promise<void>;
  toggleAudio: () => void;
  toggleVideo: () => void;
  toggleNoiseSuppression: () => void;
  toggleOutputMute: () => void;
  /** 0 to 2. */
  updateMicGain: (gain: number) => void;
  /** 0 to 1. */
  updateOutputVolume: (volume: number) => void;
  setOverlayVisible: (visible: boolean) => void;
}

export type DmCallStore = StoreApi<DmCallContextValue>;

/** The state without a call. All operations are null: the client can't place calls yet. */
export function createDmCall(): DmCallStore {
  return createStore<DmCallContextValue>(() => ({
    callState: DEFAULT_DM_CALL_STATE,
    incomingOffer: null,
    dialog: null,
    callTitle: "Звонок",
    voiceUserIds: [],
    connectionStage: null,
    callError: null,
    callWarning: null,
    micError: null,
    micRetrying: false,
    outputMuted: false,
    desktopCallPromptKey: null,
    overlayVisible: true,

    startOutgoingCall: null,
    acceptIncomingCall: null,
    rejectIncomingCall: null,
    endCall: null,
    switchMedia: null,
    startScreenShare: null,
    retryMic: null,
    toggleAudio: null,
    toggleVideo: null,
    toggleNoiseSuppression: null,
    toggleOutputMute: null,
    updateMicGain: null,
    updateOutputVolume: null,
    setOverlayVisible: null,
  }));
}
