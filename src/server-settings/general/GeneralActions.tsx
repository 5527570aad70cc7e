/*
 * Offers saving and resetting for the general settings, and says so when there is nothing to save.
 * The edits are held against the guild's record and its capabilities to find out whether anything
 * has changed.
 */
import { useStore } from "zustand";
import { pressOnce } from "../../ui/pressOnce";
import { useCapabilities, useOpenGuild, useServerSettings } from "../serverSettings";
import { hasGeneralChanges } from "./generalFields";
import { useGeneralForm } from "./useGeneralForm";

/** Saves the tab. */
export function GeneralActions() {
  const { fields, edits, save, reset, disabled } = useGeneralForm();
  const guild = useOpenGuild((page) => page.guild);
  const capabilities = useCapabilities();
  const isSaving = useStore(useServerSettings().steps, ({ running }) => running.has("general"));
  const hasChanges = hasGeneralChanges(guild, edits, capabilities);
  // Only a public server needs a category, and blanks do not count as one.
  const lacksCategory = fields.isPublic && !fields.publicCategory.trim();
  // A missing category disables the save button outright, while a running save and the lack of
  // changes are handed to pressOnce. Resetting is offered only when there is something to drop.
  return (
    <>
      <button
        type="button"
        className="btn"
        disabled={disabled || lacksCategory}
        {...pressOnce(() => void save(), isSaving, !hasChanges)}
      >
        Сохранить изменения
      </button>
      {hasChanges && (
        <button type="button" className="btn-ghost" onClick={reset}>
          Сбросить
        </button>
      )}
      {!hasChanges && <span className="is-settled">Нет изменений</span>}
    </>
  );
}
