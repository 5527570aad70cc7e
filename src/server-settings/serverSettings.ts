import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import { createStore, useStore } from "zustand";
import { pageClock } from "../core/clock";
import type { Clock } from "../core/clock";
import { toId } from "../core/recordFields";
import type { AuthContextValue } from "../core/session/AuthProvider";
import { whenChanged } from "../core/whenChanged";
import { createAchievementList } from "./achievements/achievementList";
import { createLeaveQuestion } from "./leaving/leaveQuestion";
import { createBanList } from "./moderation/banList";
import type { GuildSource, OpenGuild } from "./openGuild";
import { rightsIn } from "./rights";
import type { SettingsRights } from "./rights";
import type { SettingsDependencies } from "./settingsDependencies";
import { createSteps } from "./steps";
import { createStickerShelf } from "./stickers/stickerShelf";
import { createServerStore } from "./store/serverStore";

interface Page {
  guild: GuildSource;
  session: StoreApi<AuthContextValue>;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

/**
 * All that the settings of one guild hold, by tab. It lives through every closing and opening of them, so
 * that a search or a half-made change is still there; another guild begins anew.
 */
export function createServerSettings({ guild, session, clock = pageClock }: Page) {
  const guildId = guild.getState().guildId!;
  const readRights = (): SettingsRights =>
    rightsIn(guild.getState(), toId(session.getState().user?.id));
  const rights = createStore(readRights);
  const steps = createSteps();
  const dependencies: SettingsDependencies = {
    guildId,
    guild,
    session,
    rights,
    steps,
    clock,
    updateGuild(changes) {
      if (guild.getState().guildId === guildId) guild.getState().updateGuild(changes);
    },
  };

  const tabs = {
    stickers: createStickerShelf(dependencies),
    store: createServerStore(dependencies),
    achievements: createAchievementList(dependencies),
    bans: createBanList(dependencies),
    leaving: createLeaveQuestion(),
  };

  /** Follows the guild's page until the result is called. */
  function start(): () => void {
    return whenChanged(
      [guild, session],
      () => Object.values(readRights()),
      () => rights.setState(readRights()),
    );
  }

  /** The settings come into view; the result is called when they are closed. */
  function open(): () => void {
    steps.getState().clear();
    return () => {
      tabs.leaving.getState().close();
    };
  }

  return { ...dependencies, rights, ...tabs, start, open };
}

export type ServerSettings = ReturnType<typeof createServerSettings>;

export const ServerSettingsContext = createContext<ServerSettings | null>(null);

/** For the tabs. */
export function useServerSettings(): ServerSettings {
  const settings = useContext(ServerSettingsContext);
  if (!settings) throw new Error("A tab stands outside the settings of a server.");
  return settings;
}

export function useOpenGuild<T>(selector: (guild: OpenGuild) => T): T {
  return useStore(useServerSettings().guild, selector);
}

export function useRights<T>(selector: (rights: SettingsRights) => T): T {
  return useStore(useServerSettings().rights, selector);
}
