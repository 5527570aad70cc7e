/*
 * Lists the entries by group and keeps the key of the one open flyout. Hovering, focus and presses
 * all set this single key, so opening one flyout closes the one before.
 */
import { useState } from "react";
import { useSubmenuHover } from "../menu/useSubmenuHover";
import { EntryButton } from "./EntryButton";
import { EntryWithFlyout } from "./EntryWithFlyout";
import type { SettingsGroup } from "./settingsEntry";

interface Props {
  label: string;
  groups: readonly SettingsGroup[];
  active: string;
  onChoose: (key: string) => void;
}

export function SettingsMenu({ label, groups, active, onChoose }: Props) {
  const [openKey, setOpenKey] = useState<string | null>(null);
  const hover = useSubmenuHover({
    openKey,
    // These class names are set in `EntryWithFlyout` and must change together with it.
    submenuIn: (menu) => menu.querySelector(".is-open > .settings-flyout"),
    onOpen: setOpenKey,
  });
  // An entry's `onClose` clears the key only while it is still its own: if B has opened by the
  // time A closes, B stays open.
  return (
    <nav className="settings-menu" aria-label={label} {...hover}>
      {groups.map(({ title, entries }) => (
        <div key={title ?? entries[0]?.key} className="settings-menu-group">
          {title && <h2 className="group-title">{title}</h2>}
          {entries.map((entry) =>
            entry.children ? (
              <EntryWithFlyout
                key={entry.key}
                {...{ entry, active, onChoose }}
                isOpen={entry.key === openKey}
                onOpen={() => setOpenKey(entry.key)}
                onClose={() => setOpenKey((current) => (current === entry.key ? null : current))}
              />
            ) : (
              <EntryButton
                key={entry.key}
                entry={entry}
                isActive={entry.key === active}
                onPress={() => onChoose(entry.key)}
              />
            ),
          )}
        </div>
      ))}
    </nav>
  );
}
