import { createStore, type StoreApi } from "zustand";
import { buildHudSignature, type CallHud, type CallOwner } from "./callHud";

export interface CallUiContextValue {
  readonly hud: CallHud | null;
  /** A record that shows the same as the current one is dropped, its operations included. */
  readonly setHud: (next: CallHud | null | ((current: CallHud | null) => CallHud | null)) => void;
  /** With an owner only that owner's record goes: one session never withdraws the other's. */
  readonly clearHud: (owner?: CallOwner) => void;
}

export type CallUiStore = StoreApi<CallUiContextValue>;

/** A guild's voice room also has its record here, and is no call. */
export function isInDmCall({ hud }: Pick<CallUiContextValue, "hud">): boolean {
  return hud?.owner === "dm";
}

export function createCallUiStore(): CallUiStore {
  return createStore<CallUiContextValue>((set, get) => {
    let acceptedSignature = "";

    const replaceHud = (hud: CallHud | null): void => {
      const signature = buildHudSignature(hud);
      if (hud && signature === acceptedSignature) {
        return;
      }
      acceptedSignature = signature;
      set({ hud });
    };

    return {
      hud: null,
      setHud: (next) => replaceHud((typeof next === "function" ? next(get().hud) : next) ?? null),
      clearHud(owner) {
        const { hud } = get();
        if (hud && (!owner || owner === hud.owner)) {
          replaceHud(null);
        }
      },
    };
  });
}
