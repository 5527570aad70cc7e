import { useRef } from "react";
import type { FocusEvent } from "react";
import { clamp } from "../../core/clamp";
import { useMenuPlace } from "../menu/useMenuPlace";
import { useEscape, usePressOutside } from "../overlay";
import { EntryButton } from "./EntryButton";
import type { SettingsEntry } from "./settingsEntry";

const EDGE_PX = 8;

interface Props {
  entry: SettingsEntry;
  active: string;
  onChoose: (key: string) => void;
  isOpen: boolean;
  /** Closes those of all others. */
  onOpen: () => void;
  onClose: () => void;
}

/**
 * An entry whose own entries show to its right: under a resting pointer, for the keyboard, and after a
 * touch. On a phone, where nothing has room beside it, they stand below it.
 */
export function EntryWithFlyout(props: Props) {
  const { entry, active, onChoose, isOpen, onOpen, onClose } = props;
  const areaRef = useRef<HTMLDivElement>(null);
  const flyoutRef = useRef<HTMLDivElement>(null);
  useEscape(isOpen, onClose);
  usePressOutside(areaRef, isOpen, onClose);

  // In the window's coordinates: the column that it comes from scrolls, and would cut it off.
  const place = useMenuPlace(flyoutRef, { left: 0, top: 0 }, (flyout) => {
    const { right, top } = areaRef.current!.getBoundingClientRect();
    const lowest = window.innerHeight - flyout.offsetHeight - EDGE_PX;
    return { left: right, top: clamp(top, EDGE_PX, Math.max(EDGE_PX, lowest)) };
  });

  const { children = [] } = entry;
  const leadsTo = children[0]?.key ?? entry.key;
  return (
    <div
      ref={areaRef}
      className={`settings-flyout-area ${isOpen ? "is-open" : ""}`}
      data-submenu={entry.key}
      // A pressed button keeps the focus; only the keyboard's holds the entries open.
      onFocus={({ target }: FocusEvent) => target.matches(":focus-visible") && onOpen()}
      onBlur={({ relatedTarget }) => areaRef.current?.contains(relatedTarget) || onClose()}
    >
      <EntryButton
        entry={entry}
        isActive={children.some(({ key }) => key === active)}
        onPress={() => {
          onOpen();
          onChoose(leadsTo);
        }}
      />
      <div ref={flyoutRef} className="settings-flyout" style={place}>
        <div className="menu">
          {children.map((child) => (
            <EntryButton
              key={child.key}
              entry={child}
              isActive={child.key === active}
              onPress={() => {
                // The keyboard would be lost with the entry that it stands on.
                if (!areaRef.current!.querySelector(":focus-visible")) onClose();
                onChoose(child.key);
              }}
            />
          ))}
        </div>
      </div>
    </div>
  );
}
