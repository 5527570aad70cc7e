import type { Id } from "../core/records";
import { windowEvent } from "../core/windowEvent";

interface ForcedDmCallClose {
  source: "guild";
  channelId: Id;
}

const [tell, on] = windowEvent<ForcedDmCallClose>("voice:force-dm-call-close");

/** Tells the call that the user goes into a guild's voice room: of the two only one can run. */
export const forceDmCallClose = (channelId: Id): void => tell({ source: "guild", channelId });
export const onForceDmCallClose = on;
