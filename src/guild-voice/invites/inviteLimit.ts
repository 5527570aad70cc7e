/**
 * The service ends an invitation after 45 seconds. Whoever's line is away at that moment doesn't hear of it,
 * and must neither ring nor wait for ever.
 */
export const INVITE_LIMIT_MS = 50_000;
