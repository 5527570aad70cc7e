import { useRef, useState } from "react";
import type { CSSProperties, FocusEvent, PointerEvent } from "react";
import { useEscape, usePressOutside } from "../overlay";
import { EntryButton } from "./EntryButton";
import type { SettingsEntry } from "./settingsEntry";

const EDGE_PX = 8;

interface Props {
  entry: SettingsEntry;
  active: string;
  onChoose: (key: string) => void;
}

/**
 * An entry whose own entries show to its right: under a resting pointer, for the keyboard, and after a
 * touch. On a phone, where nothing has room beside it, they stand below it.
 */
export function EntryWithFlyout({ entry, active, onChoose }: Props) {
  const areaRef = useRef<HTMLDivElement>(null);
  const flyoutRef = useRef<HTMLDivElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Kept after closing: it fades away where it stood.
  const [place, setPlace] = useState<CSSProperties>();
  const close = (): void => setOpen(false);
  useEscape(isOpen, close);
  usePressOutside(areaRef, isOpen, close);

  // In the window's coordinates: the column that it comes from scrolls, and would cut it off.
  function open(): void {
    const area = areaRef.current!.getBoundingClientRect();
    const lowest = window.innerHeight - flyoutRef.current!.offsetHeight - EDGE_PX;
    setPlace({ left: area.right, top: Math.max(EDGE_PX, Math.min(area.top, lowest)) });
    setOpen(true);
  }

  const { children = [] } = entry;
  const leadsTo = children[0]?.key ?? entry.key;
  return (
    <div
      ref={areaRef}
      className={`settings-flyout-area ${isOpen ? "is-open" : ""}`}
      onPointerEnter={({ pointerType }: PointerEvent) => pointerType === "mouse" && open()}
      onPointerLeave={({ pointerType }: PointerEvent) => pointerType === "mouse" && close()}
      // A pressed button keeps the focus; only the keyboard's holds the entries open.
      onFocus={({ target }: FocusEvent) => target.matches(":focus-visible") && open()}
      onBlur={({ relatedTarget }) => areaRef.current?.contains(relatedTarget) || close()}
    >
      <EntryButton
        entry={entry}
        isActive={children.some(({ key }) => key === active)}
        onPress={() => {
          open();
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
                if (!document.activeElement?.matches(":focus-visible")) close();
                onChoose(child.key);
              }}
            />
          ))}
        </div>
      </div>
    </div>
  );
}
