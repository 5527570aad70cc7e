import type { ButtonHTMLAttributes, ReactNode } from "react";
import { usePopup } from "../../ui/usePopup";

interface Props {
  button: Pick<ButtonHTMLAttributes<HTMLButtonElement>, "className" | "title" | "children">;
  /** Beside the button, in the same group. */
  before?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A control of the call panel with a box above it, of which one is open at a time. */
export function CallPopup({ button, before, className = "", children }: Props) {
  const { isOpen, areaRef, opener } = usePopup();
  return (
    <div ref={areaRef} className={`taskbar-call-control ${className}`}>
      {before}
      <button {...opener} {...button} aria-label={button.title} />
      {isOpen && <div className="menu taskbar-popup taskbar-call-popup">{children}</div>}
    </div>
  );
}
