import type { LucideIcon } from "lucide-react";
import "./ControlButton.css";

interface Props {
  title: string;
  Icon: LucideIcon;
  /** "is-active" of what the others see, "is-off" of what is shut, "is-leave" of the way out. */
  look?: "" | "is-active" | "is-off" | "is-leave";
  /** Of a switch whose title stays the same. */
  isPressed?: boolean;
  isEnabled?: boolean;
  onClick: () => void;
}

/** One of the round buttons under a conversation. */
export function ControlButton({
  title,
  Icon,
  look = "",
  isPressed,
  isEnabled = true,
  onClick,
}: Props) {
  return (
    <button
      type="button"
      className={`voice-control ${look}`}
      title={title}
      aria-label={title}
      aria-pressed={isPressed}
      disabled={!isEnabled}
      onClick={onClick}
    >
      <Icon aria-hidden size={20} strokeWidth={1.75} />
    </button>
  );
}
