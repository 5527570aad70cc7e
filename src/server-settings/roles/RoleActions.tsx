/*
 * Offers to save or reset the changes to the selected role and tells whether there are any. The
 * state comes from useSelectedRole, the two actions from the roleEditor store.
 */
import { useStore } from "zustand";
import { pressOnce } from "../../ui/pressOnce";
import { useServerSettings } from "../serverSettings";
import { useSelectedRole } from "./useSelectedRole";

/** Saves the selected role, or leaves it as it was. */
export function RoleActions() {
  const { save, reset } = useStore(useServerSettings().roleEditor);
  // A lock stops saving but not resetting. The count of permissions goes through a Set, so a key
  // that the copy holds twice counts once.
  const { role, copy, hasChanges, isLocked, isBusy } = useSelectedRole();
  return (
    <>
      <button
        type="button"
        className="btn"
        disabled={!role || isLocked}
        {...pressOnce(() => void save(), isBusy, !hasChanges)}
      >
        Сохранить
      </button>
      <button
        type="button"
        className="btn-ghost"
        disabled={!role}
        {...pressOnce(reset, false, !hasChanges)}
      >
        Сбросить
      </button>
      <span className={`tabular ${hasChanges ? "" : "is-settled"}`}>
        {role &&
          `${hasChanges ? "Изменения не сохранены" : "Сохранено"} - ${new Set(copy.permissions).size} прав включено`}
      </span>
    </>
  );
}
