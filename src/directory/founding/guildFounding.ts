import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getAdminStatus } from "../../core/api/administration";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import type { NewGuild } from "../../core/api/guilds";
import { clampTextLength, GUILD_NAME_MAX_LENGTH } from "../../core/api/textLimits";
import { keepDraft } from "../../core/drafts";
import { foundGuild } from "../../core/guilds/foundGuild";
import { readDataUrl } from "../../core/readDataUrl";
import type { Guild, Id } from "../../core/records";
import { keptForUser } from "../../core/session/keptForUser";
import { withoutSent } from "../../core/withoutSent";

/** A community server may have pictures from its first day; it takes a PRO account, or the service's staff. */
export type GuildKind = "standard" | "pro";
export type FoundingPicture = "background" | "banner" | "avatar";

export interface Founding extends AttemptState {
  step: "choose" | GuildKind | "pro-success";
  name: string;
  description: string;
  /** Data URLs, "" for none. What was chosen for a community server is kept on the way back to it. */
  background: string;
  banner: string;
  avatar: string;
  /** Null until the service has answered. */
  isAdmin: boolean | null;
  /** The last one that was founded. */
  founded: Guild | null;

  /** Begins with the choice, unless a server is being founded; what was typed is still there. */
  open: () => void;
  goTo: (step: "choose" | GuildKind) => void;
  setName: (name: string) => void;
  setDescription: (description: string) => void;
  setPicture: (picture: FoundingPicture, file: File) => Promise<void>;
  /** A refusal leaves everything as it was typed. */
  found: () => Promise<void>;
  checkAccess: () => Promise<void>;
}

/** It outlives its window: whoever opens it again finds the server still being founded, and founds no second one. */
export const foundingOf = keptForUser((session) =>
  createFounding(session.getState().user?.id ?? null),
);

export function createFounding(userId: Id | null): StoreApi<Founding> {
  const store = createStore<Founding>((set, get) => ({
    step: "choose",
    name: "",
    description: "",
    background: "",
    banner: "",
    avatar: "",
    isAdmin: null,
    founded: null,
    busy: false,
    error: null,

    open: () => set({ error: null, ...(!get().busy && { step: "choose" }) }),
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
      const sent = get();
      const guild = newGuildOf(sent);
      if (!guild.name || sent.busy) return;
      await attempt(() => foundGuild(guild), {
        show: set,
        failure: "Не удалось создать сервер.",
        take: (founded) =>
          set({
            founded,
            step: guild.isPro ? "pro-success" : "choose",
            name: withoutSent(get().name, sent.name),
            description: withoutSent(get().description, sent.description),
            ...(guild.isPro && { avatar: "", banner: "", background: "" }),
          }),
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
  keepDraft(store, { userId, name: "newGuild", fields: ["name", "description"] });
  return store;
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
