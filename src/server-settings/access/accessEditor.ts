import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { EVERYONE } from "../../core/guilds/roleRank";
import type { Id, Role } from "../../core/records";
import type { RoleList } from "../roles/roleList";
import type { SettingsDependencies } from "../settingsDependencies";
import type { AccessItem } from "./accessItem";
import { createOverrideSheet } from "./overrideSheet";
import type { OverrideSheet } from "./overrideSheet";

/** Which channel or category is open, and which role in it. */
export interface AccessEditor {
  readonly itemKey: string | null;
  /** What roles may do in the open one. */
  readonly sheet: StoreApi<OverrideSheet> | null;
  /** Once another role was chosen than the one that everybody has. */
  readonly roleId: Id | null;
  /** The former one goes on saving by itself. */
  readonly select: (item: AccessItem) => void;
  /**
   * The first one opens by itself, but none takes the place of one that was deleted: presses are saved at once,
   * and the next one would be about something else than it was meant for.
   */
  readonly offer: (items: readonly AccessItem[]) => void;
  /** Nobody waits for what was changed last: it is saved at once. */
  readonly leave: () => void;
}

interface Dependencies extends SettingsDependencies {
  roles: StoreApi<RoleList>;
}

export function createAccessEditor(dependencies: Dependencies): StoreApi<AccessEditor> {
  /** Those with changes that are not saved yet, to be found again by whoever comes back. */
  const sheets = new Map<string, StoreApi<OverrideSheet>>();

  return createStore<AccessEditor>((set, get) => ({
    itemKey: null,
    sheet: null,
    roleId: null,

    select(item) {
      if (item.key === get().itemKey) return;
      get().leave();
      const kept = sheets.get(item.key);
      const sheet = kept?.getState().isDirty ? kept : createOverrideSheet(item, dependencies);
      sheets.set(item.key, sheet);
      set({ itemKey: item.key, sheet });
    },
    offer(items) {
      if (get().itemKey === null && items[0]) get().select(items[0]);
    },
    leave() {
      const sheet = get().sheet?.getState();
      sheet?.closeQuestion();
      void sheet?.save();
    },
  }));
}

/** "@everyone" until another one is chosen; none once that was deleted, for the same reason. */
export function openRoleOf(roles: readonly Role[], roleId: Id | null): Role | undefined {
  if (roleId !== null) return roles.find(({ id }) => id === roleId);
  return roles.find(({ name }) => name === EVERYONE) ?? roles[0];
}
