/*
 * Keeps the guild's bans, the search through them and the action that lifts one. A lift runs as a
 * step under the user's key; success removes the ban from the list in place, and failure reads the
 * whole list again. findBans is separate and works on whatever list it is given.
 */
import { createStore } from "zustand";
import { removeOnce } from "../../core/api/listedOnce";
import { listBans, unbanMember } from "../../core/api/moderation";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { GuildBan, Id } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";
import { createSteps } from "../steps";

/** Who may not come back into the guild. */
export function createBanList({ guildId, rights, clock }: SettingsDependencies) {
  // A set of steps of its own, so the outcomes of lifting are kept apart from those of the other
  // settings.
  const steps = createSteps();
  const { run, refuse } = steps.getState();
  const read = async (): Promise<GuildBan[]> => listOf(await listBans(guildId));
  const list = createReading<readonly GuildBan[]>({
    initial: [],
    read,
    failure: "Не удалось загрузить бан-лист.",
  });
  /** What is being looked for outlives the tab. */
  const search = createStore(() => ({ query: "" }));

  async function unban(userId: Id): Promise<void> {
    if (!rights.getState().canBanMembers) {
      refuse("Недостаточно прав для снятия бана.");
      return;
    }
    const lift = () => unbanMember(guildId, userId);
    // The key carries the user's id, so bans of different users can be lifted side by side.
    const isDone = await run(`unban ${userId}`, () => removeOnce(lift, clock), {
      failure: "Не удалось снять бан.",
      // Filters the list as it is when the answer comes, not as it was at the press, so lifts that
      // overlap do not bring each other's bans back.
      take: () => list.getState().change((bans) => bans.filter(({ user }) => user?.id !== userId)),
      done: "Пользователь разблокирован.",
    });
    // Somebody else may have lifted it, of which nobody is told.
    if (isDone === false) void list.getState().load();
  }

  return { list, search, steps, unban };
}

/**
 * A query of nothing but spaces returns the same array and not a copy. Otherwise one fitting field
 * is enough, and a missing name or reason counts as empty text: "  СПАМ " becomes "спам" and finds
 * both "Спамер" and the reason "спам и ругань".
 */
export function findBans(bans: readonly GuildBan[], query: string): readonly GuildBan[] {
  const text = query.trim().toLowerCase();
  if (!text) return bans;
  return bans.filter(({ user, reason }) =>
    [user?.username, reason].some((words) => (words ?? "").toLowerCase().includes(text)),
  );
}
