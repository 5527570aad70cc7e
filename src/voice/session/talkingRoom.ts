import type { RoomBase } from "./roomBase";
import type { Signalling } from "./line/signalling";

/** The room with the service on the line. */
export interface TalkingRoom extends RoomBase {
  readonly signalling: Signalling;
}
