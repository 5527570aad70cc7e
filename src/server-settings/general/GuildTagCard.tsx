/*
 * Edits the tag and its colour as part of the general form, or tells where to buy tags when the
 * guild has no right to them. What is typed is brought into form by normalizeTag and
 * normalizeTagColor, and waits in the form's edits for the common save.
 */
import { TextField } from "../../ui/forms/TextField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ColorField } from "../ColorField";
import { useCapabilities } from "../serverSettings";
import { normalizeTag, normalizeTagColor } from "./generalFields";
import { KeptWords } from "./KeptWords";
import { useGeneralForm } from "./useGeneralForm";

/**
 * Roomier than the seven characters of #A1B2C3: normalizeTagColor trims and may put a # in front,
 * but cuts nothing.
 */
const COLOR_MAX_LENGTH = 12;

/** The letters that members may wear in front of their names. */
export function GuildTagCard() {
  const { hasTags } = useCapabilities();
  const { fields, change, disabled } = useGeneralForm();
  // The form asks for the same right in isOpenTo, so an edited tag does not go out while the card
  // is closed.
  if (!hasTags) {
    return (
      <SettingsCard title="Теги сервера">
        <p className="muted">
          Доступ к тегам закрыт. Купите улучшение <b>«Доступ к тэгам сервера»</b> во вкладке{" "}
          <b>«Магазин»</b>.
        </p>
      </SettingsCard>
    );
  }
  // KeptWords stands under the tag alone: the colour is not among TEXT_FIELDS, so it is dropped
  // when the window closes.
  return (
    <SettingsCard title="Теги сервера">
      <div className="server-general-columns">
        <div className="grid gap-4">
          <TextField
            label="Тег сервера"
            name="tag"
            placeholder="TAG"
            autoComplete="off"
            disabled={disabled}
            value={fields.tag}
            fit={normalizeTag}
            onText={(tag) => change({ tag })}
          />
          <KeptWords field="tag" />
          <p className="caption">Отображается как префикс [ТЭГ] перед именем пользователя.</p>
        </div>
        <div className="grid gap-4">
          <ColorField
            label="Цвет тэга"
            name="tagColor"
            maxLength={COLOR_MAX_LENGTH}
            disabled={disabled}
            value={fields.tagColor}
            fit={normalizeTagColor}
            onPick={(tagColor) => change({ tagColor })}
            onText={(tagColor) => change({ tagColor })}
          />
          <p className="caption">
            Цвет применяется к префиксу тэга в списках участников и чатах сервера.
          </p>
        </div>
      </div>
    </SettingsCard>
  );
}
