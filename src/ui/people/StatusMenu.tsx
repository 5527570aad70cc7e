import { STATUS_OPTIONS } from "../../core/presence/statusOptions";
import type { UserStatus } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";

interface Props {
  /** Places it. */
  className: string;
  /** The user has made a choice. */
  onChosen: () => void;
}

/** The own presence that others see, to be changed. */
export function StatusMenu({ className, onChosen }: Props) {
  const current = useAuth((auth) => auth.user?.status);
  const setStatus = useAuth((auth) => auth.setStatus);

  async function choose(status: UserStatus): Promise<void> {
    onChosen();
    try {
      await setStatus(status);
    } catch {
      // The session has restored the earlier status, and every screen shows it.
    }
  }

  return (
    <div className={`menu ${className}`}>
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
