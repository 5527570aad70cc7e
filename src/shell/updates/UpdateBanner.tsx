/*
 * Draws the banner about a new client version with the buttons that fit its state. The component
 * owns one updates store and keeps it started while mounted; chooseBanner turns the store's state
 * into a banner or nothing, and actionsOf turns the banner into buttons. While the banner is
 * drawn, its lower edge is published as a CSS variable on the root element.
 */
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { chooseBanner } from "./banner";
import type { UpdateBannerRecord } from "./banner";
import { handleDesktopInstall, handleDesktopRetry } from "./desktopUpdates";
import { createUpdates } from "./updates";
import type { UpdatesState } from "./updates";
import "./UpdateBanner.css";

/** Tells of a new version of the client, at the top of every signed-in screen. */
export function UpdateBanner() {
  const pushSystemNotification = useNotifications((notices) => notices.pushSystemNotification);
  // Made in the state's initializer, so that redraws keep the same store; a new one on each render
  // would lose what is known of the update.
  const [updates] = useState(() => createUpdates(pushSystemNotification));
  const state = useStore(updates);
  const banner = chooseBanner(state);

  // What start returns is handed to React as the effect's cleanup, so leaving the screen ends the
  // subscriptions.
  useEffect(() => updates.getState().start(), [updates]);

  // Must stay below the hooks, which have to run in the same order whether or not there is a
  // banner.
  if (!banner) {
    return null;
  }
  const actions = actionsOf(banner, state);
  return (
    <div ref={makeRoom} className="update-banner">
      <div className="update-banner__content">
        <div className="update-banner__text">
          <output className="update-banner__title">{banner.title}</output>
          {banner.subtitle && <p className="update-banner__subtitle">{banner.subtitle}</p>}
          {banner.platform === "android" && banner.status === "downloading" && (
            <DownloadProgress percent={banner.progress?.percent} label={banner.progressLabel} />
          )}
        </div>
        {actions.length > 0 && (
          <div className="update-banner__actions">
            {actions.map(({ label, run }, place) => (
              <button
                key={label}
                type="button"
                className={`update-banner__btn ${place === 0 ? "btn primary" : "btn-ghost ghost"}`}
                onClick={() => void run()}
              >
                {label}
              </button>
            ))}
          </div>
        )}
      </div>
    </div>
  );
}

/** The page begins below the banner, which may stay for long and can't always be closed. */
function makeRoom(banner: HTMLElement | null): (() => void) | undefined {
  // Where ResizeObserver is missing, the variable is left unset.
  if (!banner || typeof ResizeObserver === "undefined") return undefined;
  const { style } = document.documentElement;
  // Runs once when observing begins and again on each change of size, for example when the text
  // wraps. A banner at offset 0 with a height of 56 gives "56px".
  const observer = new ResizeObserver(() => {
    const bottom = banner.offsetTop + banner.offsetHeight;
    style.setProperty("--update-banner-bottom", `${bottom}px`);
  });
  observer.observe(banner);
  // React calls this when the banner goes, so the page gets its room back. As makeRoom is one
  // function for all renders, a redraw doesn't detach and attach it again.
  return () => {
    observer.disconnect();
    style.removeProperty("--update-banner-bottom");
  };
}

function DownloadProgress({ percent, label }: { percent?: number | null; label: string }) {
  // Keeps the width within the bar: an unknown percent gives 0, -5 gives 0 and 130 gives 100.
  const share = Math.min(100, Math.max(0, percent ?? 0));
  return (
    <div className="update-banner__progress">
      <div className="update-banner__bar">
        <div className="update-banner__bar-fill" style={{ width: `${share}%` }} />
      </div>
      {label && <span className="update-banner__progress-label">{label}</span>}
    </div>
  );
}

interface BannerAction {
  /**
   * Also the button's React key, so two actions of one banner must not share a label.
   */
  label: string;
  run: () => void | Promise<void>;
}

/** The first one is what to do next. */
function actionsOf(
  { platform, status }: UpdateBannerRecord,
  { handleAndroidDownload, dismiss }: UpdatesState,
): BannerAction[] {
  const close = { label: "Закрыть", run: dismiss };
  if (platform === "desktop") {
    // A ready update offers the restart alone and can't be closed; any other desktop status gets
    // the retry and the close button.
    return status === "ready"
      ? [{ label: "Перезапустить", run: handleDesktopInstall }]
      : [{ label: "Повторить", run: handleDesktopRetry }, close];
  }
  switch (status) {
    // "Позже" does the same as the close button of the other states, under a label that suits an
    // offer.
    case "available":
      return [
        { label: "Скачать и установить", run: handleAndroidDownload },
        { label: "Позже", run: dismiss },
      ];
    case "error":
      // The retry is the same download as the first attempt.
      return [{ label: "Повторить", run: handleAndroidDownload }, close];
    default:
      // The update is being downloaded or installed.
      return [];
  }
}
