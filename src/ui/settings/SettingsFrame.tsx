import { ArrowLeft } from "lucide-react";
import { useState } from "react";
import type { ReactNode } from "react";
import { wheelSideways } from "../wheelSideways";
import type { SettingsGroup } from "./settingsEntry";
import { SettingsMenu } from "./SettingsMenu";
import { useShownPanel } from "./useShownPanel";
import "./settings.css";

interface Props {
  /** Names the navigation. */
  label: string;
  groups: readonly SettingsGroup[];
  /** Key of the entry whose panel shows; one that names none marks none. */
  active: string;
  onChoose: (key: string) => void;
  /**
   * Where the navigation goes when there is no room beside the panel: into a row that scrolls, above
   * the panel, or to a screen of its own that leads into the panel and back.
   */
  narrow?: "row" | "above" | "screen";
  /** Above and below the entries. */
  head?: ReactNode;
  foot?: ReactNode;
  /** Stays in sight however long the panel is, and whichever panel shows. */
  error?: string | null;
  /** Stays in sight too: what saves the panel. */
  actions?: ReactNode;
  /** For links that lead to a panel: each new value brings it into view, the open one too. */
  visit?: string | null;
  /** The panel. */
  children: ReactNode;
}

/** Navigation and one panel at a time: for settings and for administration, on a page or in a window. */
export function SettingsFrame(props: Props) {
  const { active, narrow = "row", head, foot, error, actions, visit } = props;
  const place = `${active} ${visit ?? ""}`;
  const { frameRef, panelRef, showPanel } = useShownPanel(place, Boolean(visit));
  // Where the navigation has a screen of its own: the place that it was opened from, until another opens.
  const [menuOpenedAt, setMenuOpenedAt] = useState<string | null>(null);

  function openMenu(): void {
    setMenuOpenedAt(place);
    frameRef.current?.scrollIntoView({ block: "start" });
  }

  function choose(key: string): void {
    setMenuOpenedAt(null);
    showPanel();
    props.onChoose(key);
  }

  return (
    <div
      ref={frameRef}
      className={`settings is-${narrow} ${menuOpenedAt === place ? "shows-menu" : ""}`}
    >
      <aside ref={wheelSideways} className="settings-side panel">
        {head}
        <SettingsMenu label={props.label} groups={props.groups} active={active} onChoose={choose} />
        {foot && <div className="settings-foot">{foot}</div>}
      </aside>
      <div ref={panelRef} className="settings-panel">
        {narrow === "screen" && (
          <button type="button" className="btn-ghost btn-small settings-back" onClick={openMenu}>
            <ArrowLeft aria-hidden size={18} strokeWidth={1.75} />
            Разделы
          </button>
        )}
        {props.children}
      </div>
      {(error || actions) && (
        <div className="settings-dock">
          {error && (
            <p className="settings-error" role="alert">
              {error}
            </p>
          )}
          {actions && <div className="settings-actions">{actions}</div>}
        </div>
      )}
    </div>
  );
}
