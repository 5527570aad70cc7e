import { useEffect, useRef } from "react";
import type { MentionMenuState } from "./useMentionMenu";
import "./MentionMenu.css";

const MAX_HEIGHT_PX = 296;

/** Stands over the field, which keeps the focus. */
export function MentionMenu({ menuId, suggestions, index, apply }: MentionMenuState) {
  const menuRef = useRef<HTMLDivElement>(null);
  useEffect(() => {
    menuRef.current?.children[index]?.scrollIntoView({ block: "nearest" });
  }, [index]);
  if (suggestions.length === 0) return null;
  function fit(menu: HTMLDivElement | null): void {
    menuRef.current = menu;
    if (menu) stayInColumn(menu);
  }
  // The field keeps the focus and moves the highlight, which no list of the browser's own allows.
  /* oxlint-disable jsx-a11y/prefer-tag-over-role */
  return (
    <div ref={fit} id={menuId} className="menu mention-menu" role="listbox" aria-label="Упоминания">
      {suggestions.map((suggestion, place) => (
        <button
          key={suggestion.key}
          id={`${menuId}-${place}`}
          type="button"
          role="option"
          className="menu-item"
          aria-selected={place === index}
          tabIndex={-1}
          onClick={() => apply(suggestion)}
        >
          <b className="truncate">{suggestion.label}</b>
          {suggestion.secondary && <span className="caption truncate">{suggestion.secondary}</span>}
        </button>
      ))}
    </div>
  );
}

/** Beside a keyboard there is room for a few people only: the others are scrolled to. */
function stayInColumn(menu: HTMLElement): void {
  const top = menu.closest(".chat-view")?.getBoundingClientRect().top ?? 0;
  menu.style.maxHeight = `${Math.min(MAX_HEIGHT_PX, menu.getBoundingClientRect().bottom - top - 8)}px`;
}
