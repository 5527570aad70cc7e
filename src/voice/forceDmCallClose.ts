import type { Id } from "../core/records";

/** Tells the call that the user goes into a guild's voice room: of the two only one can run. */
export const FORCE_DM_CALL_CLOSE_EVENT = "voice:force-dm-call-close";

export interface ForcedDmCallClose {
  source: "guild";
  channelId: Id;
}

export function forceDmCallClose(channelId: Id): void {
  const detail: ForcedDmCallClose = { source: "guild", channelId };
  window.dispatchEvent(new CustomEvent(FORCE_DM_CALL_CLOSE_EVENT, { detail }));
}
