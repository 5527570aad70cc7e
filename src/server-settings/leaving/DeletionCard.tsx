/*
 * Offers the end of the guild in a danger card. The button deletes nothing: it only marks the
 * question as asked in the `deletion` store, from which DeletionDialog draws itself.
 */
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useRights, useServerSettings } from "../serverSettings";

/** The end of the guild, in the general tab. */
export function DeletionCard() {
  const { deletion } = useServerSettings();
  // Others see the card too, with the button disabled and its title saying why.
  const isOwner = useRights((rights) => rights.isOwner);
  return (
    <SettingsCard
      isDanger
      title="Удаление сервера"
      note="Удаление сервера необратимо. Все каналы, сообщения и роли будут удалены."
      aside={
        <button
          type="button"
          className="btn-danger"
          title={isOwner ? "Удалить сервер" : "Только владелец может удалить сервер"}
          disabled={!isOwner}
          onClick={() => deletion.getState().ask()}
        >
          Удалить сервер
        </button>
      }
    />
  );
}
