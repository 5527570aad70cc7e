import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { tellThemeChanged, uiTheme } from "../../ui/theme";

export const THEME_OPTIONS = [
  { key: "dark", label: "Темный", color: "#07090f" },
  { key: "blue", label: "Стандартный синий", color: "#0b1428" },
  { key: "light", label: "Белый", color: "#f4f6fb" },
  { key: "gray", label: "Серый", color: "#262a34" },
] as const;

export interface ThemeChoice {
  /** As stored: it may name no option, and none is marked then. */
  readonly theme: string;
  readonly choose: (theme: string) => void;
  /** Stores the theme and lets every screen wear it. */
  readonly apply: () => void;
  /** Takes what another tab chooses, until the result is called. */
  readonly start: () => () => void;
}

export function createThemeChoice(): StoreApi<ThemeChoice> {
  return createStore<ThemeChoice>((set, get) => ({
    theme: uiTheme.read(),
    choose(theme) {
      if (theme === get().theme) return;
      set({ theme });
      get().apply();
    },
    apply() {
      const { theme } = get();
      uiTheme.write(theme);
      document.body.dataset.theme = theme;
      tellThemeChanged();
    },
    start: () => uiTheme.follow((theme) => set({ theme })),
  }));
}
