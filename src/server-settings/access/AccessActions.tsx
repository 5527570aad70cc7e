/*
 * Draws a save button and a status line for the channel or category whose permissions are open.
 * Without an open sheet there is nothing to draw. The sheet's own store gives the status and takes
 * the save, so both follow another sheet as soon as the editor has one.
 */
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { pressOnce } from "../../ui/pressOnce";
import { useRights, useServerSettings } from "../serverSettings";
import type { OverrideSheet } from "./overrideSheet";

/** Tells how the saving goes, which nobody has to ask for. */
export function AccessActions() {
  const sheet = useStore(useServerSettings().access, (editor) => editor.sheet);
  return sheet && <SheetActions sheet={sheet} />;
}

const STATUS_TEXTS = {
  saving: "Сохранение...",
  error: "Ошибка сохранения",
  saved: "Изменения сохранены",
};

/**
 * A component of its own, because useStore needs a store and a hook can't be skipped while the
 * sheet is null.
 */
function SheetActions({ sheet }: { sheet: StoreApi<OverrideSheet> }) {
  const { status, isDirty, save } = useStore(sheet);
  const canManage = useRights((rights) => rights.canManageChannels);
  return (
    <>
      <button
        type="button"
        className="btn"
        disabled={!canManage}
        {...pressOnce(() => void save(), false, !isDirty)}
      >
        Сохранить
      </button>
      <output className={status === "saved" && !isDirty ? "is-settled" : undefined}>
        {STATUS_TEXTS[status]}
      </output>
    </>
  );
}
