import { useStore } from "zustand";
import { useCapabilities, useOpenGuild, useServerSettings } from "../serverSettings";
import { hasGeneralChanges } from "./generalFields";
import { useGeneralForm } from "./useGeneralForm";

/** Saves the tab. */
export function GeneralActions() {
  const { fields, edits, save, disabled } = useGeneralForm();
  const guild = useOpenGuild((page) => page.guild);
  const capabilities = useCapabilities();
  const isSaving = useStore(useServerSettings().steps, ({ running }) => running.has("general"));
  const hasChanges = hasGeneralChanges(guild, edits, capabilities);
  const lacksCategory = fields.isPublic && !fields.publicCategory.trim();
  return (
    <>
      <button
        type="button"
        className="btn"
        disabled={disabled || !hasChanges || lacksCategory}
        aria-busy={isSaving}
        onClick={() => void save()}
      >
        Сохранить изменения
      </button>
      {!hasChanges && <span className="is-settled">Нет изменений</span>}
    </>
  );
}
