import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import { createStore, useStore } from "zustand";
import { pageClock } from "../core/clock";
import type { Clock } from "../core/clock";
import { keepDraft } from "../core/drafts";
import { holdPageWhile } from "../core/holdPageWhile";
import { toId } from "../core/recordFields";
import type { AuthContextValue } from "../core/session/AuthProvider";
import { whenChanged } from "../core/whenChanged";
import { createAccessEditor } from "./access/accessEditor";
import { createAchievementList } from "./achievements/achievementList";
import { createCategoryList } from "./categories/categoryList";
import { createGeneralForm } from "./general/generalForm";
import { capabilitiesOf } from "./guildCapabilities";
import type { GuildCapabilities } from "./guildCapabilities";
import { createInviteList } from "./invites/inviteList";
import { createDeletionQuestion, createLeaveQuestion } from "./leaving/partingQuestions";
import { createMemberList } from "./members/memberList";
import { createBanList } from "./moderation/banList";
import type { GuildSource, OpenGuild } from "./openGuild";
import { createProUpgrade } from "./pro/proUpgrade";
import { rightsIn } from "./rights";
import type { SettingsRights } from "./rights";
import { createRoleEditor } from "./roles/roleEditor";
import { createRoleList } from "./roles/roleList";
import type { SettingsDependencies } from "./settingsDependencies";
import { createServerShop } from "./shop/serverShop";
import { createSteps } from "./steps";
import { createStickerShelf } from "./stickers/stickerShelf";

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

  const shop = createServerShop(dependencies);
  const capabilities = (record = guild.getState().guild): GuildCapabilities =>
    capabilitiesOf(record, shop.offers.getState().value);
  const roles = createRoleList(dependencies);
  const tabs = {
    general: createGeneralForm({ ...dependencies, capabilities }),
    roles,
    roleEditor: createRoleEditor({ ...dependencies, roles }),
    categories: createCategoryList(dependencies),
    access: createAccessEditor({ ...dependencies, roles }),
    invites: createInviteList(dependencies),
    members: createMemberList(dependencies),
    stickers: createStickerShelf(dependencies),
    shop,
    achievements: createAchievementList(dependencies),
    bans: createBanList(dependencies),
    pro: createProUpgrade(dependencies),
    leaving: createLeaveQuestion(dependencies),
    deletion: createDeletionQuestion(dependencies),
  };

  // The names of what is still to be made outlast the settings, as its other texts do.
  const userId = toId(session.getState().user?.id);
  keepDraft(roles, { userId, name: `newRole:${guildId}`, fields: ["creatingName"] });
  keepDraft(tabs.categories, { userId, name: `newCategoryName:${guildId}`, fields: ["newName"] });
  keepDraft(tabs.stickers.form, { userId, name: `newPack:${guildId}`, fields: ["newPack"] });

  /** Follows the guild's page until the result is called. */
  function start(): () => void {
    const ends = [
      shop.follow(),
      whenChanged(
        [guild, session],
        () => Object.values(readRights()),
        () => {
          // What was changed last is saved while the page turns to another guild already.
          if (guild.getState().guildId === guildId) rights.setState(readRights());
        },
      ),
    ];
    return () => {
      for (const end of ends) end();
    };
  }

  /** The settings come into view; the result is called when they are closed. */
  function open(): () => void {
    steps.setState({ notice: null });
    const ends = [
      roles.getState().open(),
      tabs.roleEditor.getState().open(),
      tabs.general.getState().open(),
      // A reload would cost the files that wait, and the word that something was bought.
      holdPageWhile(tabs.general, ({ edits }) => Boolean(edits.image || edits.banner)),
      holdPageWhile(tabs.stickers.form, ({ file }) => file !== null),
      holdPageWhile(shop.steps, ({ running }) => running.size > 0),
      holdPageWhile(tabs.pro, ({ busy }) => busy),
    ];
    return () => {
      for (const end of ends) end();
      // It has been read. What is refused from now on waits for the next opening.
      steps.getState().clear();
      tabs.invites.form.getState().reset();
      tabs.leaving.getState().close();
      tabs.deletion.getState().close();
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

export function useCapabilities(): GuildCapabilities {
  const shop = useStore(useServerSettings().shop.offers, (reading) => reading.value);
  return capabilitiesOf(
    useOpenGuild(({ guild }) => guild),
    shop,
  );
}

export function useRights<T>(selector: (rights: SettingsRights) => T): T {
  return useStore(useServerSettings().rights, selector);
}
