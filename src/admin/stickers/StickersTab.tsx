/*
 * Lays out the sticker tab: the two forms on top, the list of packs with their stickers below.
 * Packs and stickers are read separately and joined here by packEntries, so the list waits for
 * both and shows an error of either. The sections and forms get at the same store through the
 * panel's context.
 */
import { useMemo } from "react";
import { useStore } from "zustand";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { useAdminPanel } from "../panel/adminPanelContext";
import { useOpening } from "../panel/useOpening";
import { packEntries } from "./packEntries";
import { PackSection } from "./PackSection";
import { StickerUpload } from "./StickerUpload";
import "./stickers.css";

export function StickersTab() {
  // Taken without a subscription: load and the two nested stores stay the same objects, and what
  // changes inside them is followed by the two subscriptions below.
  const { load, ...lists } = useAdminPanel().stickers.getState();
  const packs = useStore(lists.packs);
  const stickers = useStore(lists.stickers);
  useOpening(load);
  // Grouping goes through all stickers once for each pack, so it is repeated only when one of the
  // two lists is replaced, not when just a loading flag changes.
  const entries = useMemo(
    () => packEntries(packs.value, stickers.value),
    [packs.value, stickers.value],
  );
  // An empty pack is an entry too, so the text for an empty list appears only when there are
  // neither packs nor stickers. Of two errors the one for stickers is shown.
  return (
    <div className="admin-scroll">
      <SettingsHeading title="Стикеры" />
      <div className="admin-columns">
        <NewPack />
        <StickerUpload />
      </div>
      <SettingsCard title="Список стикеров">
        <ListState
          loading={stickers.loading || packs.loading}
          error={stickers.error ?? packs.error}
          onRetry={load}
          isEmpty={entries.length === 0}
          empty="Стикеров пока нет."
        >
          {entries.map((entry) => (
            <PackSection key={entry.name} entry={entry} />
          ))}
        </ListState>
      </SettingsCard>
    </div>
  );
}

function NewPack() {
  const { stickers } = useAdminPanel();
  const { newPack, packs, running, createPack } = useStore(stickers);
  // Hidden while the packs are being read, so that the hint doesn't flash up before the first
  // reply.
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
