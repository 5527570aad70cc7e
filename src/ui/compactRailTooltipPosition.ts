import { clamp } from "../core/clamp";

export interface CompactRailTooltipPosition {
  left: number;
  top: number;
  side: "left" | "right";
  /** From the tooltip's top to the point at the middle of the item that it belongs to. */
  arrowTop: number;
}

interface TooltipAtItem {
  targetRect?: Pick<DOMRect, "top" | "left" | "right" | "height"> | null;
  width?: number;
  height?: number;
  gap?: number;
  padding?: number;
}

/** The arrow stays this far from the tooltip's rounded ends. */
const ARROW_MARGIN = 12;

/** Beside the rail's item: on its right, or on its left where the window ends too soon. */
export function resolveCompactRailTooltipPosition({
  targetRect,
  width = 180,
  height = 40,
  gap = 12,
  padding = 10,
}: TooltipAtItem): CompactRailTooltipPosition {
  if (!targetRect) {
    return { left: 0, top: 0, side: "right", arrowTop: 20 };
  }
  const centreY = targetRect.top + targetRect.height / 2;
  const maxTop = Math.max(padding, window.innerHeight - height - padding);
  const top = clamp(centreY - height / 2, padding, maxTop);

  const onTheRight = targetRect.right + gap;
  const fitsOnTheRight = onTheRight + width <= window.innerWidth - padding;
  const left = fitsOnTheRight ? onTheRight : targetRect.left - gap - width;
  const maxLeft = Math.max(padding, window.innerWidth - width - padding);
  return {
    left: clamp(left, padding, maxLeft),
    top,
    side: fitsOnTheRight ? "right" : "left",
    arrowTop: clamp(centreY - top, ARROW_MARGIN, height - ARROW_MARGIN),
  };
}
