import { createStore } from "zustand";
import type { StoreApi } from "zustand";

/** The guild's settings, which cover its page. */
export interface SettingsWindowState {
  readonly isOpen: boolean;
  /** They have been open since the guild was opened, and may hold a half-made change. */
  readonly wasOpened: boolean;
  /** How often the user has asked for the way out of the guild. The settings hold it, for every member. */
  readonly leaveRequests: number;
  readonly open: () => void;
  readonly openToLeave: () => void;
  readonly close: () => void;
  /** Another guild opens. */
  readonly forget: () => void;
}

const NEVER_OPENED = { isOpen: false, wasOpened: false, leaveRequests: 0 };

export function createSettingsWindow(): StoreApi<SettingsWindowState> {
  return createStore<SettingsWindowState>((set, get) => ({
    ...NEVER_OPENED,
    open: () => set({ isOpen: true, wasOpened: true }),
    openToLeave() {
      get().open();
      set(({ leaveRequests }) => ({ leaveRequests: leaveRequests + 1 }));
    },
    close: () => set({ isOpen: false }),
    forget: () => set(NEVER_OPENED),
  }));
}
