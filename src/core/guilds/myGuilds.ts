import type { StoreApi } from "zustand";
import { getMyGuilds } from "../api/guilds";
import { createServiceList } from "../api/serviceList";
import type { ServiceList } from "../api/serviceList";
import { listOf, reasonsOf } from "../recordFields";
import type { Sync } from "../recordFields";
import type { Guild } from "../records";

/** While events of voice and presence follow each other, guilds are read once in this time. */
export const GUILDS_PERIOD_MS = 2000;

/** The user's guilds, as one page shows them. What was read before it listened may be outdated. */
export function createMyGuilds(): StoreApi<ServiceList<Guild>> {
  return createServiceList(
    async () => listOf(await getMyGuilds({ force: true })),
    "Не удалось загрузить сервера.",
  );
}

const MEMBER_REASONS = ["member-added", "member-removed"];

/** Whether by a "guild.sync" somebody may have come or gone: its members' lists count them. */
export function changesMembers(event: Sync | undefined): boolean {
  const reasons = reasonsOf(event);
  return reasons.length === 0 || reasons.some((reason) => MEMBER_REASONS.includes(reason));
}
