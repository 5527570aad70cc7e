import { useState } from "react";
import type { PointerEvent } from "react";
import { clamp } from "../../core/clamp";
import type { CompactRailTooltipContent } from "../../ui/CompactRailTooltip";
import { resolveCompactRailTooltipPosition } from "../../ui/compactRailTooltipPosition";

const HEIGHT = 40;

/** Names the entry under the pointer while the rail is folded. An entry carries its name as "data-compact-label". */
export function useRailTooltip(isFolded: boolean) {
  const [pointed, setPointed] = useState<Element | null>(null);
  // Once the rail has opened, nothing tells any more when the pointer leaves the entry.
  if (pointed && !isFolded) setPointed(null);
  const label = pointed?.getAttribute("data-compact-label") ?? "";
  const width = clamp(7 * label.length + 28, 96, 260);
  const tooltip: CompactRailTooltipContent | null =
    pointed && label
      ? {
          label,
          ...resolveCompactRailTooltipPosition({
            targetRect: pointed.getBoundingClientRect(),
            width,
            height: HEIGHT,
          }),
        }
      : null;
  return {
    tooltip,
    hide: () => setPointed(null),
    // An open list says the names itself. Under a finger there is no pointer that would leave again.
    target: isFolded && {
      onPointerMove: ({ target, pointerType }: PointerEvent) =>
        pointerType !== "touch" && setPointed((target as Element).closest("[data-compact-label]")),
      onPointerLeave: () => setPointed(null),
    },
  };
}
