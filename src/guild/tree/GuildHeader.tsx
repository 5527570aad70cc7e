/*
 * Draws the top of the channel sidebar from the guild record: banner, avatar, name, official badge
 * and Coins. The menu's state is owned by the caller; the button here opens it and GuildMenu draws
 * it.
 */
import type { CSSProperties } from "react";
import { ChevronDown, Gem } from "lucide-react";
import { useStore } from "zustand";
import { formatAmount } from "../../core/amounts";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { GuildAvatar } from "../../ui/GuildAvatar";
import { IconButton } from "../../ui/IconButton";
import { OfficialBadge } from "../../ui/OfficialBadge";
import type { Menu } from "../../ui/menu/useMenu";
import { useGuildPage } from "../page/guildPageContext";
import { GuildMenu } from "./GuildMenu";
import "./GuildHeader.css";

/** The guild's banner, avatar and name, its Coins, and the way to its menu. */
export function GuildHeader({ menu }: { menu: Menu }) {
  const { guild } = useGuildPage();
  const record = useStore(guild, (state) => state.guild);
  // An empty name gets the same fallback as a record that is not there yet.
  const name = record?.name || "Сервер";
  // An empty banner falls through to bannerUrl, since || skips empty strings as well as null.
  const banner = resolveMediaUrl(record?.banner || record?.bannerUrl);
  // The address is quoted and its quotes escaped, so a bracket or quote in it cannot end the url()
  // early: a"b becomes url("a\"b"). Without a banner the variable is not set.
  const style = banner && ({ "--guild-banner": `url(${JSON.stringify(banner)})` } as CSSProperties);
  return (
    <header
      className={`guild-header ${banner ? "has-banner" : ""}`}
      style={style || undefined}
      title={name}
    >
      <GuildAvatar guild={record} alt={record?.name || "Guild"} />
      <div className="guild-header-text">
        <div className="guild-header-name">
          {record?.isOfficial && <OfficialBadge className="small" />}
          <h2 className="truncate" dir="auto">
            {name}
          </h2>
          <IconButton
            icon={ChevronDown}
            label="Server menu"
            className={menu.at ? "is-active" : ""}
            {...menu.button}
          />
        </div>
        <span className="guild-coins tabular" title="Баланс Coins сервера">
          <Gem aria-hidden size={14} strokeWidth={1.75} />
          {formatAmount(record?.coinsBalance)}
        </span>
      </div>
      <GuildMenu menu={menu} />
    </header>
  );
}
