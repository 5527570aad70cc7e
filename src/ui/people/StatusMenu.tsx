import { STATUS_OPTIONS } from "../../core/presence/statusOptions";
import type { UserStatus } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";

interface Props {
  /** Places it. */
  className: string;
  onChoose: (status: UserStatus) => void;
}

/** The presence that others see, to choose from. */
export function StatusMenu({ className, onChoose }: Props) {
  const current = useAuth((auth) => auth.user?.status);
  return (
    <div className={`menu ${className}`}>
      {STATUS_OPTIONS.map(({ key, label }) => (
        <button
          key={key}
          type="button"
          className="menu-item"
          aria-pressed={key === current}
          onClick={() => onChoose(key)}
        >
          <span className={`status-dot is-${key}`} />
          {label}
        </button>
      ))}
    </div>
  );
}
