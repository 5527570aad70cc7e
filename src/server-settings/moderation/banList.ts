import { createStore } from "zustand";
import { listBans, unbanMember } from "../../core/api/moderation";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { GuildBan, Id } from "../../core/records";
import { dropItem } from "../dropItem";
import type { SettingsDependencies } from "../settingsDependencies";
import { createSteps } from "../steps";

/** Who may not come back into the guild. */
export function createBanList({ guildId, rights }: SettingsDependencies) {
  const steps = createSteps();
  const { run, refuse } = steps.getState();
  const list = createReading<readonly GuildBan[]>({
    initial: [],
    read: async () => listOf(await listBans(guildId)),
    failure: "Не удалось загрузить бан-лист.",
  });
  /** What is being looked for outlives the tab. */
  const search = createStore(() => ({ query: "" }));

  async function unban(userId: Id): Promise<void> {
    if (!rights.getState().canBanMembers) {
      refuse("Недостаточно прав для снятия бана.");
      return;
    }
    const isDone = await run(`unban ${userId}`, () => unbanMember(guildId, userId), {
      failure: "Не удалось снять бан.",
      take: () => dropItem(list, ({ user }) => user?.id === userId),
      done: "Пользователь разблокирован.",
    });
    // Somebody else may have lifted it, of which nobody is told.
    if (isDone === false) void list.getState().load();
  }

  return { list, search, steps, unban };
}

export function findBans(bans: readonly GuildBan[], query: string): readonly GuildBan[] {
  const text = query.trim().toLowerCase();
  if (!text) return bans;
  return bans.filter(({ user, reason }) =>
    [user?.username, reason].some((words) => (words ?? "").toLowerCase().includes(text)),
  );
}
