import type { UserStatus } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { STATUS_OPTIONS } from "../../core/presence/statusOptions";

/** The presence that others see, to choose from. */
export function StatusMenu({ onDone }: { onDone: () => void }) {
  const setStatus = useAuth((auth) => auth.setStatus);
  const current = useAuth((auth) => auth.user?.status);

  const choose = async (status: UserStatus) => {
    try {
      await setStatus(status);
    } catch {
      // The session has restored the earlier status, and the taskbar shows it.
    }
    onDone();
  };

  return (
    <div className="menu taskbar-popup">
      {STATUS_OPTIONS.map(({ key, label }) => (
        <button
          key={key}
          type="button"
          className="menu-item"
          aria-pressed={key === current}
          onClick={() => void choose(key)}
        >
          <span className={`status-dot is-${key}`} />
          {label}
        </button>
      ))}
    </div>
  );
}
