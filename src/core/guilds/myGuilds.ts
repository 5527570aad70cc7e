import type { StoreApi } from "zustand";
import { getMyGuilds } from "../api/guilds";
import { createServiceList } from "../api/serviceList";
import type { ServiceList } from "../api/serviceList";
import { listOf } from "../recordFields";
import type { Guild } from "../records";

/** While events of voice and presence follow each other, guilds are read once in this time. */
export const GUILDS_PERIOD_MS = 2000;

/** The user's guilds, as one page shows them. They are read past the cache: whoever asks knows of a change. */
export function createMyGuilds(): StoreApi<ServiceList<Guild>> {
  return createServiceList(
    async () => listOf(await getMyGuilds({ force: true })),
    "Не удалось загрузить сервера.",
  );
}
