import { listBans } from "../../core/api/moderation";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { GuildBan } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";

export function createBanList({ guildId }: SettingsDependencies) {
  return createReading<readonly GuildBan[]>({
    initial: [],
    read: async () => listOf(await listBans(guildId)),
    failure: "Не удалось загрузить бан-лист.",
  });
}
