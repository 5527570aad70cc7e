import { formatAmount } from "../../core/amounts";
import type { Guild } from "../../core/records";

/** How many members of a guild are here. */
export function OnlineCount({ guild }: { guild: Guild }) {
  return (
    <span className="caption home-online">
      <span className="status-dot is-online" />
      {formatAmount(guild.onlineCount)} онлайн
    </span>
  );
}
