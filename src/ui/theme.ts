import { storedText } from "../core/storedPreference";
import { windowEvent } from "../core/windowEvent";

/**
 * The chosen palette: "dark", "blue", "light" or "gray"; any other text shows the dark one. The page's skeleton sets it
 * before the first paint, by the same rule.
 */
export const uiTheme = storedText("uiTheme", "dark");

/** By whoever has stored another theme. */
export const [tellThemeChanged, onThemeChanged] = windowEvent("ui-theme-changed");

export function applyTheme(): void {
  document.body.dataset.theme = uiTheme.read();
}
