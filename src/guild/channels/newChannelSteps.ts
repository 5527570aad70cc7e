import type { ChannelCategory, Id } from "../../core/records";
import type { GuildDialog } from "../page/guildDialogsStore";
import { byPosition } from "../page/guildLists";

/** The way to a new channel: into the given category, else into the first one, which may have to be made. */
export function firstStepToChannel(
  categories: readonly ChannelCategory[],
  categoryId: Id | undefined = categories.toSorted(byPosition)[0]?.id,
): GuildDialog {
  return categoryId === undefined
    ? { name: "new-category", thenChannel: true }
    : { name: "new-channel", categoryId };
}
