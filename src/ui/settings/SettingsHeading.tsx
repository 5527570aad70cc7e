import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import "./settings.css";

interface Props {
  title: ReactNode;
  /** A few words above the title. */
  eyebrow?: string;
  /** What is to be found here. */
  note?: ReactNode;
  icon?: LucideIcon;
  /** At the end of the line: a counter, a button. */
  aside?: ReactNode;
  /** 1 heads the page, 2 a panel, 3 a part of it. */
  level?: 1 | 2 | 3;
  id?: string;
}

export function SettingsHeading({ title, eyebrow, note, icon: Icon, aside, level = 2, id }: Props) {
  const Title = `h${level}` as const;
  return (
    <header className={`settings-heading is-level-${level}`}>
      {Icon && (
        <span className="tile settings-heading-icon">
          <Icon aria-hidden size={20} strokeWidth={1.75} />
        </span>
      )}
      <div className="grow">
        {eyebrow && <p className="group-title">{eyebrow}</p>}
        <Title id={id}>{title}</Title>
        {note && <p className="caption">{note}</p>}
      </div>
      {aside && <div className="settings-heading-aside">{aside}</div>}
    </header>
  );
}
