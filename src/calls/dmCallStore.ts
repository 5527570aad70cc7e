import type { StoreApi } from "zustand";
import type { Dialog, Id } from "../core/records";
import type { DmCallOffer } from "./dmCallOffer";
import type { ConnectionStage } from "./connectionStage";
import { DEFAULT_DM_CALL_STATE } from "./dmCallState";
import type { DmCallState, DmCallType } from "./dmCallState";

/** The one call of the client, as every screen sees it. */
export type DmCallContextValue = DmCallFacts & DmCallOperations;

export interface DmCallFacts {
  callState: DmCallState;
  /** The call that rings here and waits for an answer. */
  incomingOffer: DmCallOffer | null;
  /** The dialog of the call; it stays known after the end. */
  dialog: Dialog | null;
  /** Who has declined a call that still rings for others. */
  declinedIds: readonly Id[];
  /** What the call is called in headings, after its people. */
  callTitle: string;
  connectionStage: ConnectionStage | null;
  /** Both are shown in the call for some seconds. */
  callError: string | null;
  callWarning: string | null;
  /** Why the microphone does not work; stands until it does. */
  micError: string | null;
  micRetrying: boolean;
  /** Set while the desktop shell shows the incoming call in its own window. */
  desktopCallPromptKey: Id | string | null;
}

export const NO_CALL: DmCallFacts = {
  callState: DEFAULT_DM_CALL_STATE,
  incomingOffer: null,
  dialog: null,
  declinedIds: [],
  callTitle: "Звонок",
  connectionStage: null,
  callError: null,
  callWarning: null,
  micError: null,
  micRetrying: false,
  desktopCallPromptKey: null,
};

/** They never reject: errors are shown in the call, and as a notice when there is none any more. */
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
  /** For a user who has just been blocked: the call of two with him ends, or is declined. */
  endCallWith: (userId: Id) => void;
  /** Switches between microphone alone, camera and screen. Nothing happens without a call. */
  switchMedia: (type: DmCallType) => Promise<void>;
  /** Shows the screen as it was chosen last, or ends that. */
  startScreenShare: () => Promise<void>;
  retryMic: () => Promise<void>;
  toggleAudio: () => void;
  toggleVideo: () => void;
  toggleNoiseSuppression: () => void;
  toggleOutputMute: () => void;
  /** 0 to 2. */
  updateMicGain: (gain: number | string) => void;
  /** 0 to 1. */
  updateOutputVolume: (volume: number | string) => void;
}

export type DmCallStore = StoreApi<DmCallContextValue>;
