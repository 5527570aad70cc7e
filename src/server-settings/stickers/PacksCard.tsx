/*
 * Lists the guild's sticker packs with the number of stickers in each, and creates new ones.
 * Pressing a pack writes it into the shared sticker form, which makes it the choice in the upload
 * card as well. A newly created pack becomes the choice too, unless another was picked while the
 * request ran.
 */
import { useStore } from "zustand";
import { chosenPack } from "../../core/stickerPacks";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { useForm } from "../../ui/forms/useForm";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { useShownReading } from "../../ui/useShownReading";
import { isKnown, knownCount } from "../knownCount";
import { useRights, useServerSettings } from "../serverSettings";

export function PacksCard() {
  const shelf = useServerSettings().stickers;
  const reading = useShownReading(shelf.packs);
  const { value: packs, loading, error, load } = reading;
  // This is the same store the upload card uses, so the typed name and the chosen pack outlive
  // either card's rendering.
  const { form, field } = useForm(shelf.form);
  // The key createPack runs under; an upload or a deletion doesn't make this form busy.
  const isCreating = useStore(shelf.steps, ({ running }) => running.has("pack"));
  const canManage = useRights((rights) => rights.canManageStickers);
  const stickers = useStore(shelf.stickers);
  // Matches the exact pack name: of three stickers, two with this packName give 2. Before the
  // stickers are read their list is empty, and a 0 would be wrong, hence the dots.
  const countIn = (pack: string): number | "…" =>
    isKnown(stickers) ? stickers.value.filter(({ packName }) => packName === pack).length : "…";
  // Worked out from the current packs on each render, since form.pack may name one that is no
  // longer listed. The upload card does the same, so both mark the same pack.
  const chosen = chosenPack(packs, form.pack);
  return (
    <SettingsCard
      title="Стикер-паки"
      note="Создайте стикер-пак, чтобы распределять стикеры по категориям."
      aside={`Всего: ${knownCount(reading)}`}
    >
      <Form busy={isCreating} onSubmit={form.createPack}>
        <div className="server-new-pack">
          <TextField
            {...field("newPack")}
            label="Название пака"
            placeholder="Например: Реакции"
            autoComplete="off"
            disabled={!canManage}
          />
          <SubmitButton disabled={!canManage || !form.newPack.trim()}>
            {isCreating ? "Создание..." : "Создать пак"}
          </SubmitButton>
        </div>
      </Form>
      <ListState
        loading={loading}
        error={error}
        onRetry={() => void load()}
        isEmpty={packs.length === 0}
        empty="Пока нет стикер-паков. Создайте первый, чтобы начать загрузку."
      >
        <ul className="server-packs">
          {packs.map(({ name }) => (
            <li key={name}>
              <button
                type="button"
                className={`server-pack ${name === chosen ? "is-active" : ""}`}
                aria-pressed={name === chosen}
                onClick={() => shelf.form.setState({ pack: name })}
              >
                <span className="truncate">{name}</span>
                <span className="tabular">{countIn(name)} шт.</span>
              </button>
            </li>
          ))}
        </ul>
      </ListState>
    </SettingsCard>
  );
}
