import type { types } from "mediasoup-client";
import type { Id } from "../../core/records";
import type { CallOwner } from "../callHud";
import type { Loudness } from "./people/loudness";
import type { RoomStore } from "./roomState";
import type { VoiceScopeKey } from "./line/serviceOrders";

export type TransportDirection = "recv" | "send";

/** What happens to a session, for whoever shows its stages or keeps a record of them. */
export type SessionEvent =
  | { readonly type: "joined" | "reconnecting" | "ready" }
  | {
      readonly type: "transport";
      readonly direction: TransportDirection;
      readonly state: types.ConnectionState;
    }
  | { readonly type: "failed"; readonly error: unknown }
  /** The service wants the room on another voice server. */
  | { readonly type: "migrating"; readonly nodeId: string; readonly region: string };

/**
 * What a guild's voice room and a call do differently. The session knows both by their id alone: a
 * channel's or a dialog's.
 */
export interface RoomKind {
  readonly owner: CallOwner;
  /** Of every request and event: "voice.join", "dm.voice.join". */
  readonly prefix: "voice" | "dm.voice";
  /** The field that names the room in each of them. */
  readonly key: VoiceScopeKey;
  /** All that can be seen of the room. The owner makes it, since he may keep more in it. */
  readonly state: RoomStore;

  /** What the service says of a member whose place is still coming: he asks again. */
  readonly absent: "Not in channel" | "Not in call";
  /** How long to wait before a producer is asked for again, after so many attempts. */
  readonly retryMs: (count: number) => number;
  /** A producer can't be received, however often it was asked for. */
  readonly onGivenUp?: () => void;
  /** The order in which they are asked for. */
  readonly transports: readonly TransportDirection[];
  /** A second join over the same connection goes on with the old session, unless that was left. */
  readonly leavesToRejoin: boolean;

  /** A relay that failures have forced stays until the network changes, and not only until the next session. */
  readonly keepsRelay?: boolean;
  /** Leaving would mean the end for good: better a session that can't be heard than none. */
  readonly mustStay?: () => boolean;

  /** Before a join: the client's other conversation ends. */
  readonly makeRoom: (roomId: Id) => void;
  /** Takes in what only this kind is told on joining, such as rights. Throws to stay out. */
  readonly welcome: (reply: Readonly<Record<string, unknown>>) => void;
  /** Of the running call. What is about another one is not heard. */
  readonly callId?: () => string | null;
  /** Whether a lost session may be followed by a new one without anybody asking for it. */
  readonly mayRejoin: () => boolean;

  /** Whom the user does not want to hear. */
  readonly isUnwanted?: (userId: Id) => boolean;
  readonly createLoudness: () => Loudness;
  /** Who speaks is listened for on every frame, since a syllable is shorter than the usual pace. */
  readonly hearsEveryFrame?: () => boolean;

  /** The user is told also of a picture that runs in a simpler mode than he asked for. */
  readonly explainsPictures?: boolean;

  readonly note?: (event: SessionEvent) => void;
  /** Which place the reports about the microphone name. */
  readonly telemetry: () => Readonly<Record<string, Id | string | null>>;
  readonly texts: RoomTexts;
}

interface RoomTexts {
  readonly joinFailed: string;
  /** The service answers a join with nothing. */
  readonly noReply: string;
  readonly noMicrophone: string;
  readonly migrationFailed: string;
  readonly whyNotSpeak: (isMutedByService: boolean) => string;
  readonly noCameraRight: string;
  readonly noScreenRight: string;
}
