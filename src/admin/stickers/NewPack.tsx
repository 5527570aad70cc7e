/*
 * Draws the form that creates a sticker pack. The typed name lives in the stickers store, not in
 * the component, and createPack takes it from there when the form is submitted.
 */
import { useStore } from "zustand";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useAdminPanel } from "../panel/adminPanelContext";

export function NewPack() {
  const { stickers } = useAdminPanel();
  const { newPack, packs, running, createPack } = useStore(stickers);
  // The list of packs is a store of its own inside the stickers store, so it needs its own
  // subscription. While a read is running the hint stays away, since an empty list proves nothing
  // yet.
  const hasNone = useStore(packs, ({ value, loading }) => value.length === 0 && !loading);
  return (
    <SettingsCard title="Создать стикер-пак">
      <Form busy={running.has("create")} onSubmit={createPack}>
        <TextField
          name="pack"
          label="Название пака"
          placeholder="Например: Реакции"
          value={newPack}
          onText={(name) => stickers.setState({ newPack: name })}
        />
        {hasNone && <p className="caption">Сначала создайте хотя бы один стикер-пак.</p>}
        <SubmitButton disabled={!newPack.trim()}>Создать пак</SubmitButton>
      </Form>
    </SettingsCard>
  );
}
