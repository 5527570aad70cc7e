import { Link } from "react-router";

export interface AuthModeTab {
  label: string;
  /** Missing for the screen that is open. */
  to?: string;
  active?: boolean;
}

export function AuthModeTabs({ items }: { items: readonly AuthModeTab[] }) {
  return (
    <nav className="auth-tabs">
      {items.map(({ label, to, active = false }) => {
        const className = active ? "auth-tab is-active" : "auth-tab";
        return to ? (
          // The way back from inside must lead to none of the forms: it would end a call.
          <Link key={label} to={to} replace className={className}>
            {label}
          </Link>
        ) : (
          <span key={label} className={className} aria-current={active ? "page" : undefined}>
            {label}
          </span>
        );
      })}
    </nav>
  );
}
