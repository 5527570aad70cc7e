import type { Sticker } from "../../core/records";
import type { PackName } from "../../core/stickerPacks";

/** Where stickers without a pack are shown; it can't be renamed or deleted. */
export const NO_PACK = "Без пака";

export interface PackEntry {
  readonly name: string;
  readonly stickers: readonly Sticker[];
}

/**
 * Every pack with its stickers, by name. A pack that only its stickers tell of is there too, so that
 * none of them is out of reach.
 */
export function packEntries(packs: readonly PackName[], stickers: readonly Sticker[]): PackEntry[] {
  const packOf = ({ packName }: Sticker): string => packName?.trim() || NO_PACK;
  const named = packs.map(({ name }) => name).filter(Boolean);
  return [...new Set([...named, ...stickers.map(packOf)])]
    .map((name) => ({ name, stickers: stickers.filter((sticker) => packOf(sticker) === name) }))
    .toSorted(
      (a, b) =>
        Number(a.name === NO_PACK) - Number(b.name === NO_PACK) ||
        a.name.localeCompare(b.name, "ru"),
    );
}
