/*
 * Draws a section's icon and title in one header; the icon is hidden from screen readers because
 * the title already names the section.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface Props {
  icon: LucideIcon;
  title: string;
  /** Where there is more of it. */
  children?: ReactNode;
}

export function HomeHeading({ icon: Icon, title, children }: Props) {
  return (
    <header className="home-heading">
      <Icon aria-hidden size={18} strokeWidth={1.75} />
      <h2>{title}</h2>
      {children}
    </header>
  );
}
