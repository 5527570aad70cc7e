import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import "./TwoPanes.css";

/** Where one of the two has all the room; the styles know it too. */
export const ONE_PANE_LAYOUT = "(max-width: 900px)";

interface Props {
  list: ReactNode;
  /** Whether something of the list is open: then a narrow window shows only that. */
  isOpen: boolean;
  onBack: () => void;
  /** What is open. */
  children: ReactNode;
}

/** A list beside what was chosen from it; in a narrow window one of them at a time, with a way back. */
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
