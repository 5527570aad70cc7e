/*
 * Draws the bar with the window's title and its three buttons, and keeps the title in step with
 * the route. The path picks either a section's title, known at once, or a guild whose title is
 * loaded; the result is drawn and also passed to the shell. Buttons and a double click send
 * requests to the shell, and the icon of the middle button follows what the shell reports, not
 * what was pressed.
 */
import { useEffect, useState } from "react";
import { Copy, Minus, Square, X } from "lucide-react";
import { useLocation, useParams } from "react-router";
import { askShell, desktopShell } from "../../core/desktopShell";
import { toId } from "../../core/recordFields";
import { Avatar } from "../Avatar";
import { loadGuildTitle, resolveStaticTitle, sectionTitle } from "./windowTitle";
import type { WindowTitle } from "./windowTitle";
import "./WindowTitleBar.css";

/** The desktop shell's window has no frame of the system's, so the page draws its bar. */
export function WindowTitleBar() {
  // The hooks live in a component of their own, so without the desktop shell no guild title is
  // loaded and no window state is asked for.
  return desktopShell()?.isDesktop ? <TitleBar /> : null;
}

const toggleMaximize = (): unknown => askShell((shell) => shell.windowControls?.toggleMaximize?.());
const ICON = { size: 14, strokeWidth: 1.75, "aria-hidden": true } as const;

function TitleBar() {
  const title = useWindowTitle();
  const maximized = useMaximized();
  return (
    <div className="window-title-bar" role="presentation" onDoubleClick={toggleMaximize}>
      <div className="window-title">
        {title.isGuild && <Avatar image={title.guildAvatar} name={title.text} />}
        <span className="truncate">{title.text}</span>
      </div>
      <div className="window-controls">
        <button
          type="button"
          className="window-control"
          title="Свернуть"
          aria-label="Свернуть"
          onClick={() => askShell((shell) => shell.windowControls?.minimize?.())}
        >
          <Minus {...ICON} />
        </button>
        <button
          type="button"
          className="window-control"
          title={maximized ? "Восстановить" : "Развернуть"}
          aria-label={maximized ? "Восстановить" : "Развернуть"}
          onClick={toggleMaximize}
        >
          {maximized ? <Copy {...ICON} /> : <Square {...ICON} size={12} />}
        </button>
        <button
          type="button"
          className="window-control is-close"
          title="Закрыть"
          aria-label="Закрыть"
          onClick={() => askShell((shell) => shell.windowControls?.close?.())}
        >
          <X {...ICON} />
        </button>
      </div>
    </div>
  );
}

function useWindowTitle(): WindowTitle {
  const { pathname } = useLocation();
  const { id } = useParams();
  // "/guilds/5" gives an id; "/guilds" has no closing slash and stays a section, as does a path
  // whose id toId turns into null.
  const guildId = pathname.startsWith("/guilds/") ? toId(id) : null;
  const section = guildId === null ? resolveStaticTitle(pathname) : null;

  // The title before stays until a guild's name has come.
  const [title, setTitle] = useState(() => sectionTitle(section ?? "Velmora"));
  // Set while rendering, so React starts over before the old title is painted. The condition ends
  // the loop, and isGuild counts in it because a guild may bear a section's name.
  if (section !== null && (title.isGuild || title.text !== section)) {
    setTitle(sectionTitle(section));
  }

  useEffect(() => {
    if (guildId === null) {
      return undefined;
    }
    // A slow answer about the guild before must not name the window after it.
    let isCurrent = true;
    void loadGuildTitle(guildId).then((guildTitle) => {
      if (isCurrent) {
        setTitle(guildTitle);
      }
    });
    return () => {
      isCurrent = false;
    };
  }, [guildId]);

  // Runs for a new text only: going between two guilds of one name tells the shell nothing.
  useEffect(() => {
    void askShell((shell) => shell.setWindowTitle?.(title.text));
  }, [title.text]);
  return title;
}

function useMaximized(): boolean {
  const [maximized, setMaximized] = useState(false);
  useEffect(() => {
    let isMounted = true;
    // An empty answer leaves the last known state; one without `maximized` counts as not
    // maximized.
    const follow = (state: { maximized?: boolean } | null | undefined): void => {
      if (isMounted && state) {
        setMaximized(Boolean(state.maximized));
      }
    };
    // Listening starts before the question, so a change that comes while the answer is awaited is
    // heard.
    const stop = desktopShell()?.onWindowState?.(follow);
    void askShell((shell) => shell.getWindowState?.()).then(follow);
    return () => {
      isMounted = false;
      stop?.();
    };
  }, []);
  return maximized;
}
