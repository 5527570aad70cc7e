/*
 * Draws one of the user's own guilds as a head that can be pressed, and below it, while expanded,
 * the ways into the guild. Which card is expanded is decided by the parent; the card only reports
 * the press. The voice rooms are read when their menu is opened, not with the card, and picking
 * one navigates to the address that `pickVoiceChannel` gives.
 */
import { ArrowRight, ChevronDown, Mic, Settings, Volume2 } from "lucide-react";
import { useState } from "react";
import type { CSSProperties } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { formatAmount } from "../../core/amounts";
import { getChannelsByGuild } from "../../core/api/channels";
import { createReading } from "../../core/api/reading";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { memberCountOf } from "../../core/recordFields";
import type { Channel, Guild, Id } from "../../core/records";
import { pickVoiceChannel } from "../../guild-voice/pendingVoiceJoin";
import { IconButton } from "../../ui/IconButton";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { useMenu } from "../../ui/menu/useMenu";
import { OfficialBadge } from "../../ui/OfficialBadge";

interface Props {
  guild: Guild;
  isExpanded: boolean;
  /**
   * Called at every press of the head, also when the card is already expanded: the card has no way
   * to fold itself.
   */
  onExpand: () => void;
}

/** One of the user's own guilds; expanded, it leads into it, to its settings and its voice rooms. */
export function OwnServerCard({ guild, isExpanded, onExpand }: Props) {
  // `||` and not `??`, so that an empty `banner` gives way to `bannerUrl` too.
  const banner = resolveMediaUrl(guild.banner || guild.bannerUrl);
  // The address is quoted and escaped for CSS: without quotes, a bracket or a space in a name such
  // as `a (1).png` would break the `url()`. The picture reaches the stylesheet through a custom
  // property.
  const style = banner && ({ "--home-banner": `url(${JSON.stringify(banner)})` } as CSSProperties);
  return (
    <article className="home-own">
      <button
        type="button"
        className={`home-own-head ${banner ? "has-banner" : ""}`}
        style={style || undefined}
        aria-expanded={isExpanded}
        onClick={onExpand}
      >
        <span className="row-text">
          <span className="home-server-name">
            <b className="row-title">{guild.name}</b>
            {guild.isOfficial && <OfficialBadge className="small" />}
          </span>
          <span className="caption home-online">
            <span className="status-dot is-online" />
            Онлайн: {formatAmount(guild.onlineCount)} • Всего: {formatAmount(memberCountOf(guild))}
          </span>
        </span>
        <ChevronDown aria-hidden size={18} strokeWidth={1.75} />
      </button>
      {isExpanded && <Ways guildId={guild.id} />}
    </article>
  );
}

/**
 * Mounted only while the card is expanded, so folding it also drops the voice channels that were
 * read.
 */
function Ways({ guildId }: { guildId: Id }) {
  const navigate = useNavigate();
  return (
    <div className="home-own-ways">
      <button
        type="button"
        className="btn btn-small grow"
        onClick={() => void navigate(`/guilds/${guildId}`)}
      >
        Войти
        <ArrowRight aria-hidden size={16} strokeWidth={2} />
      </button>
      <IconButton
        icon={Settings}
        label="Настройки сервера"
        onClick={() => void navigate(`/guilds/${guildId}?settings=1`)}
      />
      <VoiceRooms guildId={guildId} />
    </div>
  );
}

/** The way straight into one of the guild's voice rooms. */
function VoiceRooms({ guildId }: { guildId: Id }) {
  // The initializer runs once for each mount, so the reading keeps the guild it began with and
  // lives through every render. A change of `guildId` alone would not be noticed; the list of
  // cards is keyed by guild id, which gives each guild a mount of its own.
  const [reading] = useState(() => createVoiceChannels(guildId));
  const { value: channels, isLoaded, error, load } = useStore(reading);
  const menu = useMenu();
  const navigate = useNavigate();
  const rooms = channels.map(({ id, name }) => ({
    label: name,
    icon: Volume2,
    onPress: () => void navigate(pickVoiceChannel(guildId, id)),
  }));
  // Shown only while there are no rooms to list. After loading, that means the guild has none;
  // before it, the note gives the error, or says that loading goes on.
  const note = isLoaded ? "Нет голосовых каналов" : (error ?? "Загрузка...");
  return (
    <>
      <IconButton
        icon={Mic}
        label="Голосовые каналы"
        {...menu.button}
        onClick={(event) => {
          // This handler replaces the one spread from `menu.button`, so it has to call that one
          // itself, or the menu would not open.
          menu.button.onClick(event);
          // Nobody tells the home page of new ones.
          void load();
        }}
      />
      {menu.at && (
        <FloatingMenu
          at={menu.at}
          label="Голосовые каналы"
          hasTitle
          entries={rooms.length > 0 ? rooms : [{ note }]}
          onClose={menu.close}
        />
      )}
    </>
  );
}

function createVoiceChannels(guildId: Id) {
  return createReading<readonly Channel[]>({
    initial: [],
    // The service gives channels of every type; only the voice ones are kept, so a guild with text
    // channels alone counts as having none.
    read: async () =>
      (await getChannelsByGuild(guildId, { force: true })).filter(({ type }) => type === "voice"),
    failure: "Не удалось загрузить голосовые каналы.",
  });
}
