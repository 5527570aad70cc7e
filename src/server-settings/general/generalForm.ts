import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getGuildById, updateGuild, uploadGuildBackground } from "../../core/api/guilds";
import { refusalStatus } from "../../core/api/refusal";
import { isGifFile } from "../../ui/isGifFile";
import { readDataUrl } from "../../core/readDataUrl";
import { withoutSent } from "../edits";
import type { GuildCapabilities } from "../guildCapabilities";
import type { SettingsDependencies } from "../settingsDependencies";
import { findGeneralFault, generalChangesOf, shownFields } from "./generalFields";
import type { GeneralFields } from "./generalFields";

export interface GeneralForm {
  /** Only what was typed or picked: the other fields follow the guild's record. */
  readonly edits: Partial<GeneralFields>;
  readonly change: (changes: Partial<GeneralFields>) => void;
  readonly pickAvatar: (file: File) => Promise<void>;
  readonly pickBanner: (file: File) => Promise<void>;
  /** Sent at once, unlike all the others. */
  readonly uploadBackground: (file: File) => Promise<void>;
  readonly save: () => Promise<void>;
}

interface Dependencies extends SettingsDependencies {
  capabilities: () => GuildCapabilities;
}

/** The guild's name, looks, channels and listing, as they are being changed. */
export function createGeneralForm(dependencies: Dependencies): StoreApi<GeneralForm> {
  const { guildId, guild, rights, steps, capabilities } = dependencies;
  const { run, refuse, clear } = steps.getState();

  return createStore<GeneralForm>((set, get) => {
    /** The file picked last for each picture: a large one may take longer to read than the next. */
    const picked: { image?: File; banner?: File } = {};

    async function readPicture(field: "image" | "banner", file: File): Promise<void> {
      clear();
      picked[field] = file;
      try {
        const address = await readDataUrl(file);
        if (picked[field] === file) get().change({ [field]: address });
      } catch {
        refuse("Не удалось прочитать файл.");
      }
    }

    return {
      edits: {},

      change(changes) {
        const stored = shownFields(guild.getState().guild, {});
        const edits = { ...get().edits, ...changes };
        // A field that shows what the guild has goes on following it.
        set({ edits: withoutSent(edits, stored) });
      },

      async pickAvatar(file) {
        if (isGifFile(file) && !capabilities().hasGifAvatar) {
          refuse("GIF-аватар сервера доступен после покупки улучшения в магазине сервера.");
          return;
        }
        await readPicture("image", file);
      },
      async pickBanner(file) {
        if (isGifFile(file)) {
          refuse("GIF-шапка сервера не поддерживается. Используйте PNG или JPG.");
          return;
        }
        await readPicture("banner", file);
      },

      async uploadBackground(file) {
        if (!rights.getState().canManageGuild) return;
        let isTooLarge = false;
        async function upload() {
          try {
            return await uploadGuildBackground(guildId, file);
          } catch (refusal) {
            isTooLarge = refusalStatus(refusal) === 413;
            throw refusal;
          }
        }
        await run("background", upload, {
          failure: "Не удалось загрузить фон.",
          take({ background = null }) {
            // Of the rest the page may know something newer than the reply.
            dependencies.updateGuild({ background });
            const { background: _, ...edits } = get().edits;
            set({ edits });
          },
          done: "Фон обновлен.",
        });
        if (isTooLarge) refuse("Файл слишком большой. Уменьшите размер и попробуйте снова.");
      },

      async save() {
        const { edits } = get();
        const fault = rights.getState().canManageGuild
          ? findGeneralFault(shownFields(guild.getState().guild, edits))
          : "Недостаточно прав для изменения настроек сервера.";
        if (fault) {
          refuse(fault);
          return;
        }
        async function send() {
          // All fields go out together, and must not take back what another manager has just changed.
          const newest = await getGuildById(guildId);
          return updateGuild(guildId, generalChangesOf(newest, edits, capabilities()));
        }
        await run("general", send, {
          failure: "Не удалось обновить сервер.",
          take(saved) {
            dependencies.updateGuild(saved);
            set({ edits: withoutSent(get().edits, edits) });
          },
          done: "Настройки сохранены.",
        });
      },
    };
  });
}
