import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getAdminStatus } from "../../core/api/administration";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import type { NewGuild } from "../../core/api/guilds";
import { clampTextLength, GUILD_NAME_MAX_LENGTH } from "../../core/api/textLimits";
import { readDataUrl } from "../../core/readDataUrl";

/** A community server may have pictures from its first day; it takes a PRO account, or the service's staff. */
export type GuildKind = "standard" | "pro";
export type FoundingPicture = "background" | "banner" | "avatar";

export interface Founding extends AttemptState {
  /** "done" for a standard server, of which nothing more is said. */
  step: "choose" | GuildKind | "done" | "pro-success";
  name: string;
  description: string;
  /** Data URLs, "" for none. What was chosen for a community server is kept on the way back to it. */
  background: string;
  banner: string;
  avatar: string;
  /** Null until the service has answered. */
  isAdmin: boolean | null;

  goTo: (step: "choose" | GuildKind) => void;
  setName: (name: string) => void;
  setDescription: (description: string) => void;
  setPicture: (picture: FoundingPicture, file: File) => Promise<void>;
  /** A refusal leaves everything as it was typed. */
  found: () => Promise<void>;
  checkAccess: () => Promise<void>;
}

export function createFounding(create: (guild: NewGuild) => Promise<unknown>): StoreApi<Founding> {
  return createStore<Founding>((set, get) => ({
    step: "choose",
    name: "",
    description: "",
    background: "",
    banner: "",
    avatar: "",
    isAdmin: null,
    busy: false,
    error: null,

    goTo: (step) => set({ step, error: null }),
    setName: (name) => set({ name: clampTextLength(name, GUILD_NAME_MAX_LENGTH) }),
    setDescription: (description) => set({ description }),
    async setPicture(picture, file) {
      try {
        set({ [picture]: await readDataUrl(file), error: null });
      } catch {
        set({ error: "Не удалось прочитать файл." });
      }
    },

    async found() {
      const guild = newGuildOf(get());
      if (!guild.name || get().busy) return;
      await attempt(() => create(guild), {
        show: set,
        failure: "Не удалось создать сервер.",
        take: () => set({ step: guild.isPro ? "pro-success" : "done" }),
      });
    },

    async checkAccess() {
      try {
        set({ isAdmin: await getAdminStatus() });
      } catch {
        set({ isAdmin: false });
      }
    },
  }));
}

/** Pictures belong to community servers only, also when some were chosen before the way back. */
function newGuildOf(founding: Founding): NewGuild {
  const { name, description, avatar, banner, background } = founding;
  const guild: NewGuild = {
    name: clampTextLength(name, GUILD_NAME_MAX_LENGTH).trim(),
    ...(description.trim() && { description: description.trim() }),
  };
  if (founding.step !== "pro") return guild;
  return {
    ...guild,
    isPro: true,
    ...(avatar && { image: avatar }),
    ...(banner && { banner }),
    ...(background && { background }),
  };
}
