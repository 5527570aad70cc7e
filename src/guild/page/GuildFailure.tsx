/*
 * Shows the guild store's error with a way back to the list and, where a guild is named, a button
 * that loads it again. A successful reload reaches the page through the store, not through this
 * component.
 */
import { useState } from "react";
import { Link } from "react-router";
import { useStore } from "zustand";
import { pressOnce } from "../../ui/pressOnce";
import { DeadEnd } from "../../ui/states/DeadEnd";
import { useGuildPage } from "./guildPageContext";

/** In place of a guild that can't be shown. */
export function GuildFailure() {
  const { guild } = useGuildPage();
  const error = useStore(guild, (state) => state.error);
  const [isTrying, setTrying] = useState(false);
  // Without an id there is nothing to reload, so the title changes and the retry button is left
  // out.
  const isNamed = useStore(guild, ({ guildId }) => guildId !== null);
  async function tryAgain(): Promise<void> {
    setTrying(true);
    await guild.getState().refreshGuild();
    setTrying(false);
  }
  return (
    <DeadEnd title={isNamed ? "Сервер недоступен" : "Сервер не найден."} text={error}>
      <Link className="btn" to="/guilds">
        К серверам
      </Link>
      {isNamed && (
        <button type="button" className="btn-ghost" {...pressOnce(() => void tryAgain(), isTrying)}>
          Повторить
        </button>
      )}
    </DeadEnd>
  );
}
