import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";

interface Props {
  list: ReactNode;
  /** Whether something of the list is open: then a phone shows only that. */
  isOpen: boolean;
  onBack: () => void;
  /** What is open. */
  children: ReactNode;
}

/** A list beside what was chosen from it; on a phone one of them at a time, with a way back. */
export function TwoPanes({ list, isOpen, onBack, children }: Props) {
  return (
    <div className={`admin-panes ${isOpen ? "is-open" : ""}`}>
      <div className="panel admin-pane">{list}</div>
      <div className="panel admin-pane">
        <button type="button" className="btn-ghost btn-small admin-pane-back" onClick={onBack}>
          <ArrowLeft aria-hidden size={18} strokeWidth={1.75} />
          К списку
        </button>
        {children}
      </div>
    </div>
  );
}
