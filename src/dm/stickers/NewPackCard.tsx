/*
 * A form with one field that names a new pack and hands it to createPack. The text lives in the
 * work store, not in the component, so createPack takes no argument and can empty the field itself
 * once the pack is made.
 */
import { useStore } from "zustand";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { HomeCard } from "../sections/HomeCard";
import type { StickerCollection } from "./stickerCollection";

export function NewPackCard({ collection: { work } }: { collection: StickerCollection }) {
  const { newPack, busy, createPack } = useStore(work);
  return (
    <HomeCard title="Создать стикер-пак">
      <Form busy={busy} onSubmit={createPack}>
        <div className="dm-line">
          <input
            placeholder="Название набора"
            aria-label="Название набора"
            autoComplete="off"
            value={newPack}
            onChange={({ target }) => work.setState({ newPack: target.value })}
          />
          <SubmitButton disabled={!newPack.trim()}>Создать</SubmitButton>
        </div>
      </Form>
    </HomeCard>
  );
}
