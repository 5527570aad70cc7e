/*
 * Gives a guild its own stickers and packs over HTTP. The endpoints pass through enterGuild, which
 * yields the guild; changes ask for "sticker.manage" besides, while reading does without. The
 * guild's id then becomes an owner through ofGuild, and the functions shared with users' packs do
 * the rest for that owner.
 */
import { enterGuild } from "../guilds/access";
import { stickerLimit } from "../guilds/guildRecord";
import type { Api } from "../kernel/api";
import { found } from "../kernel/refusal";
import {
  addPack,
  aPackName,
  ofGuild,
  packsOf,
  removeSticker,
  stickerRecord,
  stickersOf,
  uploadSticker,
} from "./packs";

/** Stickers for all members of a guild, in its channels alone. */
export const guildStickerSection = {
  endpoints({ signedIn }: Api): void {
    signedIn.get("/guilds/:id/stickers", (call) => {
      const { guild } = enterGuild(call, call.id("id"));
      return stickersOf(call.service, ofGuild(guild.id)).map((row) =>
        stickerRecord(call.service, row),
      );
    });
    signedIn.post("/guilds/:id/stickers", (call) =>
      uploadSticker(call, () => {
        // The right and the limit reach uploadSticker together, through a callback that
        // readPicture is given.
        const { guild } = enterGuild(call, call.id("id"), "sticker.manage");
        return { owner: ofGuild(guild.id), limit: stickerLimit(call.service, guild) };
      }),
    );
    signedIn.delete("/guilds/:id/stickers/:stickerId", (call) => {
      const { guild } = enterGuild(call, call.id("id"), "sticker.manage");
      // Searching among the guild's own stickers keeps an id from another guild from being deleted
      // here.
      const own = stickersOf(call.service, ofGuild(guild.id));
      return removeSticker(call.service, found(own.find((row) => row.id === call.id("stickerId"))));
    });
    signedIn.get("/guilds/:id/stickers/packs", (call) => {
      const { guild } = enterGuild(call, call.id("id"));
      return packsOf(call.service, ofGuild(guild.id)).map(({ id, name }) => ({ id, name }));
    });
    signedIn.post("/guilds/:id/stickers/packs", { name: aPackName }, (call) => {
      const { guild } = enterGuild(call, call.id("id"), "sticker.manage");
      addPack(call.service, ofGuild(guild.id), call.body.name);
    });
  },
};
