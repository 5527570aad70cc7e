/**
 * How long the two sides of a call and the service wait for each other. Each of them gives up a little after the
 * one before it, and only where that one could not be heard.
 */
const MARGIN_MS = 5000;

/** The caller gives up ringing. From when he himself can be heard; others may still join him later. */
export const OUTGOING_RING_TIMEOUT_MS = 60_000;
/** The caller need not hear it all the time. */
export const OUTGOING_RING_SOUND_TIMEOUT_MS = OUTGOING_RING_TIMEOUT_MS / 2;
/** The service ends the ringing of a caller whose client is gone. */
export const SERVICE_RING_TIMEOUT_MS = OUTGOING_RING_TIMEOUT_MS + MARGIN_MS;
/** Whoever is called hears nothing from the service either. */
export const INCOMING_RING_TIMEOUT_MS = SERVICE_RING_TIMEOUT_MS + MARGIN_MS;

/** A caller who doesn't come into his own call lets nobody ring for longer: the service ends it. */
export const CALLER_EXPECTED_MS = 15_000;
/** The same where the service is not heard. */
export const CALLER_MISSED_MS = CALLER_EXPECTED_MS + MARGIN_MS;

/** The service keeps the place of somebody whose line is away. */
export const PLACE_KEPT_MS = 15_000;
/**
 * When one of two leaves the call, the service ends it only after this: whoever changes his connection also leaves,
 * and comes back within it.
 */
export const HANGING_UP_MS = 5000;
/** Whoever comes back and finds nobody waits for the others, who may have lost their lines as well. */
export const RETURN_ALONE_MS = PLACE_KEPT_MS + HANGING_UP_MS;
/** Somebody alone in a call is told that it will end, unless the service ends it at once. */
export const ALONE_TOLD_MS = HANGING_UP_MS + MARGIN_MS;
/** Nobody has come into the call, or all have left it. `SOLO_ROOM_WARNING` names this time to the user. */
export const SOLO_DM_CALL_TIMEOUT_MS = 180_000;
