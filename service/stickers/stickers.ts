/*
 * Serves the packs of users and staff, and lets users add the packs of others by link. Three ways
 * lead to a pack: by name among the owner's, by shareSlug for whoever has the link, and by id
 * through a sticker. Renaming and deleting go by name or through ownSticker and so stay with the
 * owner; the slug allows looking and installing. An installation is a row of its own that joins
 * user and pack, and leaves the pack untouched.
 */
import type { Id, StickerPack } from "../../src/core/records";
import type { User } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { uploadResponse } from "../kernel/uploads";
import {
  addPack,
  aPackName,
  belongsTo,
  hasInstalled,
  ownerFor,
  packNamed,
  packsFor,
  packsOf,
  refuseTaken,
  removePack,
  removeSticker,
  stickerRecord,
  stickersIn,
  stickerTexts,
  uploadSticker,
} from "./packs";
import { installed, packs, stickers, type PackRow, type StickerRow } from "./rows";

/** Stickers that users make and share. */
export const stickerSection = {
  endpoints({ signedIn, staff }: Api): void {
    signedIn.get("/stickers", ({ service, user }) =>
      packsFor(service, user).flatMap((pack) =>
        stickersIn(service, pack.id).map((sticker) => stickerRecord(service, sticker)),
      ),
    );
    // Asked by id alone, since readers of a message need the picture without having its pack, even
    // after the sticker was deleted.
    signedIn.get("/stickers/:id/file", ({ service, context, id }) =>
      uploadResponse(service, context, found(stickers(service).get(id("id"))).path),
    );
    signedIn.post("/stickers", (call) =>
      uploadSticker(call, () => ({ owner: ownerFor(call.user), limit: Infinity })),
    );
    signedIn.patch("/stickers/:id", stickerTexts, (call) => {
      const sticker = ownSticker(call);
      // An empty name becomes null, and messages then show the emoji in its place.
      sticker.name = call.body.name || null;
      // Staff change the name alone.
      if (call.body.emoji) sticker.emoji = call.body.emoji;
    });
    signedIn.delete("/stickers/:id", (call) => removeSticker(call.service, ownSticker(call)));

    staff.get("/stickers/packs", ({ service, user }) =>
      packsOf(service, ownerFor(user)).map(({ id, name }) => ({ id, name })),
    );
    // Narrower than "/stickers": packs made by staff are missing here unless the user installed
    // one or is staff.
    signedIn.get("/stickers/packs/me", ({ service, user }) =>
      packs(service)
        .filter((pack) => belongsTo(pack, ownerFor(user)) || hasInstalled(service, user, pack))
        .map((pack) => packRecord(service, pack, user)),
    );
    signedIn.post("/stickers/packs", { name: aPackName }, ({ service, user, body }) => {
      addPack(service, ownerFor(user), body.name);
    });
    signedIn.patch("/stickers/packs/:name", { newName: aPackName }, (call) => {
      const owner = ownerFor(call.user);
      const pack = packNamed(call.service, owner, call.text("name"));
      const { newName } = call.body;
      // Without the comparison a pack that keeps its name would collide with itself.
      if (newName !== pack.name) refuseTaken(call.service, owner, newName);
      pack.name = newName;
    });
    signedIn.delete("/stickers/packs/:name", ({ service, user, text }) =>
      removePack(service, packNamed(service, ownerFor(user), text("name"))),
    );

    signedIn.get("/stickers/packs/preview/:shareSlug", (call) =>
      packRecord(call.service, sharedPack(call), call.user),
    );
    signedIn.post("/stickers/packs/:shareSlug/install", (call) => {
      const { service, user } = call;
      const pack = sharedPack(call);
      // Installing twice, or installing a pack of one's own, changes nothing and is no error.
      if (belongsTo(pack, ownerFor(user)) || hasInstalled(service, user, pack)) return;
      installed(service).insert({ packId: pack.id, userId: user.id });
    });
    signedIn.delete("/stickers/packs/:shareSlug/install", (call) => {
      const { id } = sharedPack(call);
      installed(call.service).deleteWhere(
        (row) => row.packId === id && row.userId === call.user.id,
      );
    });
  },
  /** Packs that the user made stay with those who have added them. */
  accountDeleted(service: Service, userId: Id): void {
    installed(service).deleteWhere((row) => row.userId === userId);
  },
};

function ownSticker(call: Call<unknown>): StickerRow {
  const sticker = found(stickers(call.service).get(call.id("id")));
  // A deleted sticker stops here: without a pack nobody owns it.
  const pack = found(packs(call.service).get(sticker.packId ?? 0));
  if (!belongsTo(pack, ownerFor(call.user))) throw refuse.right();
  return sticker;
}

function sharedPack(call: Call): PackRow {
  const slug = call.text("shareSlug");
  // A guild's pack has null for a slug, which no text from the address equals.
  return found(packs(call.service).find((pack) => pack.shareSlug === slug));
}

/**
 * Ownership and installation are told from the viewer's side, so one pack gives different records
 * to different users.
 */
function packRecord(service: Service, pack: PackRow, user: User): StickerPack {
  const { id, name, shareSlug } = pack;
  return {
    id,
    name,
    shareSlug,
    isOwned: belongsTo(pack, ownerFor(user)),
    isInstalled: hasInstalled(service, user, pack),
    stickers: stickersIn(service, id).map((sticker) => stickerRecord(service, sticker)),
  };
}
