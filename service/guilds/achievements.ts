/*
 * Keeps the achievements of guilds and their awards to users, and serves both over REST. Any
 * member may read them; creating, deleting, awarding and withdrawing first pass a check for
 * guild.manage. An award row points to its achievement by id, so the two tables must change
 * together: deleting an achievement takes its awards along, and the list of a user's awards relies
 * on that.
 */
import type { GuildAchievement, Id, Time } from "../../src/core/records";
import type { Api, Call } from "../kernel/api";
import { aColor, aName, anId, aText } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable, pick } from "../kernel/world";
import { enterGuild, memberOf } from "./access";
import type { GuildRow } from "./rows";

interface AchievementRow {
  id: Id;
  guildId: Id;
  title: string;
  description: string | null;
  icon: string | null;
  color: string | null;
}
interface AwardRow {
  id: Id;
  guildId: Id;
  achievementId: Id;
  userId: Id;
  createdAt: Time;
}

export const achievements = defineTable<AchievementRow>("guildAchievements");
/**
 * The award function keeps at most one row for each pair of achievement and user.
 */
export const awards = defineTable<AwardRow>("guildAwards");

export function createAchievement(
  service: Service,
  guild: GuildRow,
  given: Pick<AchievementRow, "title"> & Partial<AchievementRow>,
): AchievementRow {
  // What is given comes last and so replaces the nulls, which stand for whatever was left out.
  const values = { guildId: guild.id, description: null, icon: null, color: null, ...given };
  return achievements(service).insert(values);
}

/** Holding an achievement twice is no more than holding it once. */
export function award(
  service: Service,
  guild: GuildRow,
  achievement: AchievementRow,
  userId: Id,
): void {
  const achievementId = achievement.id;
  const isMeant = (row: AwardRow) => row.achievementId === achievementId && row.userId === userId;
  // Stops before the event too, so a repeated award sends no second notice.
  if (awards(service).find(isMeant)) return;
  const createdAt = isoNow(service);
  awards(service).insert({ guildId: guild.id, achievementId, userId, createdAt });
  const { title, icon } = achievement;
  service.gateway.toUser(userId, "user.achievement.awarded", {
    userId,
    scope: "guild",
    achievement: { key: String(achievementId), title, icon },
    guild: { id: guild.id, name: guild.name, image: guild.image },
  });
}

export function achievementEndpoints({ signedIn }: Api): void {
  const achievement = "/guilds/:id/achievements/:achievementId";
  signedIn.get("/guilds/:id/achievements", (call) => {
    const { guild } = enterGuild(call, call.id("id"));
    return achievementsOf(call.service, guild).toReversed().map(achievementRecord);
  });
  signedIn.post(
    "/guilds/:id/achievements",
    {
      title: aName(),
      description: aText(500).nullish(),
      icon: aText(32).nullish(),
      color: aColor.nullish(),
    },
    (call) => {
      const { guild } = enterGuild(call, call.id("id"), "guild.manage");
      // With a limit of 5, a guild that has 4 may add one more and a guild that has 5 is refused.
      // The check stands here alone: createAchievement itself does not count.
      if (achievementsOf(call.service, guild).length >= guild.achievementLimit) {
        throw refuse.conflict("Достигнут лимит достижений сервера.");
      }
      return achievementRecord(createAchievement(call.service, guild, call.body));
    },
  );
  signedIn.delete(achievement, (call) => {
    const { id } = enterAchievement(call).row;
    achievements(call.service).delete(id);
    // Rows left behind would point at nothing and break the list of a user's awards.
    awards(call.service).deleteWhere((one) => one.achievementId === id);
  });
  signedIn.post(`${achievement}/award`, { userId: anId }, (call) => {
    const { guild, row } = enterAchievement(call);
    const { userId } = call.body;
    // Receiving an award requires membership; withdrawing one below does not ask for it.
    if (!memberOf(call.service, guild.id, userId)) throw refuse.unknown();
    award(call.service, guild, row, userId);
  });
  signedIn.delete(`${achievement}/award/:userId`, (call) => {
    const { id } = enterAchievement(call).row;
    const userId = call.id("userId");
    awards(call.service).deleteWhere((a) => a.achievementId === id && a.userId === userId);
  });
  signedIn.get("/guilds/:id/achievements/user/:userId", (call) => {
    // The one who asks must be a member; the user asked about need not be.
    const { guild } = enterGuild(call, call.id("id"));
    const { service } = call;
    return awards(service)
      .filter((one) => one.guildId === guild.id && one.userId === call.id("userId"))
      .map(({ id, createdAt, achievementId }) => {
        // The row is expected to exist because an achievement is deleted together with its awards.
        const row = achievements(service).get(achievementId)!;
        return { id, createdAt, achievement: achievementRecord(row) };
      });
  });
}

function achievementsOf(service: Service, guild: GuildRow): AchievementRow[] {
  return achievements(service).filter((row) => row.guildId === guild.id);
}

function enterAchievement(call: Call<unknown>): { guild: GuildRow; row: AchievementRow } {
  const { guild } = enterGuild(call, call.id("id"), "guild.manage");
  const row = achievements(call.service).get(call.id("achievementId"));
  // Covers both a missing row and one of another guild, so guild.manage in one guild gives no hold
  // on the achievements of another.
  if (row?.guildId !== guild.id) throw refuse.unknown();
  return { guild, row };
}

function achievementRecord(row: AchievementRow): GuildAchievement {
  return pick(row, "id", "title", "description", "icon", "color");
}
