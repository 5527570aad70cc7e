import type { StoreApi } from "zustand";
import { getMyGuilds, lastMyGuilds } from "../api/guilds";
import { createReading } from "../api/reading";
import type { Reading } from "../api/reading";
import { listOf, reasonsOf } from "../recordFields";
import type { Sync } from "../recordFields";
import type { Guild } from "../records";

/** While events of voice and presence follow each other, guilds are read once in this time. */
export const GUILDS_PERIOD_MS = 2000;

/**
 * The user's guilds, as one page shows them: at once as they were last read, so that who comes back finds his place, and
 * then anew. What was read before it listened may be outdated.
 */
export function createMyGuilds(): StoreApi<Reading<readonly Guild[]>> {
  return createReading<readonly Guild[]>({
    initial: listOf(lastMyGuilds()),
    read: async () => listOf(await getMyGuilds({ force: true })),
    failure: "Не удалось загрузить сервера.",
  });
}

const MEMBER_REASONS = ["member-added", "member-removed"];

/** Whether by a "guild.sync" somebody may have come or gone: its members' lists count them. */
export function changesMembers(event: Sync | undefined): boolean {
  const reasons = reasonsOf(event);
  return reasons.length === 0 || reasons.some((reason) => MEMBER_REASONS.includes(reason));
}
