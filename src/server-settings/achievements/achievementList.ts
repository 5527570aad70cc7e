import { getGuildAchievements } from "../../core/api/guildAchievements";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { GuildAchievement } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";

export function createAchievementList({ guildId }: SettingsDependencies) {
  return createReading<readonly GuildAchievement[]>({
    initial: [],
    read: async () => listOf(await getGuildAchievements(guildId)),
    failure: "Не удалось загрузить достижения.",
  });
}
