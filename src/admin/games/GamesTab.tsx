/*
 * Puts a form for a new game above the list of known ones and asks before a game is deleted. The
 * form's texts live in the games store, while the game waiting for confirmation is local state. A
 * card reports the wish to delete through `setAsked`, and the dialog then either removes the game
 * or drops the question.
 */
import { useCallback, useState } from "react";
import { useStore } from "zustand";
import type { RecognizedGame } from "../../core/records";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAdminPanel } from "../panel/adminPanelContext";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { GameCard } from "./GameCard";
import { GameInputs } from "./GameInputs";

export function GamesTab() {
  const store = useAdminPanel().games;
  // The `games` here is the inner store of the list, not the list itself; it gets its own
  // subscription below.
  const { games, error, name, exe, steamUrl, running, load, add, remove } = useStore(store);
  const [asked, setAsked] = useState<RecognizedGame | null>(null);
  useOpening(load);
  // React keeps `setAsked` the same between renders, so the empty dependency list can't go stale.
  const renderCard = useCallback(
    (game: RecognizedGame) => <GameCard game={game} onDelete={setAsked} />,
    [],
  );

  // The form is busy under key 0, which the store uses for a new game. `setState` merges what it
  // gets, so typing one field leaves the others alone.
  return (
    <>
      <SettingsHeading title="Игровая активность · Список игр" />
      <SettingsCard title="Добавить игру вручную">
        <ErrorText>{error}</ErrorText>
        <GameInputs
          fields={{ name, exe, steamUrl }}
          onType={store.setState}
          onSubmit={add}
          busy={running.has(0)}
        >
          Добавить
        </GameInputs>
      </SettingsCard>
      <SettingsHeading level={3} title="Добавленные игры" />
      <CardList
        list={useStore(games)}
        renderCard={renderCard}
        onRetry={load}
        empty="Список пока пуст."
        estimatedHeight={90}
      />
      {asked && (
        <ConfirmDialog
          title={`Удалить игру "${asked.name || asked.exe}"?`}
          action="Удалить"
          onConfirm={() => {
            // Closes the dialog first; `asked` in this closure still holds the game for the next
            // line.
            setAsked(null);
            void remove(asked);
          }}
          onClose={() => setAsked(null)}
        >
          Она пропадёт из списка распознаваемых игр.
        </ConfirmDialog>
      )}
    </>
  );
}
