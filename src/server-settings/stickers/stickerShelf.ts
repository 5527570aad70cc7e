import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  createGuildStickerPack,
  deleteGuildSticker,
  getGuildStickerPacks,
  getGuildStickers,
  uploadGuildSticker,
} from "../../core/api/guildStickers";
import { createEndableUploads } from "../../core/api/endableUploads";
import { removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import { sendOnce } from "../../core/api/sendOnce";
import { listOf } from "../../core/recordFields";
import type { Id, Sticker } from "../../core/records";
import { withoutSent } from "../../core/withoutSent";
import type { PackName } from "../../core/stickerPacks";
import { createFadingSteps } from "../fadingSteps";
import { isKnown } from "../knownCount";
import type { SettingsDependencies } from "../settingsDependencies";

export interface StickerForm {
  /** Of a new pack, as typed. */
  readonly newPack: string;
  /** The pack chosen last for the next sticker; `chosenPack` tells whether there still is one. */
  readonly pack: string;
  /** The next sticker's, and its name too. */
  readonly emoji: string;
  readonly file: File | null;
  readonly createPack: () => Promise<void>;
  readonly upload: (pack: string) => Promise<void>;
  /** What is on its way goes back into the form. */
  readonly takeBack: () => void;
  readonly remove: (stickerId: Id) => Promise<void>;
}

const NO_RIGHT = "Недостаточно прав для управления стикерами.";
const UNREADABLE = "Не удалось загрузить стикеры.";

/** The guild's stickers and their packs, and the next one of each. */
export function createStickerShelf({ guildId, rights, clock }: SettingsDependencies) {
  const steps = createFadingSteps(clock);
  const { run, refuse } = steps.getState();
  const readPacks = async (): Promise<PackName[]> => listOf(await getGuildStickerPacks(guildId));
  const readStickers = async (): Promise<Sticker[]> => listOf(await getGuildStickers(guildId));
  const packs = createReading<readonly PackName[]>({
    initial: [],
    read: readPacks,
    failure: UNREADABLE,
  });
  const stickers = createReading<readonly Sticker[]>({
    initial: [],
    read: readStickers,
    failure: UNREADABLE,
  });

  const uploads = createEndableUploads<"sticker">();

  /** Says why a step can't begin. */
  function isRefused(fault: string | false): boolean {
    const reason = rights.getState().canManageStickers ? fault : NO_RIGHT;
    if (reason) refuse(reason);
    return Boolean(reason);
  }

  const form: StoreApi<StickerForm> = createStore<StickerForm>((set, get) => ({
    newPack: "",
    pack: "",
    emoji: "",
    file: null,

    async createPack() {
      const { newPack, pack: packBefore } = get();
      const name = newPack.trim();
      if (isRefused(!name && "Название стикер-пака обязательно.")) return;
      const isNamed = (pack: { name: string }): boolean => pack.name === name;
      const wasThere = packs.getState().value.some(isNamed);
      const errand = {
        send: () => createGuildStickerPack(guildId, { name }),
        // A guild has no two packs of one name.
        isDone: async () => (wasThere ? null : (await readPacks()).some(isNamed)),
      };
      await run("pack", () => sendOnce(errand, clock), {
        failure: "Не удалось создать стикер-пак.",
        take() {
          // It is there and can be used, also when the list can't be read now.
          packs.setState(({ value }) => ({ value: [...value, { name }] }));
          const { pack } = get();
          set({
            pack: pack === packBefore ? name : pack,
            newPack: withoutSent(get().newPack, newPack),
          });
          void packs.getState().load();
        },
        done: "Стикер-пак создан.",
      });
    },

    async upload(pack) {
      const { file, emoji } = get();
      const name = emoji.trim();
      if (!file || !name) return;
      if (isRefused(!pack.trim() && "Сначала создайте стикер-пак и выберите его.")) return;
      const known = new Set(stickers.getState().value.map(({ id }) => id));
      const canTell = isKnown(stickers.getState());
      const errand = {
        async send() {
          const parts = stickerParts(name, pack.trim(), file);
          const reply = await uploads.send("sticker", (signal) =>
            uploadGuildSticker(guildId, parts, signal),
          );
          return { isTakenBack: reply === null };
        },
        // A list that was never read can't tell the new one from an older one of the same emoji.
        isDone: async () =>
          canTell
            ? (await readStickers()).some((one) => !known.has(one.id) && one.emoji === name)
            : null,
      };
      await run("upload", () => sendOnce(errand, clock), {
        failure: "Не удалось загрузить стикер.",
        take(reply) {
          if (reply?.isTakenBack) return;
          // What was chosen meanwhile is for the next one.
          if (get().file === file) set({ file: null });
          if (get().emoji === emoji) set({ emoji: "" });
          void stickers.getState().load();
        },
        done: (reply) => (reply?.isTakenBack ? "" : "Стикер загружен."),
      });
    },
    takeBack: () => uploads.takeBack("sticker"),

    async remove(stickerId) {
      if (isRefused(false)) return;
      const remove = () => deleteGuildSticker(guildId, stickerId);
      await run(`sticker ${stickerId}`, () => removeOnce(remove, clock), {
        failure: "Не удалось удалить стикер.",
        take: () =>
          stickers.getState().change((known) => known.filter(({ id }) => id !== stickerId)),
      });
    },
  }));

  return { form, packs, stickers, steps };
}

/** The service reads the parts in this order. */
function stickerParts(emoji: string, packName: string, file: File): FormData {
  const parts = new FormData();
  parts.append("name", emoji);
  parts.append("emoji", emoji);
  parts.append("packName", packName);
  parts.append("file", file);
  return parts;
}
