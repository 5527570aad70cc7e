import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import { getMyGuilds, joinPublicGuild } from "../core/api/guilds";
import type { Reading } from "../core/api/reading";
import { sendOnce } from "../core/api/sendOnce";
import type { Clock } from "../core/clock";
import type { EventSource } from "../core/gateway/listenTo";
import { listenTo } from "../core/gateway/listenTo";
import { changesMembers, createMyGuilds, GUILDS_PERIOD_MS } from "../core/guilds/myGuilds";
import { createPacer } from "../core/pacer";
import type { Sync } from "../core/recordFields";
import type { Guild, Id } from "../core/records";
import { createGuildBanners } from "./guildBanners";
import type { GuildBanners } from "./guildBanners";
import { createInvitations } from "./guildInvitations";
import type { Invitations } from "./guildInvitations";
import { createTopGuilds } from "./topGuilds";
import type { TopGuilds } from "./topGuilds";

type DirectoryTab = "my" | "top" | "invites";

/** The lists behind the three tabs, each with its own loading and its own failure. */
interface DirectoryLists {
  guilds: StoreApi<Reading<readonly Guild[]>>;
  top: TopGuilds;
  invitations: Invitations;
}

export interface DirectoryState {
  lists: DirectoryLists;
  banners: StoreApi<GuildBanners>;
  /** The public guild that the user is entering. */
  joiningId: Id | null;
  /** Why he could not. */
  joinError: string | null;
  /** The window in which a guild is founded is open. */
  isFounding: boolean;
  /** Resolves to whether the guild may be opened now: not when the page has gone, or a new guild is being founded. */
  join: (guildId: Id) => Promise<boolean>;
  openTab: (tab: DirectoryTab) => void;
  /** Reads the lists and follows their events until the result is called. */
  start: () => () => void;
}

interface Dependencies {
  gateway: EventSource;
  clock: Clock;
}

export function createDirectory({ gateway, clock }: Dependencies): StoreApi<DirectoryState> {
  const lists: DirectoryLists = {
    guilds: createMyGuilds(),
    top: createTopGuilds(),
    invitations: createInvitations(),
  };
  const listOfTab = { my: lists.guilds, top: lists.top.list, invites: lists.invitations.list };
  let openedTab: DirectoryTab | null = null;
  let isOpen = false;

  const read = (tab: DirectoryTab): void => listOfTab[tab].getState().reload();

  function readChanged(): void {
    read("my");
    read("invites");
    if (openedTab === "top") read("top");
  }

  return createStore<DirectoryState>((set, get) => ({
    lists,
    banners: createGuildBanners(),
    joiningId: null,
    joinError: null,
    isFounding: false,

    async join(guildId) {
      if (get().joiningId !== null) return false;
      const request = {
        send: () => joinPublicGuild(guildId),
        isDone: async () => (await getMyGuilds({ force: true })).some(({ id }) => id === guildId),
      };
      const isIn = await attempt(() => sendOnce(request), {
        show: ({ busy, error }) => set({ joiningId: busy ? guildId : null, joinError: error }),
        failure: "Не удалось вступить в сервер.",
      });
      return isIn && isOpen && !get().isFounding;
    },

    openTab(tab) {
      const isFirst = openedTab === null;
      openedTab = tab;
      if (!isFirst) read(tab);
    },

    start() {
      isOpen = true;
      for (const list of Object.values(listOfTab)) void list.getState().load();
      const pacer = createPacer(clock, GUILDS_PERIOD_MS, readChanged);
      const endListening = listenTo(gateway, {
        "guilds.sync": () => pacer.ask(),
        "guild.sync": (event?: Sync) => {
          if (changesMembers(event)) pacer.ask();
        },
        connect: () => pacer.ask(),
      });
      return () => {
        isOpen = false;
        endListening();
        pacer.end();
      };
    },
  }));
}
