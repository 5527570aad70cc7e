/*
 * Draws one entry as a button and keeps no state: the caller says whether it is active and what a
 * press does.
 */
import type { SettingsEntry } from "./settingsEntry";

interface Props {
  entry: SettingsEntry;
  isActive: boolean;
  onPress: () => void;
}

export function EntryButton({ entry, isActive, onPress }: Props) {
  // Without a `badge` it counts as 0, and only a number above 0 is drawn.
  const { icon: Icon, label, note, badge = 0 } = entry;
  return (
    <button
      type="button"
      className={`row settings-entry ${isActive ? "is-active" : ""}`}
      aria-current={isActive ? "page" : undefined}
      onClick={onPress}
    >
      <Icon aria-hidden size={18} strokeWidth={1.75} />
      <span className="row-text">
        <span className="row-title">{label}</span>
        {note && <span className="settings-entry-note">{note}</span>}
      </span>
      {badge > 0 && <span className="badge is-danger">{badge}</span>}
    </button>
  );
}
