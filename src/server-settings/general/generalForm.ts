import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getGuildById, updateGuild, uploadGuildBackground } from "../../core/api/guilds";
import { dropIfRefused } from "../../core/api/dropIfRefused";
import { createEndableUploads } from "../../core/api/endableUploads";
import { refusalStatus, SERVICE_SILENT } from "../../core/api/refusal";
import { fieldsLike, storedDraft } from "../../core/drafts";
import { readDataUrl } from "../../core/readDataUrl";
import { toId } from "../../core/recordFields";
import type { Guild } from "../../core/records";
import { editsWithoutSent } from "../../core/withoutSent";
import { isGifFile } from "../../ui/isGifFile";
import type { GuildCapabilities } from "../guildCapabilities";
import { keepEdits } from "../keptEdits";
import type { SettingsDependencies } from "../settingsDependencies";
import {
  findGeneralFault,
  generalChangesOf,
  partsOf,
  shownFields,
  withoutPictures,
} from "./generalFields";
import type { GeneralFields } from "./generalFields";

export interface GeneralForm {
  /**
   * Only what was typed or picked: the other fields follow the guild's record. It waits until it is saved or
   * reset; the texts outlast the page too.
   */
  readonly edits: Partial<GeneralFields>;
  readonly change: (changes: Partial<GeneralFields>) => void;
  /** The field follows the record again. A picture that is on its way is held back. */
  readonly takeBack: (field: keyof GeneralFields) => void;
  readonly reset: () => void;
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
  const { guildId, guild, session, rights, steps, capabilities } = dependencies;
  const { run, refuse, clear } = steps.getState();

  const form = createStore<GeneralForm>((set, get) => {
    /** The file picked last for each picture: a large one may take longer to read than the next. */
    const picked: { image?: File; banner?: File } = {};
    const uploads = createEndableUploads<keyof GeneralFields>();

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

    /** Resolves to whether it was stored: a picture may be taken back on its way. */
    async function sendPart(part: Partial<GeneralFields>): Promise<boolean> {
      async function send(signal?: AbortSignal): Promise<Guild> {
        // All fields go out together, and must not take back what another manager has just changed.
        const newest = await getGuildById(guildId);
        return updateGuild(guildId, generalChangesOf(newest, part, capabilities()), signal);
      }
      const letGo = (): void => set({ edits: editsWithoutSent(get().edits, part) });
      const picture = (part.image && "image") || (part.banner && "banner");
      const saved = picture
        ? await uploads.send(picture, (signal) => dropIfRefused(send(signal), letGo))
        : await send();
      if (saved) dependencies.updateGuild(saved);
      letGo();
      return saved !== null;
    }

    return {
      edits: {},

      change(changes) {
        const edits = { ...get().edits, ...changes };
        const isSaving = steps.getState().running.has("general");
        const stored = shownFields(guild.getState().guild, {});
        // A field that shows what the guild has goes on following it. With a save on its way, the old value is
        // a change too.
        set({ edits: isSaving ? edits : editsWithoutSent(edits, stored) });
      },
      takeBack(field) {
        uploads.takeBack(field);
        const { [field]: _, ...edits } = get().edits;
        set({ edits });
      },
      reset: () => set({ edits: {} }),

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
            return await uploads.send("background", (signal) =>
              uploadGuildBackground(guildId, file, signal),
            );
          } catch (refusal) {
            isTooLarge = refusalStatus(refusal) === 413;
            throw refusal;
          }
        }
        await run("background", upload, {
          failure: "Не удалось загрузить фон.",
          silence: SERVICE_SILENT,
          take(saved) {
            if (!saved) return;
            // Of the rest the page may know something newer than the reply.
            dependencies.updateGuild({ background: saved.background ?? null });
            get().takeBack("background");
          },
          done: (saved) => (saved ? "Фон обновлен." : ""),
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
        async function send(): Promise<boolean> {
          let isSaved = false;
          for (const part of partsOf(edits)) isSaved = (await sendPart(part)) || isSaved;
          return isSaved;
        }
        await run("general", send, {
          failure: "Не удалось обновить сервер.",
          silence: SERVICE_SILENT,
          done: (isSaved) => (isSaved ? "Настройки сохранены." : ""),
        });
      },
    };
  });

  const userId = toId(session.getState().user?.id);
  const draft = storedDraft({ userId, name: `server:${guildId}` }, (stored) =>
    fieldsLike(shownFields(null, {}), stored),
  );
  // Pictures are too large for the storage.
  keepEdits(form, { ...draft, write: (edits) => draft.write(withoutPictures(edits)) });
  return form;
}
