import { Link } from "react-router";
import { useStore } from "zustand";
import { DeadEnd } from "../../ui/states/DeadEnd";
import { useGuildPage } from "./guildPageContext";

/** In place of a guild that can't be shown, or in which something was refused. */
export function GuildFailure() {
  const { guild } = useGuildPage();
  const error = useStore(guild, (state) => state.error);
  const isKnown = useStore(guild, (state) => state.guild !== null);
  const isNamed = useStore(guild, ({ guildId }) => guildId !== null);
  const { setError, refreshGuild } = guild.getState();
  if (isKnown) {
    return (
      <DeadEnd title="Не получилось" text={error}>
        <button type="button" className="btn" onClick={() => setError(null)}>
          Вернуться на сервер
        </button>
      </DeadEnd>
    );
  }
  return (
    <DeadEnd title={isNamed ? "Сервер недоступен" : "Сервер не найден."} text={error}>
      <Link className="btn" to="/guilds">
        К серверам
      </Link>
      {isNamed && (
        <button type="button" className="btn btn-ghost" onClick={() => void refreshGuild()}>
          Повторить
        </button>
      )}
    </DeadEnd>
  );
}
