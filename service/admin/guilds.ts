/*
 * Lets staff find guilds, mark them as official and delete them. The search works on stored rows
 * and builds the fuller admin record just for those it returns. Changing and deleting both look
 * the guild up by the id in the path and leave the work that follows to the guild modules.
 */
import { z } from "zod";
import type { AdminGuild } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import { memberIds } from "../guilds/announce";
import { deleteGuild } from "../guilds/founding";
import { tellGuildUpdated } from "../guilds/guildRecord";
import { isProGuild } from "../guilds/pro";
import { guilds, type GuildRow } from "../guilds/rows";
import type { Api, Call } from "../kernel/api";
import { found } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { pick } from "../kernel/world";
import { MOST_FOUND, searched } from "./search";

export const guildAdministration = {
  endpoints({ staff }: Api): void {
    // An id has to match in full, a name in part: "12" finds guild 12 and a guild called "Club
    // 123", but not guild 120 by its id. The cut to 50 comes before the records are built, so
    // owners and members are not looked up for guilds that are dropped.
    staff.get("/admin/guilds", (call) =>
      guilds(call.service)
        .filter(({ id, name }) => String(id) === call.query("query") || searched(call)(name))
        .slice(0, MOST_FOUND)
        .map((guild) => adminRecord(call.service, guild)),
    );
    staff.patch("/admin/guilds/:id/official", { isOfficial: z.boolean() }, (call) => {
      const guild = guildOf(call);
      // Set before the announcement, so that whatever it reads from the guild is already new.
      guild.isOfficial = call.body.isOfficial;
      tellGuildUpdated(call.service, guild);
      return { isOfficial: guild.isOfficial };
    });
    staff.delete("/admin/guilds/:id", (call) => deleteGuild(call.service, guildOf(call)));
  },
};

function guildOf({ service, id }: Call<unknown>): GuildRow {
  return found(guilds(service).get(id("id")));
}

/**
 * Ownership, the pro state and the number of members are worked out anew for each answer; the
 * other fields are copied from the row.
 */
function adminRecord(service: Service, guild: GuildRow): AdminGuild {
  return {
    ...pick(guild, "id", "name", "isOfficial", "isPublic", "tag"),
    isPro: isProGuild(service, guild),
    owner: summaryById(service, guild.ownerId),
    memberCount: memberIds(service, guild.id).length,
  };
}
