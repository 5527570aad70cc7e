import type { StickerPack } from "./records";

/** Who fills packs knows them by their names. */
export type PackName = Pick<StickerPack, "name">;

/** As long as there are packs, one of them is chosen for the next sticker. */
export function chosenPack(packs: readonly PackName[], chosen: string): string {
  return packs.some(({ name }) => name === chosen) ? chosen : (packs[0]?.name ?? "");
}
