import { Lock } from "lucide-react";
import type { ReactNode } from "react";

/** Says why a tab, or a part of it, can only be looked at. */
export function RightsNote({ children }: { children: ReactNode }) {
  return (
    <p className="server-rights-note">
      <Lock aria-hidden size={18} strokeWidth={1.75} />
      <span>{children}</span>
    </p>
  );
}
