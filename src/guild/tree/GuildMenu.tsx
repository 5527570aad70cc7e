import { useLayoutEffect, useRef, useState } from "react";
import type { KeyboardEvent, PointerEvent, RefObject } from "react";
import { createPortal } from "react-dom";
import { Bell, Check, ChevronRight } from "lucide-react";
import { useStore } from "zustand";
import { GUILD_NOTIFICATION_MODE_OPTIONS } from "../../core/notices/guildNotificationModes";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { useEscape, usePressOutside } from "../../ui/overlay";
import { takeFocus } from "../../ui/usePopup";
import { useGuildPage } from "../page/guildPageContext";
import { placeGuildMenu } from "./guildMenuPlace";
import type { GuildMenuPlace } from "./guildMenuPlace";

interface Props {
  buttonRef: RefObject<HTMLButtonElement | null>;
  onClose: () => void;
}

/** What can be done with the whole guild. It floats above the page, where no column cuts it off. */
export function GuildMenu({ buttonRef, onClose }: Props) {
  const menuRef = useRef<HTMLDivElement>(null);
  const [isSubmenuOpen, setSubmenuOpen] = useState(false);
  const [place, setPlace] = useState<GuildMenuPlace | null>(null);
  useEscape(true, leave);
  usePressOutside(menuRef, true, (pressed) => {
    // The button closes the menu itself.
    if (!buttonRef.current?.contains(pressed)) onClose();
  });

  useLayoutEffect(() => {
    const follow = (): void => {
      const button = buttonRef.current;
      if (button) setPlace(placeGuildMenu(button.getBoundingClientRect(), isSubmenuOpen));
    };
    follow();
    window.addEventListener("resize", follow);
    document.addEventListener("scroll", follow, true);
    return () => {
      window.removeEventListener("resize", follow);
      document.removeEventListener("scroll", follow, true);
    };
  }, [buttonRef, isSubmenuOpen]);

  function handleKey(event: KeyboardEvent): void {
    const items = [...(menuRef.current?.querySelectorAll("button") ?? [])];
    const current = items.indexOf(document.activeElement as HTMLButtonElement);
    const steps: Record<string, () => void> = {
      Tab: leave,
      ArrowDown: () => items[(current + 1) % items.length]?.focus(),
      ArrowUp: () => items.at(current - 1)?.focus(),
      ArrowRight: () => setSubmenuOpen(true),
      ArrowLeft() {
        // What has the focus may go with the submenu.
        items[0]?.focus();
        setSubmenuOpen(false);
      },
    };
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    step();
  }

  function leave(): void {
    buttonRef.current?.focus({ preventScroll: true });
    onClose();
  }

  if (!place) return null;
  // Fingers don't hover: they only press.
  const hover = (isOver: boolean) => (event: PointerEvent) => {
    if (event.pointerType === "mouse") setSubmenuOpen(isOver);
  };
  return createPortal(
    <div
      ref={menuRef}
      className={`guild-menu opens-${place.side}`}
      style={{ left: place.left, top: place.top }}
      role="menu"
      aria-label="Server menu"
      tabIndex={-1}
      onKeyDown={handleKey}
    >
      <div className="menu">
        <div
          className="guild-menu-branch"
          onPointerEnter={hover(true)}
          onPointerLeave={hover(false)}
        >
          <button
            ref={takeFocus}
            type="button"
            className="menu-item"
            role="menuitem"
            aria-haspopup="menu"
            aria-expanded={isSubmenuOpen}
            onClick={() => setSubmenuOpen(!isSubmenuOpen)}
          >
            <Bell aria-hidden strokeWidth={1.75} />
            Уведомления
            <ChevronRight aria-hidden strokeWidth={1.75} className="guild-menu-more" />
          </button>
          {isSubmenuOpen && <NotificationModes onDone={leave} />}
        </div>
      </div>
    </div>,
    document.body,
  );
}

function NotificationModes({ onDone }: { onDone: () => void }) {
  const { guild } = useGuildPage();
  const guildId = useStore(guild, (state) => state.guildId);
  const mode = useNotifications((notices) => notices.getGuildNotificationMode(guildId));
  const setMode = useNotifications((notices) => notices.setGuildNotificationMode);
  return (
    <div className="guild-submenu">
      <div className="menu" role="menu" aria-label="Уведомления">
        {GUILD_NOTIFICATION_MODE_OPTIONS.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            className="menu-item"
            role="menuitemradio"
            aria-checked={value === mode}
            onClick={() => {
              setMode(guildId, value);
              onDone();
            }}
          >
            {label}
            {value === mode && <Check aria-hidden strokeWidth={1.75} className="guild-menu-more" />}
          </button>
        ))}
      </div>
    </div>
  );
}
