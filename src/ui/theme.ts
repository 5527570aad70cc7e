import { storedText } from "../core/storedPreference";

/** The chosen palette: "dark", "blue", "light" or "gray"; any other text shows the dark one. */
export const uiTheme = storedText("uiTheme", "dark");

/** Raised on the window by whoever has stored another theme. */
export const THEME_CHANGED_EVENT = "ui-theme-changed";

export function applyTheme(): void {
  document.body.dataset.theme = uiTheme.read();
}
