/*
 * Offers a search over guilds and shows what was found, with a confirmation before one is deleted.
 * The text of the search lives in the guilds store, which starts the search itself when typing
 * rests; submitting the form starts it at once. The guild waiting for confirmation is local state,
 * set by a card and cleared by the dialog.
 */
import { useCallback, useState } from "react";
import type { FormEvent } from "react";
import { useStore } from "zustand";
import { shownName } from "../../core/people/shownName";
import type { AdminGuild } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAdminPanel } from "../panel/adminPanelContext";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { GuildCard } from "./GuildCard";
import type { GuildsState } from "./guildsStore";

export function GuildsTab() {
  const store = useAdminPanel().guilds;
  const { query, error } = useSlice(store, shown);
  // `found` is a store inside the store: the list is subscribed to separately, and the actions
  // stay the same for the store's lifetime.
  const { found, load, type, deleteGuild } = store.getState();
  const [asked, setAsked] = useState<AdminGuild | null>(null);
  useOpening(load);
  // `setAsked` keeps its identity between renders, so one function serves them all.
  const renderCard = useCallback(
    (guild: AdminGuild) => <GuildCard guild={guild} onDelete={setAsked} />,
    [],
  );

  function submit(event: FormEvent): void {
    // Without this the browser would send the form and load the page anew, losing the panel's
    // state.
    event.preventDefault();
    // Any search still waiting for the pause is cancelled by `load`, so pressing the button right
    // after typing doesn't search twice.
    void load();
  }

  return (
    <>
      <SettingsHeading title="Серверы" />
      <form className="admin-line" onSubmit={submit}>
        <SearchField
          className="admin-line-field"
          label="Поиск по названию или ID"
          value={query}
          onSearch={type}
        />
        <button type="submit" className="btn-ghost">
          Искать
        </button>
      </form>
      <ErrorText>{error}</ErrorText>
      <CardList
        list={useStore(found)}
        renderCard={renderCard}
        onRetry={load}
        empty="Ничего не найдено."
        estimatedHeight={130}
      />
      {asked && (
        <ConfirmDialog
          title={asked.name ? `Удалить сервер “${shownName(asked.name)}”?` : "Удалить сервер?"}
          action="Удалить"
          onConfirm={() => {
            setAsked(null);
            // Works with the guild from this render, although the state was cleared a line above.
            void deleteGuild(asked.id);
          }}
          onClose={() => setAsked(null)}
        >
          Это действие необратимо.
        </ConfirmDialog>
      )}
    </>
  );
}

/**
 * Picks what this component draws from; `running` is left out because each card reads its own.
 */
const shown = ({ query, error }: GuildsState) => ({ query, error });
