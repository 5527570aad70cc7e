/*
 * Draws the section links of the taskbar as icon buttons, and adds the administration once
 * useIsAdmin has answered true. Until that answer comes, or after a refusal, the common sections
 * stand alone. The title of a section is also its accessible name, as the icons are hidden from
 * screen readers.
 */
import { House, MessagesSquare, Server, Settings, ShieldUser, Store } from "lucide-react";
import { NavLink } from "react-router";
import { useIsAdmin } from "./useIsAdmin";

const SECTIONS = [
  { path: "/homepage", title: "Главная", Icon: House },
  { path: "/dm?view=add", title: "Сообщения", Icon: MessagesSquare },
  { path: "/guilds", title: "Серверы", Icon: Server },
  { path: "/settings", title: "Настройки", Icon: Settings },
  { path: "/store", title: "Магазин", Icon: Store },
];
const ADMINISTRATION = { path: "/apanel", title: "Админ-панель", Icon: ShieldUser };

export function TaskbarNavigation() {
  // Copies into a new array, because SECTIONS is shared by all renders and must not grow.
  const sections = useIsAdmin() ? [...SECTIONS, ADMINISTRATION] : SECTIONS;
  return (
    <nav className="taskbar-navigation" aria-label="Основная навигация">
      {sections.map(({ path, title, Icon }) => (
        // NavLink sets aria-current on every page of the section.
        <NavLink
          key={path}
          to={path}
          className="btn-icon taskbar-button"
          title={title}
          aria-label={title}
        >
          <Icon size={20} strokeWidth={1.75} aria-hidden />
        </NavLink>
      ))}
    </nav>
  );
}
