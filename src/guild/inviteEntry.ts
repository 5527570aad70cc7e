import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import { getInviteInfo, joinByInvite } from "../core/api/invites";
import { SERVICE_SILENT } from "../core/api/refusal";
import type { Id } from "../core/records";

/** An invitation by link, and the way in. */
interface InviteEntry {
  /** Null until the service has told where the link leads. */
  guildName: string | null;
  loading: boolean;
  joining: boolean;
  /** Stands in place of the invitation until it is read again. */
  error: string | null;
  load: () => Promise<unknown>;
  /** The guild to open; null when the user did not get in, or has left the page meanwhile. */
  join: () => Promise<Id | null>;
  /** Reads the invitation; the page has gone when the result is called. */
  start: () => () => void;
}

export function createInviteEntry(code: string): StoreApi<InviteEntry> {
  let isOpen = false;
  return createStore<InviteEntry>((set, get) => ({
    guildName: null,
    loading: true,
    joining: false,
    error: null,
    load: () =>
      attempt(() => getInviteInfo(code), {
        show: ({ busy, error }) => set({ loading: busy, error }),
        failure: "Не удалось получить приглашение.",
        take: ({ guild }) => set({ guildName: guild?.name || "Без названия" }),
      }),
    async join() {
      if (get().joining) return null;
      let guildId: Id | null = null;
      await attempt(() => joinByInvite(code), {
        show: ({ busy, error }) => set({ joining: busy, error }),
        failure: "Не удалось присоединиться к серверу.",
        silence: SERVICE_SILENT,
        take: (reply) => (guildId = reply.guildId),
      });
      return isOpen ? guildId : null;
    },
    start() {
      isOpen = true;
      void get().load();
      return () => {
        isOpen = false;
      };
    },
  }));
}
