/*
 * Shows one guild with its badges, owner, number of members and visibility, and two buttons.
 * Switching the official mark goes straight to the guilds store, while deletion is only reported
 * to the parent, which asks before it acts. Both buttons follow the same busy flag, taken from the
 * store by the guild's id.
 */
import { shownName } from "../../core/people/shownName";
import type { AdminGuild } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { OfficialBadge } from "../../ui/OfficialBadge";
import { pressOnce } from "../../ui/pressOnce";
import { useAdminPanel } from "../panel/adminPanelContext";
import { personWithId } from "../panel/personWithId";

interface Props {
  guild: AdminGuild;
  /**
   * Called on the press; the card itself removes nothing.
   */
  onDelete: (guild: AdminGuild) => void;
}

export function GuildCard({ guild, onDelete }: Props) {
  const { guilds } = useAdminPanel();
  // One set covers both kinds of change, so a running deletion also holds back the switch of the
  // official mark, and the other way round. Other guilds are not affected.
  const busy = useSlice(guilds, ({ running }) => running.has(guild.id));
  const { isOfficial, owner, tag } = guild;
  // A missing member count is shown as 0, and the tag appears only when there is one.
  return (
    <article className="panel admin-card">
      <header className="admin-card-head">
        {isOfficial && <OfficialBadge className="small" />}
        <h3 className="truncate" dir="auto">
          {shownName(guild.name)}
        </h3>
        {guild.isPro && <span className="admin-mark">PRO</span>}
        <span className="admin-card-id">#{guild.id}</span>
      </header>
      <p className="admin-guild-facts">
        <span>Владелец: {personWithId(owner)}</span>
        <span>Участников: {guild.memberCount ?? 0}</span>
        <span>{guild.isPublic ? "Публичный" : "Приватный"}</span>
        {tag && <span>ТЭГ: {tag}</span>}
      </p>
      <div className="admin-line">
        <button
          type="button"
          className="btn-ghost btn-small"
          {...pressOnce(() => void guilds.getState().toggleOfficial(guild), busy)}
        >
          {isOfficial ? "Снять официальный" : "Сделать официальным"}
        </button>
        <button
          type="button"
          className="btn-danger btn-small"
          {...pressOnce(() => onDelete(guild), busy)}
          aria-busy={false}
        >
          Удалить сервер
        </button>
      </div>
    </article>
  );
}
