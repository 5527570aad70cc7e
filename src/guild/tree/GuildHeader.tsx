import type { CSSProperties } from "react";
import { ChevronDown, Gem } from "lucide-react";
import { useStore } from "zustand";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { guildImageOf } from "../../core/recordFields";
import { Avatar } from "../../ui/Avatar";
import { OfficialBadge } from "../../ui/OfficialBadge";
import type { Menu } from "../../ui/menu/useMenu";
import { useGuildPage } from "../page/guildPageContext";
import { GuildMenu } from "./GuildMenu";
import "./GuildHeader.css";

/** The guild's banner, avatar and name, its Coins, and the way to its menu. */
export function GuildHeader({ menu }: { menu: Menu }) {
  const { guild } = useGuildPage();
  const record = useStore(guild, (state) => state.guild);
  const name = record?.name || "Сервер";
  const banner = resolveMediaUrl(record?.banner || record?.bannerUrl);
  const frame = (record?.avatarFrame || record?.storeActiveAvatarFrame || "").trim();
  const style = banner && ({ "--guild-banner": `url(${JSON.stringify(banner)})` } as CSSProperties);
  return (
    <header
      className={`guild-header ${banner ? "has-banner" : ""}`}
      style={style || undefined}
      title={name}
    >
      <span className={`guild-avatar-frame ${frame && `is-${frame}`}`}>
        <Avatar
          className="is-guild"
          image={record && guildImageOf(record)}
          fallback={initialsOf(record?.name)}
          alt={record?.name || "Guild"}
        />
      </span>
      <div className="guild-header-text">
        <div className="guild-header-name">
          {record?.isOfficial && <OfficialBadge className="small" />}
          <h2 className="truncate">{name}</h2>
          <button
            {...menu.button}
            className={`btn-icon ${menu.at ? "is-active" : ""}`}
            title="Server menu"
            aria-label="Server menu"
          >
            <ChevronDown aria-hidden size={18} strokeWidth={1.75} />
          </button>
        </div>
        <span className="guild-coins tabular" title="Баланс Coins сервера">
          <Gem aria-hidden size={14} strokeWidth={1.75} />
          {formatCoins(record?.coinsBalance)}
        </span>
      </div>
      <GuildMenu menu={menu} />
    </header>
  );
}

function initialsOf(name: string | null | undefined): string {
  return (name ?? "").slice(0, 2).toUpperCase() || "SV";
}

function formatCoins(amount: number | null | undefined): string {
  return (Number(amount) || 0).toLocaleString("ru-RU");
}
