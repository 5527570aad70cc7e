import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Clock } from "../../core/clock";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import type { Gateway } from "../../core/gateway/listenTo";
import type { SystemNotificationPayload } from "../../core/notices/notification";
import { toId } from "../../core/recordFields";
import type { Dialog, Id, UserSummary } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whenChanged } from "../../core/whenChanged";
import type { Follow } from "../../core/whenChanged";
import type { CallUiStore } from "../../voice/callUiStore";
import type { SessionEvent } from "../../voice/session/roomKind";
import { newRoomState } from "../../voice/session/roomState";
import type { RoomStore } from "../../voice/session/roomState";
import type { Ringtone } from "../../voice/session/sound/ringtone";
import { tellTalkBegins } from "../../voice/talkBegins";
import type { VoiceStore } from "../../voice/voiceStore";
import type { CallSession } from "../callSession";
import { normalizeDmCallState } from "../dmCallState";
import type { DmCallState } from "../dmCallState";
import type { DmCallStore } from "../dmCallStore";
import { callTelemetry } from "./callTelemetry";
import type { ReportDmCall } from "./callTelemetry";

/** All that calls take from outside, so that they also run without a page. */
export interface CallDependencies {
  readonly gateway: Gateway;
  /** Ends when the gateway is connected; fails when that takes too long. */
  readonly awaitGateway: () => Promise<unknown>;
  readonly session: SessionSource;
  readonly voice: VoiceStore;
  readonly callUi: CallUiStore;
  readonly rooms: StoreApi<DialogRooms>;
  readonly tellUser: (notice: SystemNotificationPayload) => void;
  /** The dialog's page shows its call. */
  readonly isDialogOpen: (dialogId: Id) => boolean;
  readonly getDialog: (dialogId: Id, options?: { force?: boolean }) => Promise<Dialog | null>;
  readonly getUser: (userId: Id) => Promise<UserSummary>;
  /** Loads sound and pictures, which are a part of their own. */
  readonly loadSession: () => Promise<(call: CallBase) => CallSession>;
  readonly createCallTone: (mode: "incoming" | "outgoing") => Ringtone | null;
  /** The page goes for good; the result ends that. */
  readonly onLeaving: (job: () => void) => () => void;
  readonly gatewayUrl: string;
  readonly clock: Clock;
}

/** What belongs to one call and nobody sees. */
export interface CurrentCall {
  /** Whose it is: he may have signed out when it ends. */
  readonly ownerId: Id | null;
  /** When it became a conversation, in milliseconds since the epoch. */
  connectedAt: number | null;
  /** As it was sent to the others: it is repeated after a cut, and taken back when the call fails. */
  invitation: Readonly<Record<string, unknown>> | null;
  /** The user has answered, and the caller is told so once the user is in the voice room. */
  isAnswerDue: boolean;
  /** When the user last talked with somebody, or began to wait for one; null while he talks. */
  talkEndedAt: number | null;
  /** They stopped because his line was lost. */
  isCutOff: boolean;
  /** While the call rings here: its caller has been in the voice room, so an empty room means that he hung up. */
  hasRun: boolean;
  /** The service has let the user into the voice room. */
  hasJoined: boolean;
  /** Sound and pictures have worked there. */
  hasStood: boolean;
}

/** What each part of the call works with. */
export interface CallBase {
  readonly store: DmCallStore;
  /** What is heard and seen; empty between calls. */
  readonly media: RoomStore;
  /** Null until the first call. */
  readonly session: StoreApi<CallSession | null>;
  readonly dependencies: CallDependencies;
  /** Loads the part of the client that carries sound and pictures. It stays for all calls. */
  readonly openSession: () => Promise<CallSession>;
  /** The signed-in user. */
  readonly ownId: () => Id | null;
  readonly report: ReportDmCall;

  readonly current: () => CurrentCall;
  /** The calls that the user has declined. */
  readonly declinedCallIds: Set<string>;
  /** Replaces the call by another one, or by none. Steps of the last one that still wait learn it from `holdCall`. */
  readonly begin: (state: DmCallState) => void;
  /** To be called before a step that waits; the result tells afterwards whether the call is still the same. */
  readonly holdCall: () => () => boolean;
  /** Changes the running call; nothing happens without one. */
  readonly change: (changes: Partial<DmCallState>) => void;

  /**
   * Until the calls end, runs `react` now and whenever one of the values changes that `read` takes from
   * the stores around the call. What `react` returns ends its work.
   */
  readonly follow: Follow;
  readonly onClose: (end: () => void) => void;
  /** The calls are given up for good. */
  readonly close: () => void;
  /** What happens to the session in the voice room. */
  readonly note: (event: SessionEvent) => void;
  readonly onSessionEvent: (listener: (event: SessionEvent) => void) => () => void;
}

export function callBase(store: DmCallStore, dependencies: CallDependencies): CallBase {
  const media: RoomStore = createStore(() => newRoomState(dependencies.gatewayUrl));
  const session = createStore<CallSession | null>(() => null);
  const ends: (() => void)[] = [];
  const listeners = new Set<(event: SessionEvent) => void>();
  const ownId = (): Id | null => toId(dependencies.session.getState().user?.id);
  let current = aNewCall(ownId());
  let opening: Promise<CallSession> | null = null;

  async function open(): Promise<CallSession> {
    try {
      const openSession = await dependencies.loadSession();
      const opened = openSession(call);
      session.setState(opened, true);
      call.onClose(() => {
        opening = null;
        session.setState(null, true);
        opened.room.close();
      });
      return opened;
    } catch (error) {
      opening = null;
      throw error;
    }
  }

  const call: CallBase = {
    store,
    media,
    session,
    dependencies,
    openSession: () => (opening ??= open()),
    ownId,
    report: callTelemetry(store, ownId),
    current: () => current,
    declinedCallIds: new Set(),
    begin(callState) {
      if (callState.status === "outgoing" || callState.status === "connected") tellTalkBegins();
      current = aNewCall(ownId());
      const { dialog } = store.getState();
      const isSameDialog = callState.dialogId === null || callState.dialogId === dialog?.id;
      store.setState({ callState, dialog: isSameDialog ? dialog : null });
    },
    holdCall() {
      const held = current;
      return () => held === current;
    },
    change: (changes) =>
      store.setState(({ callState }) => ({ callState: normalizeDmCallState(callState, changes) })),
    follow(read, react) {
      const { voice, callUi, rooms, session: account } = dependencies;
      ends.push(whenChanged([store, media, session, voice, callUi, rooms, account], read, react));
    },
    onClose: (end) => void ends.push(end),
    close() {
      for (const end of ends.splice(0).toReversed()) end();
    },
    note: (event) => listeners.forEach((listener) => listener(event)),
    onSessionEvent(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  return call;
}

function aNewCall(ownerId: Id | null): CurrentCall {
  return {
    ownerId,
    connectedAt: null,
    invitation: null,
    isAnswerDue: false,
    talkEndedAt: null,
    isCutOff: false,
    hasRun: false,
    hasJoined: false,
    hasStood: false,
  };
}
