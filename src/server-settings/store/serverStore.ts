/*
 * Makes the reading of one guild's store, which holds null at first.
 */
import { getGuildStore } from "../../core/api/guildPurchases";
import { createReading } from "../../core/api/reading";
import type { GuildStoreState } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";

export function createServerStore({ guildId }: SettingsDependencies) {
  return createReading<GuildStoreState | null>({
    initial: null,
    // The guild is fixed here; another one needs its own reading.
    read: () => getGuildStore(guildId),
    failure: "Не удалось загрузить магазин сервера.",
  });
}
