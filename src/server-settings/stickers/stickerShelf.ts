import { getGuildStickers } from "../../core/api/guildStickers";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { Sticker } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";

export function createStickerShelf({ guildId }: SettingsDependencies) {
  return createReading<readonly Sticker[]>({
    initial: [],
    read: async () => listOf(await getGuildStickers(guildId)),
    failure: "Не удалось загрузить стикеры.",
  });
}
