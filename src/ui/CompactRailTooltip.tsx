/*
 * Draws a label at the given window position, through a portal into the body. It measures nothing
 * itself: the caller supplies the coordinates, and no tooltip means nothing is drawn.
 */
import type { CSSProperties } from "react";
import { createPortal } from "react-dom";
import type { CompactRailTooltipPosition } from "./compactRailTooltipPosition";
import "./CompactRailTooltip.css";

export interface CompactRailTooltipContent
  extends
    Pick<CompactRailTooltipPosition, "left" | "top">,
    Partial<Pick<CompactRailTooltipPosition, "side" | "arrowTop">> {
  label: string;
}

/** The name of a rail's item, drawn outside the rail, which would cut it off. */
export function CompactRailTooltip({ tooltip }: { tooltip?: CompactRailTooltipContent | null }) {
  if (!tooltip) {
    return null;
  }
  const { label, left, top, side = "right", arrowTop = 20 } = tooltip;
  // React adds px to left and top but not to custom properties, so 20 is written out as "20px"
  // here.
  const style = { left, top, "--compact-tooltip-arrow-top": `${arrowTop}px` } as CSSProperties;
  return createPortal(
    <div className={`compact-rail-tooltip is-${side}`} role="tooltip" style={style}>
      {label}
    </div>,
    document.body,
  );
}
