import type { RoomBase } from "./roomBase";
import type { Signalling } from "./signalling";

/** The room with the service on the line. */
export interface TalkingRoom extends RoomBase {
  readonly signalling: Signalling;
}
