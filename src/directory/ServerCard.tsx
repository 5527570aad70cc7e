import { resolveMediaUrl } from "../core/people/mediaUrl";
import { guildImageOf } from "../core/recordFields";
import { formatAmount } from "../core/amounts";
import type { Guild } from "../core/records";
import { GuildAvatar } from "../ui/GuildAvatar";
import { OfficialBadge } from "../ui/OfficialBadge";
import { shortDescription } from "./shortDescription";

interface Props {
  guild: Guild;
  /** Something that began with a press on it is still under way. */
  busy?: boolean;
  onClick: () => void;
}

/** A guild as it introduces itself. */
export function ServerCard({ guild, busy = false, onClick }: Props) {
  const banner = resolveMediaUrl(guild.banner || guild.bannerUrl);
  const picture = banner || resolveMediaUrl(guildImageOf(guild));
  return (
    <button
      type="button"
      className="server-card"
      aria-busy={busy}
      aria-disabled={busy || undefined}
      onClick={onClick}
    >
      <span className={`server-card-banner ${banner ? "" : "is-blurred"}`}>
        {picture && <img src={picture} alt="" loading="lazy" />}
        {guild.isPro && <b className="server-card-pro">PRO</b>}
      </span>
      <GuildAvatar guild={guild} />
      <span className="server-card-name">
        <b className="truncate">{guild.name}</b>
        {guild.isOfficial && <OfficialBadge className="small" />}
      </span>
      <span className="caption">{formatAmount(guild.memberCount)} участников</span>
      <span className="server-card-description">{shortDescription(guild.description)}</span>
    </button>
  );
}
