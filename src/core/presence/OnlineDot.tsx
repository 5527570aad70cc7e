/*
 * Draws a round dot whose colour shows how others see one person. The record's status is only a
 * fallback; the dot draws again when that person's presence changes, not at every change in the
 * store.
 */
import type { CSSProperties } from "react";
import type { Id, UserStatus } from "../records";
import { useEffectiveStatus } from "./OnlineProvider";
import { STATUS_COLORS } from "./effectiveStatus";

interface Props {
  userId: Id | null | undefined;
  /** The status in the record at hand. */
  status?: UserStatus | null;
  /** In pixels. */
  size?: number;
  className?: string;
  /**
   * Spread last, so its entries win over the computed size, colour and margin.
   */
  style?: CSSProperties;
  withMargin?: boolean;
}

export function OnlineDot({
  userId,
  status,
  size = 8,
  className,
  style,
  withMargin = true,
}: Props) {
  const effective = useEffectiveStatus(userId, status);
  return (
    <span
      className={className}
      style={{
        display: "inline-block",
        width: size,
        height: size,
        borderRadius: "50%",
        background: STATUS_COLORS[effective] ?? STATUS_COLORS.offline,
        marginRight: withMargin ? 6 : 0,
        ...style,
      }}
    />
  );
}
