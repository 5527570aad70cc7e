/*
 * Puts server settings on top of a fake service, a clock that moves by hand and a guild held in
 * memory. The settings are started, opened and left to settle before a test gets them, so the
 * first requests are over by then. A test then changes the guild, lets time go by with pass and
 * looks up with sent what went out. A late answer keeps a request waiting, so that other things
 * can happen meanwhile.
 */
import { createStore } from "zustand";
import { aClock, settled } from "../core/aClock.testing";
import { fakeService } from "../core/api/fakeService.testing";
import type { GuildMember, Id, PermissionKey, Role } from "../core/records";
import { aSignedInSession } from "../core/session/aSession.testing";
import type { OpenGuild } from "./openGuild";
import { createServerSettings } from "./serverSettings";

export const aRole = (id: Id, position: number, changes: Partial<Role> = {}): Role => ({
  id,
  name: `роль ${id}`,
  color: "#112233",
  position,
  hoist: false,
  mentionable: false,
  permissions: [],
  ...changes,
});

export const everyone = (...permissions: PermissionKey[]): Role =>
  aRole(1, 0, { name: "@everyone", permissions });

/**
 * The member's id is not the user's: aMember(7) has the id 107 and the user 7, so a mix-up of the
 * two shows.
 */
export const aMember = (id: Id, roles: Role[] = [], username = `участник ${id}`): GuildMember => ({
  id: id + 100,
  user: { id, username },
  roles,
});

interface Given extends Partial<OpenGuild> {
  /** Of the service, by request. */
  answers?: Record<string, unknown>;
  /** What was being written before is still there. */
  isReloaded?: boolean;
}

/** For tests: the settings of guild 5, which belongs to the user 7 unless the test says otherwise. */
export async function someServerSettings({
  answers = {},
  isReloaded = false,
  ...changes
}: Given = {}) {
  if (!isReloaded) window.sessionStorage.clear();
  // The test's own answers come last, so a "GET /roles/5" among them wins over the roles of the
  // guild.
  const service = fakeService({ "GET /roles/5": changes.roles ?? [], ...answers });
  const { session } = await aSignedInSession();
  const { clock, pass } = aClock();
  const guild = createStore<OpenGuild>((set) => ({
    guildId: 5,
    guild: { id: 5, name: "Полуночники", owner: { id: 7 }, mainChannelId: 11, systemChannelId: 12 },
    channels: [],
    categories: [],
    roles: [],
    members: [],
    membersState: "known",
    guildPermissions: new Set(),
    updateGuild: (fields) => set((page) => ({ guild: page.guild && { ...page.guild, ...fields } })),
    upsertCategory: (category) =>
      set(({ categories }) => ({
        categories: categories.map((one) => (one.id === category.id ? category : one)),
      })),
    refreshMembers: async () => {},
    partWith: (request) => request(),
    refreshCategories: async () => {},
    createCategory: () => Promise.reject(new Error("The name is taken.")),
    ...changes,
  }));
  const settings = createServerSettings({ guild, session, clock });
  settings.start();
  const close = settings.open();
  await settled();
  return {
    ...settings,
    guild,
    service,
    close,
    /** Lets time go by, and then all requests come to their end. */
    pass: async (milliseconds: number) => {
      pass(milliseconds);
      await settled();
    },
    error: () => settings.steps.getState().error,
    // bodies and asked run side by side: the body at place 3 belongs to the request at place 3.
    sent: (line: string) => service.bodies.filter((_, place) => service.asked[place] === line),
  };
}

/** An answer that waits until the test gives it. */
export function aLateAnswer<T>() {
  const waiting: ((answer: T) => void)[] = [];
  return {
    answer: () => new Promise<T>((resolve) => waiting.push(resolve)),
    give: async (answer: T) => {
      // The request that has waited longest is answered first; with none waiting, nothing happens
      // but the settling.
      waiting.shift()?.(answer);
      await settled();
    },
  };
}
