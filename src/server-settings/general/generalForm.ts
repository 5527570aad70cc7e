import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getGuildById, updateGuild, uploadGuildBackground } from "../../core/api/guilds";
import { dropIfRefused } from "../../core/api/dropIfRefused";
import { createEndableUploads } from "../../core/api/endableUploads";
import { refusalStatus, SERVICE_SILENT } from "../../core/api/refusal";
import { readDataUrl } from "../../core/readDataUrl";
import type { Guild } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { editsWithoutSent, isTaken } from "../../core/withoutSent";
import { isGifFile } from "../../ui/isGifFile";
import type { GuildCapabilities } from "../guildCapabilities";
import { isOvertaken, keptTexts } from "../keptTexts";
import type { KeptTexts } from "../keptTexts";
import type { SettingsDependencies } from "../settingsDependencies";
import {
  findGeneralFault,
  generalChangesOf,
  partsOf,
  shownFields,
  TEXT_FIELDS,
} from "./generalFields";
import type { GeneralFields, TextField } from "./generalFields";

export interface GeneralForm {
  /** Only what was typed or picked: the other fields follow the guild's record. */
  readonly edits: Partial<GeneralFields>;
  /** What the user has typed earlier, by field. In open settings: where somebody has written something newer since. */
  readonly kept: KeptTexts;
  /** Over which texts of the record the user has typed his own. */
  readonly over: Partial<Record<TextField, string>>;
  readonly change: (changes: Partial<GeneralFields>) => void;
  /** The field follows the record again. A picture that is on its way is held back. */
  readonly takeBack: (field: keyof GeneralFields) => void;
  readonly reset: () => void;
  /** The kept words replace the newer ones. */
  readonly putBack: (field: TextField) => void;
  /** The window opens, with what was typed and not saved; the result closes it, and drops all that was chosen. */
  readonly open: () => () => void;
  readonly pickAvatar: (file: File) => Promise<void>;
  readonly pickBanner: (file: File) => Promise<void>;
  /** Sent at once, unlike all the others. */
  readonly uploadBackground: (file: File) => Promise<void>;
  readonly save: () => Promise<void>;
}

interface Dependencies extends SettingsDependencies {
  /** By the guild's newest record, or by what the page knows of it. */
  capabilities: (record?: Guild) => GuildCapabilities;
}

/** The guild's name, looks, channels and listing, as they are being changed. */
export function createGeneralForm(dependencies: Dependencies): StoreApi<GeneralForm> {
  const { guildId, guild, rights, steps, capabilities } = dependencies;
  const { run, refuse, clear } = steps.getState();
  const draft = keptTexts(dependencies, "server");

  const form = createStore<GeneralForm>((set, get) => {
    /** The file picked last for each picture: a large one may take longer to read than the next. */
    const picked: { image?: File; banner?: File } = {};
    const uploads = createEndableUploads<keyof GeneralFields>();
    /** The answer to it may get lost: then only the record tells that it was taken. */
    let lastSent: Partial<GeneralFields> = {};
    let resets = 0;
    /** Pictures that were taken back since the save began: some have to wait for their turn. */
    const takenBack = new Set<keyof GeneralFields>();

    const isSaving = (): boolean => steps.getState().running.has("general");
    const stored = (): GeneralFields => shownFields(guild.getState().guild, {});

    function letGo(sent: Partial<GeneralFields>): void {
      const { edits, ...texts } = get();
      const [kept, over] = [{ ...texts.kept }, { ...texts.over }];
      for (const field of TEXT_FIELDS) {
        if (sent[field] === undefined) continue;
        // What was typed since stands over what was sent.
        over[field] = stored()[field];
        // Whoever saves another text wants the one that waited no more.
        if (edits[field] !== undefined || kept[field]?.text === sent[field]) delete kept[field];
      }
      set({ edits: editsWithoutSent(edits, sent), kept, over });
    }

    /** What the record says by now is no edit any more. */
    function settle(): void {
      const hadEdits = Object.keys(get().edits).length > 0;
      if (!guild.getState().guild || !hadEdits || isSaving()) return;
      if (isTaken(stored(), lastSent)) letGo(lastSent);
      set({ edits: editsWithoutSent(get().edits, stored()) });
      // Nobody can try again what is done.
      if (Object.keys(get().edits).length === 0) steps.getState().tell("general", null);
    }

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

    /** Resolves to whether it was stored: all may be reset, and a picture taken back, before it has gone out. */
    async function sendPart(part: Partial<GeneralFields>, turn: number): Promise<boolean> {
      const picture = (part.image && "image") || (part.banner && "banner") || null;
      const isWanted = (): boolean => turn === resets && !(picture && takenBack.has(picture));
      async function send(signal?: AbortSignal): Promise<Guild | null> {
        if (!isWanted()) return null;
        // All fields go out together, and must not take back what another manager has just changed.
        const newest = await getGuildById(guildId);
        if (!isWanted()) return null;
        lastSent = part;
        return updateGuild(guildId, generalChangesOf(newest, part, capabilities(newest)), signal);
      }
      const saved = picture
        ? await uploads.send(picture, (signal) => dropIfRefused(send(signal), () => letGo(part)))
        : await send();
      // Nothing has gone out: what stands in the fields by now was typed or picked anew.
      if (!saved) return false;
      lastSent = {};
      dependencies.updateGuild(saved);
      letGo(part);
      return true;
    }

    return {
      edits: {},
      kept: draft.read(),
      over: {},

      change(changes) {
        const before = get();
        const over = { ...before.over };
        for (const field of TEXT_FIELDS) {
          if (changes[field] === undefined) continue;
          if (before.edits[field] === undefined) over[field] = stored()[field];
        }
        const edits = { ...before.edits, ...changes };
        // A field that shows what the guild has goes on following it. With a save on its way, the old value is
        // a change too.
        set({ edits: isSaving() ? edits : editsWithoutSent(edits, stored()), over });
      },
      takeBack(field) {
        takenBack.add(field);
        uploads.takeBack(field);
        const { [field]: _, ...edits } = get().edits;
        set({ edits });
      },
      reset() {
        resets += 1;
        set({ edits: {} });
        steps.getState().tell("general", null);
      },
      putBack(field) {
        const { [field]: waiting, ...kept } = get().kept;
        if (!waiting) return;
        get().change({ [field]: waiting.text });
        set({ kept });
      },
      open() {
        const edits: Partial<GeneralFields> = {};
        const [kept, over] = [{ ...get().kept }, { ...get().over }];
        for (const field of TEXT_FIELDS) {
          const waiting = kept[field];
          if (!waiting || isOvertaken(waiting, stored()[field])) continue;
          delete kept[field];
          edits[field] = waiting.text;
          over[field] = waiting.over;
        }
        set({ edits: editsWithoutSent(edits, stored()), kept, over });
        const end = whenChanged([guild], () => [guild.getState().guild], settle);
        return () => {
          end();
          set({ edits: {}, kept: keptOf(get()) });
        };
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
        const turn = resets;
        async function send(): Promise<boolean> {
          let isSaved = false;
          takenBack.clear();
          for (const part of partsOf(edits)) isSaved = (await sendPart(part, turn)) || isSaved;
          return isSaved;
        }
        await run("general", send, {
          failure: "Не удалось обновить сервер.",
          silence: SERVICE_SILENT,
          done: (isSaved) => (isSaved ? "Настройки сохранены." : ""),
        });
        settle();
      },
    };
  });
  form.subscribe((state) => draft.write(keptOf(state)));
  return form;
}

/** All that was typed and not saved. */
function keptOf({ kept, edits, over }: Pick<GeneralForm, "kept" | "edits" | "over">): KeptTexts {
  const typed = TEXT_FIELDS.flatMap((field) => {
    const text = edits[field];
    return text === undefined ? [] : [[field, { text, over: over[field] ?? "" }] as const];
  });
  return { ...kept, ...Object.fromEntries(typed) };
}
