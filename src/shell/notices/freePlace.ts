export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}
interface Size {
  width: number;
  height: number;
}
interface Place extends Box {
  /** Covers nothing. */
  isFree: boolean;
}

/** Kept free around what is placed. */
const GAP = 8;

/**
 * The first place in the area where something of this size covers no obstacle: where it lies now, if it
 * does already, then along the right edge from the top down, then further left. Where there is none it goes
 * where it covers least of them, and moves again only to cover less than half as much: it may be in use.
 */
export function findFreePlace(
  { width, height }: Size,
  area: Box,
  obstacles: readonly Box[],
  now: Pick<Box, "left" | "top"> | null = null,
): Place {
  const placeAt = (left: number, top: number): Place => {
    const box = { left, top, right: left + width, bottom: top + height };
    return { ...box, isFree: coveredAt(box) === 0 };
  };
  const coveredAt = (place: Box): number =>
    obstacles.reduce((sum, obstacle) => sum + overlap(place, obstacle), 0);

  const present = now && placeAt(now.left, now.top);
  const canStay = present !== null && present.right <= area.right && present.bottom <= area.bottom;
  if (canStay && present.isFree) return present;

  const below = obstacles.map(({ bottom }) => bottom + GAP);
  const tops = [area.top, ...below].filter((top) => top >= area.top).sort((a, b) => a - b);
  let best = { place: placeAt(area.right - width, area.top), covered: Infinity };
  for (let left = area.right - width; left >= area.left; left -= width / 4) {
    for (const top of tops) {
      const place = placeAt(left, top);
      if (place.bottom > area.bottom) break;
      if (place.isFree) return place;
      const covered = coveredAt(place);
      if (covered < best.covered) best = { place, covered };
    }
  }
  return canStay && coveredAt(present) <= 2 * best.covered ? present : best.place;
}

/** The area that two boxes share, the gap included. */
function overlap(place: Box, obstacle: Box): number {
  const width = Math.min(place.right, obstacle.right) - Math.max(place.left, obstacle.left);
  const height = Math.min(place.bottom, obstacle.bottom) - Math.max(place.top, obstacle.top);
  return Math.max(0, width + GAP) * Math.max(0, height + GAP);
}
