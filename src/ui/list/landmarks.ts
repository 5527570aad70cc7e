import { placesTogether } from "./drawnRows";
import type { RowId, RowOffsets } from "./rowOffsets";

/** A row's lower edge (its upper one, where the lower is out of sight), from the top of the view. */
interface Landmark {
  id: RowId;
  edge: 0 | 1;
  distance: number;
}

/**
 * The rows in a view of this height that begins there, but for those that were never drawn: nobody has seen
 * them in their places, which were guessed.
 */
export function landmarksIn(offsets: RowOffsets, from: number, height: number): Landmark[] {
  const { ids } = offsets;
  const landmarks: Landmark[] = [];
  for (let index = offsets.indexAt(from); index < ids.length; index += 1) {
    if (offsets.top(index) >= from + height) break;
    if (!offsets.isMeasured(index)) continue;
    const edge = offsets.top(index + 1) <= from + height ? 1 : 0;
    landmarks.push({ id: ids[index]!, edge, distance: offsets.top(index + edge) - from });
  }
  return landmarks;
}

/** Where in the list the view has to begin for the first row that stayed among the others not to move. */
export function placeBy(offsets: RowOffsets, landmarks: readonly Landmark[]): number | null {
  const ids = landmarks.map(({ id }) => id);
  const places = placesTogether(ids, offsets.indexOf, 1);
  const first = places.findIndex((place) => place >= 0);
  const landmark = landmarks[first];
  if (!landmark) return null;
  return Math.max(0, offsets.top(places[first]! + landmark.edge) - landmark.distance);
}
