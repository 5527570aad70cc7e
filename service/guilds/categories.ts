/*
 * Serves the channel categories of a guild over HTTP: lists them in order, creates, renames,
 * reorders and deletes them. A handler first goes through enterGuild or enterCategory, which hand
 * it the rows to work on and, for changes, take the permission key that is needed. Rows are
 * changed in place. A change is then told in two ways: tellMembers sends an event with the new
 * data, and syncGuild gets a short reason.
 */
import type { Api } from "../kernel/api";
import { aName, positions } from "../kernel/inputs";
import type { Service } from "../kernel/service";
import { enterCategory, enterGuild } from "./access";
import { categoryRecord, syncGuild, tellMembers } from "./announce";
import { inherited } from "./overrides";
import { everyoneOf } from "./permissions";
import { byPosition, nextPosition, reposition } from "./positions";
import { categories, channels, type CategoryRow, type GuildRow } from "./rows";

/**
 * Checks no rights, so a caller acting for a member has to do that first; the founding of a guild
 * calls it too. The position is worked out before the insert, so the new row isn't counted among
 * its own siblings.
 */
export function createCategory(service: Service, guild: GuildRow, name: string): CategoryRow {
  const position = nextPosition(categoriesOf(service, guild));
  const values = { guildId: guild.id, name, position, overrides: [] };
  const category = categories(service).insert(values);
  announce(service, category, "created");
  return category;
}

function categoriesOf(service: Service, guild: GuildRow): CategoryRow[] {
  return categories(service)
    .filter((category) => category.guildId === guild.id)
    .toSorted(byPosition);
}

export function categoryEndpoints({ signedIn }: Api): void {
  signedIn.get("/channel-categories/:guildId", (call) => {
    const { guild } = enterGuild(call, call.id("guildId"));
    return categoriesOf(call.service, guild).map(categoryRecord);
  });
  signedIn.post("/channel-categories/:guildId", { name: aName() }, (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "channel.create");
    return categoryRecord(createCategory(call.service, guild, call.body.name));
  });
  signedIn.patch("/channel-categories/:guildId/reorder", { categories: positions }, (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "channel.manage");
    const items = call.body.categories;
    // The list holds this guild's categories alone, so the sent items can't reach a row of another
    // guild.
    reposition(categoriesOf(call.service, guild), items);
    const payload = { guildId: guild.id, items };
    tellMembers(call.service, guild.id, "guild.categories.reordered", payload);
    syncGuild(call.service, guild.id, "categories-reordered");
  });
  // The id in this path is the category's, while GET and POST on the same pattern take the
  // guild's.
  signedIn.patch("/channel-categories/:id", { name: aName() }, (call) => {
    const { category } = enterCategory(call, call.id("id"), "channel.manage");
    category.name = call.body.name;
    announce(call.service, category, "updated");
  });
  signedIn.delete("/channel-categories/:id", (call) => {
    const { guild, category } = enterCategory(call, call.id("id"), "channel.manage");
    removeCategory(call.service, guild, category);
  });
}

/** The channels stay, and with them what the category allowed and denied. */
function removeCategory(service: Service, guild: GuildRow, category: CategoryRow): void {
  const everyoneId = everyoneOf(service, guild).id;
  // The filter gives a finished list, so clearing categoryId inside the loop can't make it skip a
  // channel.
  for (const channel of channels(service).filter((row) => row.categoryId === category.id)) {
    channel.categoryId = null;
    // The merged list replaces the channel's own, since there will be no category left to look the
    // other half up in.
    channel.overrides = inherited(channel.overrides, category.overrides, everyoneId);
  }
  categories(service).delete(category.id);
  const { guildId, id: categoryId } = category;
  tellMembers(service, guildId, "guild.category.deleted", { guildId, categoryId });
  syncGuild(service, guildId, "category-removed");
}

/**
 * The change ends up in both names: "created" gives the event guild.category.created and the
 * reason category-created.
 */
function announce(service: Service, category: CategoryRow, change: "created" | "updated"): void {
  const { guildId } = category;
  const payload = { guildId, category: categoryRecord(category) };
  tellMembers(service, guildId, `guild.category.${change}`, payload);
  syncGuild(service, guildId, `category-${change}`);
}
