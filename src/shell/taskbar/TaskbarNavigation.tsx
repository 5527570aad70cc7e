import { Link, useLocation } from "react-router";
import { navigationFor } from "./navigation";
import { useIsAdmin } from "./useIsAdmin";

export function TaskbarNavigation() {
  const { pathname } = useLocation();
  const items = navigationFor(useIsAdmin());
  return (
    <nav className="taskbar-navigation" aria-label="Основная навигация">
      {items.map(({ path, title, Icon, isActive }) => (
        <Link
          key={path}
          to={path}
          className="taskbar-button"
          title={title}
          aria-label={title}
          aria-current={isActive(pathname) ? "page" : undefined}
        >
          <Icon size={20} strokeWidth={1.75} aria-hidden />
        </Link>
      ))}
    </nav>
  );
}
