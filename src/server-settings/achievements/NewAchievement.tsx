/*
 * Draws the form for the next achievement, with its values in the store rather than in the
 * component, so they outlast it when it is unmounted. Title and icon are bound through the form
 * hook, description and colour write to the store directly. Submitting calls the store's create,
 * which reads the values from there and takes no arguments.
 */
import { useStore } from "zustand";
import { clampTextLength } from "../../core/api/textLimits";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextArea } from "../../ui/forms/TextArea";
import { TextField } from "../../ui/forms/TextField";
import { useForm } from "../../ui/forms/useForm";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useServerSettings } from "../serverSettings";

/**
 * Limits what the icon field lets in; create itself trims the icon but doesn't measure it.
 */
const ICON_MAX_LENGTH = 6;

export function NewAchievement() {
  // Renamed because useForm returns the current values under the name "form"; the store itself is
  // needed for the direct writes below.
  const { form: store, steps } = useServerSettings().achievements;
  const { form, field } = useForm(store);
  // Must be the very name under which create runs its step, or the form would never look busy.
  const isCreating = useStore(steps, ({ running }) => running.has("create"));
  return (
    <SettingsCard
      title="Новое достижение"
      note="Добавьте награду, которая станет символом вашего сервера."
    >
      <Form busy={isCreating} onSubmit={form.create}>
        <TextField
          {...field("title")}
          label="Название достижения"
          placeholder="Например, Голосовой герой"
          autoComplete="off"
        />
        <label className="field">
          Описание
          <TextArea
            name="description"
            rows={3}
            placeholder="Что нужно сделать"
            value={form.description}
            onChange={({ target }) => store.setState({ description: target.value })}
          />
        </label>
        <div className="server-achievement-look">
          <TextField
            {...field("icon")}
            label="Иконка"
            placeholder="🏆"
            autoComplete="off"
            fit={(text) => clampTextLength(text, ICON_MAX_LENGTH)}
          />
          <label className="field">
            Цвет
            <span className="server-color">
              <input
                type="color"
                value={form.color || "#4ad8c5"}
                onChange={({ target }) => store.setState({ color: target.value })}
              />
            </span>
          </label>
        </div>
        <SubmitButton disabled={!form.title.trim()}>
          {isCreating ? "Создаем..." : "Добавить"}
        </SubmitButton>
      </Form>
    </SettingsCard>
  );
}
