/*
 * Draws one button per theme option and marks the one whose key equals the stored theme.
 */
import type { CSSProperties } from "react";
import { useStore } from "zustand";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useAccountSettings } from "../accountSettings";
import { THEME_OPTIONS } from "./themeChoice";
import "./appearance.css";

/** The colours of the whole client. */
export function AppearanceSection() {
  // There is no save step: choose stores the theme, sets it on the body and announces it at once.
  // Pressing the marked theme does nothing, as choose returns early when the key is unchanged.
  const { theme, choose } = useStore(useAccountSettings().theme);
  return (
    <SettingsCard title="Тема интерфейса">
      <div className="account-themes">
        {THEME_OPTIONS.map(({ key, label, color }) => (
          <button
            key={key}
            type="button"
            className={`account-theme ${key === theme ? "is-active" : ""}`}
            aria-pressed={key === theme}
            onClick={() => choose(key)}
          >
            <span
              className={`account-theme-swatch ${key === "light" ? "is-light" : ""}`}
              style={{ "--swatch": color } as CSSProperties}
              aria-hidden
            />
            {label}
          </button>
        ))}
      </div>
    </SettingsCard>
  );
}
