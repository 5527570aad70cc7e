import type { types } from "mediasoup-client";
import type { Id } from "../../core/records";
import type { Device } from "./roomDependencies";

export type RoomTransport = Pick<
  types.Transport,
  | "id"
  | "closed"
  | "connectionState"
  | "close"
  | "on"
  | "produce"
  | "consume"
  | "restartIce"
  | "getStats"
>;

/** What the room knows of its session and nobody sees. */
export interface RoomSession {
  /** Raised by every join and every teardown. */
  number: number;
  /** The join that runs now. */
  joining: Promise<void> | null;
  /** The room that the session was joined in. */
  connectedRoomId: Id | null;
  voiceSessionId: string | null;
  /** The highest number of a migration that was carried out. */
  lastMigrationSeq: number;
  /** The user left, or was made to: the room starts nothing by itself. */
  manualLeave: boolean;
  /** When the member was last in the room, or asked for it. Timers would not tell: they sleep with the machine. */
  presentAt: number | null;
  /** A lost session waits for its join. */
  reconnectPending: boolean;
  /** The one that was lost: the service knows by it whether the user has gone on elsewhere. */
  lostSessionId: string | null;
  /** In a row, since the session was lost or the user asked for one. */
  failedJoins: number;
  /** The service's reason against the last join that failed. */
  refusal: string | null;
  /** The next transports go through a relay, where the service offers one. */
  forceRelay: boolean;
  device: Device | null;
  sendTransport: RoomTransport | null;
  recvTransport: RoomTransport | null;
}

export function newSession(): RoomSession {
  return {
    number: 0,
    joining: null,
    connectedRoomId: null,
    voiceSessionId: null,
    lastMigrationSeq: 0,
    manualLeave: false,
    presentAt: null,
    reconnectPending: false,
    lostSessionId: null,
    failedJoins: 0,
    refusal: null,
    forceRelay: false,
    device: null,
    sendTransport: null,
    recvTransport: null,
  };
}
