import type { KeyboardEvent, MouseEvent, ReactNode } from "react";
import type { UserStatus } from "../../core/records";
import { Avatar } from "../Avatar";
import { Dragon } from "./Dragon";
import "./MemberListItem.css";

const STATUS_CLASS_NAMES: Readonly<Record<UserStatus, string>> = {
  online: "is-online",
  idle: "is-idle",
  dnd: "is-dnd",
  offline: "is-offline",
};

interface Props {
  avatarUrl?: string;
  avatarAlt?: string;
  /** Its first letter stands in for the picture. */
  avatarFallback?: string;
  status?: UserStatus;
  /** The look that the person's profile effect gives to the row. */
  variant?: string;
  /** Around the avatar, together with an effect. */
  glowRing?: boolean;
  muted?: boolean;
  speaking?: boolean;
  className?: string;
  onClick?: (event: MouseEvent | KeyboardEvent) => void;
  onContextMenu?: (event: MouseEvent) => void;
  /** Beside the avatar. */
  children: ReactNode;
}

/** A person in a list of members, on the plate that a profile effect brings along. */
export function MemberListItem({
  avatarUrl = "",
  avatarAlt = "User",
  avatarFallback = "U",
  status = "offline",
  variant = "none",
  glowRing = false,
  muted = false,
  speaking = false,
  className = "",
  onClick,
  onContextMenu,
  children,
}: Props) {
  const hasEffect = variant !== "none";
  const marks = [
    "member-item",
    hasEffect && `has-effect is-${variant}`,
    muted && "is-muted",
    speaking && "is-speaking",
    className,
  ];
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      className={marks.filter(Boolean).join(" ")}
      // The row may hold a link: it can't be a button itself.
      tabIndex={onClick && 0}
      onClick={onClick}
      onKeyDown={(event) => {
        if (event.key === "Enter" && event.target === event.currentTarget) onClick?.(event);
      }}
      onContextMenu={onContextMenu}
    >
      {hasEffect && <Plate isEmber={variant === "ember"} />}
      <span className="member-item-border" aria-hidden />
      <span className="member-item-face">
        {glowRing && hasEffect && <span className="member-item-ring" aria-hidden />}
        {/* Another address is another attempt to load a picture. */}
        <Avatar
          key={avatarUrl}
          image={avatarUrl}
          alt={avatarAlt}
          name={avatarFallback}
          fallback="U"
        >
          {variant === "ember" && <Dragon className="member-item-avatar-dragon" />}
          <span className={`status-dot ${STATUS_CLASS_NAMES[status] ?? "is-offline"}`} />
        </Avatar>
      </span>
      <div className="member-item-content">{children}</div>
    </div>
  );
}

function Plate({ isEmber }: { isEmber: boolean }) {
  return (
    <span className="member-item-plate" aria-hidden>
      <span className="member-item-wash" />
      {isEmber ? (
        <>
          <Dragon className="member-item-banner" />
          <Dragon className="member-item-crest" />
        </>
      ) : (
        <>
          <span className="member-item-sheen" />
          <span className="member-item-orb" />
          <span className="member-item-orb is-secondary" />
        </>
      )}
    </span>
  );
}
