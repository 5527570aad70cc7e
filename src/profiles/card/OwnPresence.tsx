/*
 * Lets the user change his own mood and status from the card. One list holds the names of the open
 * menus, and each button adds or removes its own name. Escape, a press outside or focus moving
 * outside empties the list, while a choice inside a menu closes that menu alone. The status button
 * reads the signed-in user itself and gets only its opening props from above.
 */
import { ChevronDown } from "lucide-react";
import { useRef, useState } from "react";
import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { displayedStatus } from "../../core/presence/statusOptions";
import { useAuth } from "../../core/session/AuthProvider";
import { useEscape, useFocusOutside, usePressOutside } from "../../ui/overlay";
import { MoodButton, MoodMenu } from "../../ui/people/MoodMenu";
import { StatusMenu } from "../../ui/people/StatusMenu";

type Menu = "mood" | "status";

/** The own mood and status, to be changed in place. Both menus may be open together. */
export function OwnPresence() {
  const [open, setOpen] = useState<readonly Menu[]>([]);
  // Surrounds both buttons and both menus, so a press or focus that moves from one menu to the
  // other does not count as outside.
  const areaRef = useRef<HTMLDivElement>(null);
  // The three listeners are active only while something is open; with nothing open, Escape is left
  // to others.
  useEscape(open.length > 0, () => setOpen([]));
  usePressOutside(areaRef, open.length > 0, () => setOpen([]));
  useFocusOutside(areaRef, open.length > 0, () => setOpen([]));

  // Filters the latest list, not the one of this render, so the other menu stays as it is.
  const close = (menu: Menu): void => setOpen((menus) => menus.filter((one) => one !== menu));
  const opener = (menu: Menu) => ({
    "aria-expanded": open.includes(menu),
    // With "mood" open, a press on the status button gives ["mood", "status"], and a second press
    // leaves ["mood"].
    onClick: () => (open.includes(menu) ? close(menu) : setOpen([...open, menu])),
  });

  return (
    <div ref={areaRef} className="profile-card-pickers">
      <div className="relative">
        <MoodButton {...opener("mood")} />
        {open.includes("mood") && (
          <MoodMenu className="profile-card-menu" onChosen={() => close("mood")} />
        )}
      </div>
      <div className="relative">
        <StatusButton {...opener("status")} />
        {open.includes("status") && (
          <StatusMenu className="profile-card-menu" onChosen={() => close("status")} />
        )}
      </div>
    </div>
  );
}

function StatusButton(opener: { "aria-expanded": boolean; onClick: () => void }) {
  // Without a signed-in user both fields are undefined, and the status is worked out from that.
  const own = useAuth(({ user }) => ({ id: user?.id, status: user?.status }));
  const { key, label } = displayedStatus(useEffectiveStatus(own.id, own.status), false);
  return (
    <button {...opener} type="button" className="mood-button">
      <span className={`status-dot is-${key}`} />
      <span className="truncate">{label}</span>
      <ChevronDown aria-hidden size={18} strokeWidth={1.75} />
    </button>
  );
}
