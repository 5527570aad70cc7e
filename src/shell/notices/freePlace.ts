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

/** Kept free around what is placed. */
const GAP = 8;

/**
 * The first place in the area where something of this size covers no obstacle: along the right edge from
 * the top down, then further left. Where there is none, the place where it covers least of them.
 */
export function findFreePlace(size: Size, area: Box, obstacles: readonly Box[]): Box {
  const below = obstacles.map(({ bottom }) => bottom + GAP);
  const tops = [area.top, ...below].filter((top) => top >= area.top).sort((a, b) => a - b);
  let best: { place: Box; covered: number } | null = null;
  for (let right = area.right; right - size.width >= area.left; right -= size.width / 4) {
    for (const top of tops) {
      const place = { left: right - size.width, top, right, bottom: top + size.height };
      if (place.bottom > area.bottom) break;
      const covered = obstacles.reduce((sum, obstacle) => sum + overlap(place, obstacle), 0);
      if (covered === 0) return place;
      if (!best || covered < best.covered) best = { place, covered };
    }
  }
  const { left, top } = best?.place ?? { left: area.right - size.width, top: area.top };
  return { left, top, right: left + size.width, bottom: top + size.height };
}

/** The area that two boxes share, the gap included. */
function overlap(place: Box, obstacle: Box): number {
  const width = Math.min(place.right, obstacle.right) - Math.max(place.left, obstacle.left);
  const height = Math.min(place.bottom, obstacle.bottom) - Math.max(place.top, obstacle.top);
  return Math.max(0, width + GAP) * Math.max(0, height + GAP);
}
