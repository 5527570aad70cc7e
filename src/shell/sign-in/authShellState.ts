import { desktopShell } from "../../core/desktopShell";
import { applyTheme } from "../../ui/theme";

/** Tells the stylesheet the stored theme and whether a title bar of our own stands on top. */
export function applyAuthShellState(): void {
  applyTheme();
  document.body.dataset.desktop = String(Boolean(desktopShell()?.isDesktop));
}
