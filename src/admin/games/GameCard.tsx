/*
 * Draws one recognised game, either as a row with its name, process, link and status or, while it
 * is the edited entry, as a form. The games store decides which: pressing the edit button puts the
 * entry there, typing changes it there, and cancelling clears it. Deletion is handed to the
 * parent, which asks for a confirmation first.
 */
import type { RecognizedGame } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { pressOnce } from "../../ui/pressOnce";
import { useAdminPanel } from "../panel/adminPanelContext";
import { WrittenText } from "../../messages/links/WrittenText";
import { GameInputs } from "./GameInputs";

interface Props {
  game: RecognizedGame;
  onDelete: (game: RecognizedGame) => void;
}

export function GameCard({ game, onDelete }: Props) {
  const { games } = useAdminPanel();
  // Null for a card whose game is not being edited, so typing in one form leaves this value as it
  // was in the other cards. With game 2 edited, card 1 gets null and card 2 the typed fields.
  const edited = useSlice(games, (state) => (state.edited?.id === game.id ? state.edited : null));
  const busy = useSlice(games, ({ running }) => running.has(game.id));
  // The store sets these actions once, when it is created, so they need no subscription.
  const { edit, typeEdited, save } = games.getState();
  if (edited) {
    return (
      <article className="panel admin-card">
        <GameInputs
          fields={edited}
          onType={typeEdited}
          onSubmit={save}
          busy={busy}
          aside={
            <button type="button" className="btn-ghost" onClick={() => edit(null)}>
              Отмена
            </button>
          }
        >
          Сохранить
        </GameInputs>
      </article>
    );
  }
  return (
    <article className="panel admin-card admin-game">
      <div className="grow">
        <h3 className="truncate">{game.name}</h3>
        <p className="caption truncate">{game.exe}</p>
        {game.steamUrl && (
          <p className="caption truncate">
            Steam: <WrittenText text={game.steamUrl} />
          </p>
        )}
      </div>
      <span className="caption">Статус: {game.active ? "активна" : "отключена"}</span>
      <button type="button" className="btn-ghost btn-small" onClick={() => edit(game)}>
        Редактировать
      </button>
      <button
        type="button"
        className="btn-danger btn-small"
        {...pressOnce(() => onDelete(game), busy)}
      >
        Удалить
      </button>
    </article>
  );
}
