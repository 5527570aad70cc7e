import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";

interface Props extends Omit<ComponentProps<"button">, "children" | "title"> {
  icon: LucideIcon;
  /** The tooltip, and the name for assistive technology unless "aria-label" says more. */
  label: string;
  /** 20 in bars. */
  size?: 18 | 20;
}

/** A button that shows a pictogram alone. */
export function IconButton({ icon: Icon, label, size = 18, className = "", ...button }: Props) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      {...button}
      className={`btn-icon ${className}`.trim()}
    >
      <Icon aria-hidden size={size} strokeWidth={1.75} />
    </button>
  );
}
