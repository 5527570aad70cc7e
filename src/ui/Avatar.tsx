import type { ReactNode } from "react";
import { initialsOf } from "../core/api/textLimits";
import { resolveMediaUrl } from "../core/people/mediaUrl";
import type { Path } from "../core/records";
import { useMissing } from "./useMissing";
import "./Avatar.css";

interface AvatarProps {
  image?: Path | null;
  /** Its first letter stands in for the picture. */
  name?: string | null;
  /** The letter for a missing name. */
  fallback?: string;
  alt?: string;
  className?: string;
  /** What sits on the picture's edge. */
  children?: ReactNode;
}

export function Avatar({
  image,
  name,
  fallback = "?",
  alt = "",
  className = "",
  children,
}: AvatarProps) {
  const address = resolveMediaUrl(image);
  const [isMissing, noteMissing] = useMissing(address);
  return (
    <span className={`avatar ${className}`}>
      <span aria-hidden>{initialsOf(name) || fallback}</span>
      {address && !isMissing && <img src={address} alt={alt} onError={noteMissing} />}
      {children}
    </span>
  );
}
