import { useId } from "react";
import type { ReactNode } from "react";
import { SettingsHeading } from "./SettingsHeading";

interface Props {
  title: ReactNode;
  note?: ReactNode;
  /** At the end of the title's line: a counter, a button. */
  aside?: ReactNode;
  /** For what can't be undone. */
  isDanger?: boolean;
  className?: string;
  children?: ReactNode;
}

/** Settings that belong together. */
export function SettingsCard({
  title,
  note,
  aside,
  isDanger = false,
  className = "",
  children,
}: Props) {
  const titleId = useId();
  return (
    <section
      className={`panel settings-card ${isDanger ? "is-danger" : ""} ${className}`}
      aria-labelledby={titleId}
    >
      <SettingsHeading level={3} id={titleId} {...{ title, note, aside }} />
      {children}
    </section>
  );
}
