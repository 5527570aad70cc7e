import "./LoadingIndicator.css";

interface Props {
  label?: string;
  /** Stands inside a line instead of on a line of its own. */
  inline?: boolean;
  size?: "sm" | "md" | "lg";
  className?: string;
}

export function LoadingIndicator({
  label = "Загрузка...",
  inline = false,
  size = "md",
  className = "",
}: Props) {
  return (
    <output
      className={`loading-indicator ${inline ? "is-inline" : "is-block"} is-${size} ${className}`}
      aria-live="polite"
    >
      <span className="loading-indicator-spinner" aria-hidden />
      <span className="loading-indicator-label">{label}</span>
    </output>
  );
}
