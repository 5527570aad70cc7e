/*
 * Draws a guild as one large button. A banner in the guild's record is used at once; otherwise the
 * card asks the shared banner store when it comes near the view, and draws again once that store
 * knows one. Until then the guild's own image takes the place, marked `is-blurred`.
 */
import { useEffect, useRef } from "react";
import type { RefObject } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { resolveMediaUrl } from "../core/people/mediaUrl";
import { guildImageOf, memberCountOf } from "../core/recordFields";
import { formatAmount } from "../core/amounts";
import type { Guild, Path } from "../core/records";
import { GuildAvatar } from "../ui/GuildAvatar";
import { OfficialBadge } from "../ui/OfficialBadge";
import { useNearView } from "../ui/useNearView";
import type { GuildBanners } from "./guildBanners";
import { shortDescription } from "./shortDescription";

interface Props {
  guild: Guild;
  banners: StoreApi<GuildBanners>;
  /** Something that began with a press on it is still under way. */
  busy?: boolean;
  onClick: () => void;
}

/** A guild as it introduces itself. */
export function ServerCard({ guild, banners, busy = false, onClick }: Props) {
  const cardRef = useRef<HTMLButtonElement>(null);
  const banner = resolveMediaUrl(useBanner(guild, banners, cardRef));
  const picture = banner || resolveMediaUrl(guildImageOf(guild));
  // While busy the button is marked `aria-disabled` but not disabled, so it keeps the focus and a
  // press still reaches `onClick`; the directory's `join` answers such a second call with false.
  return (
    <button
      ref={cardRef}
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
        <b className="truncate" dir="auto">
          {guild.name}
        </b>
        {guild.isOfficial && <OfficialBadge className="small" />}
      </span>
      <span className="caption">{formatAmount(memberCountOf(guild))} участников</span>
      <span className="server-card-description">{shortDescription(guild.description)}</span>
    </button>
  );
}

/** One that the list leaves out is looked for when its card comes into view. */
function useBanner(
  guild: Guild,
  banners: StoreApi<GuildBanners>,
  cardRef: RefObject<HTMLElement | null>,
): Path | null | undefined {
  const listed = guild.banner || guild.bannerUrl;
  // The hook stands left of `&&` so that it runs at every render; behind `!listed` it would be
  // skipped for some guilds, which React's rules of hooks forbid.
  const isWanted = useNearView(cardRef) && !listed;
  useEffect(() => {
    if (isWanted) void banners.getState().lookFor(guild.id);
  }, [isWanted, banners, guild.id]);
  // Selects this guild's entry alone, so a banner found for another card does not draw this one
  // again.
  const found = useStore(banners, ({ known }) => known.get(guild.id));
  return listed || found;
}
