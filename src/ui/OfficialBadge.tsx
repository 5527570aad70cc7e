/*
 * Draws a check mark, hidden from assistive technology, in a span whose tooltip is `title`, by
 * default "Официальный сервер".
 */
import { Check } from "lucide-react";
import "./OfficialBadge.css";

interface Props {
  /** "small" selects the small form. */
  className?: string;
  title?: string;
}

export function OfficialBadge({ className = "", title = "Официальный сервер" }: Props) {
  return (
    <span className={`guild-official-badge ${className}`} title={title}>
      <Check aria-hidden strokeWidth={3.5} />
    </span>
  );
}
