/*
 * Draws one channel of the tree: a link, a settings button for those allowed to use it, and the
 * occupants of a voice channel. The row is where dragged things are dropped, while the link inside
 * it is what gets dragged; both talk to the TreeDrag handed down from the tree. Opening, rights
 * and order come from the guild page's stores, and Alt with an arrow key reorders through the same
 * guild store.
 */
import type { KeyboardEvent, MouseEvent } from "react";
import { Hash, NotebookText, Settings, Volume2 } from "lucide-react";
import { Link } from "react-router";
import { useStore } from "zustand";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import type { Channel, Id } from "../../core/records";
import { IconButton } from "../../ui/IconButton";
import { useGuildPage } from "../page/guildPageContext";
import type { ChannelGroup } from "./channelGroups";
import { reorderIds } from "./treeDrop";
import type { TreeDrag } from "./useTreeDrag";
import { VoiceOccupants } from "./VoiceOccupants";

/**
 * A channel type without an entry here is drawn with Hash.
 */
const ICONS = { text: Hash, voice: Volume2, post: NotebookText };

interface Props {
  channel: Channel;
  group: ChannelGroup;
  drag: TreeDrag;
}

/** A channel, and who sits in it. */
export function ChannelRow({ channel, group, drag }: Props) {
  // A channel outside the categories has null for its category, which still names a place to drop
  // on.
  const place = { categoryId: group.category?.id ?? null, channelId: channel.id };
  return (
    <div className={`channel-entry ${drag.lookOf(place)}`} {...drag.over(place)}>
      <div className="channel-line">
        <ChannelLink {...{ channel, group, drag }} />
        <SettingsButton channel={channel} />
      </div>
      {channel.type === "voice" && <VoiceOccupants channelId={channel.id} drag={drag} />}
    </div>
  );
}

function ChannelLink({ channel, group, drag }: Props) {
  const { guild, gates, selectChannel } = useGuildPage();
  const isOpen = useStore(guild, ({ activeChannel }) => activeChannel?.id === channel.id);
  const canArrange = useStore(gates, ({ canManageChannels }) => canManageChannels);
  // Channels of other types show no badge, as their count is not asked for and stays 0.
  const unread = useNotifications(({ getChannelUnreadCount }) =>
    channel.type === "text" ? getChannelUnreadCount(channel.id) : 0,
  );

  function handleClick(event: MouseEvent): void {
    // With these the browser opens the channel beside this page.
    if (event.ctrlKey || event.metaKey || event.shiftKey) return;
    // The router's link does not navigate once the default is prevented, so selectChannel alone
    // decides how the channel opens.
    event.preventDefault();
    selectChannel(channel);
  }

  // Moves the channel by one place within its own group, never into another category. Arrows
  // without Alt are left to the browser, and so are all keys of a viewer who cannot arrange
  // channels.
  function handleKey(event: KeyboardEvent): void {
    if (!canArrange || !event.altKey || !/^Arrow(Up|Down)$/.test(event.key)) return;
    event.preventDefault();
    const ids = group.channels.map(({ id }) => id);
    const neighbour = neighbourOf(ids, channel.id, event.key === "ArrowUp" ? -1 : 1);
    // The first channel has nothing above it and the last nothing below, so no order is sent for
    // them.
    if (neighbour !== undefined) {
      void guild.getState().reorderChannels(reorderIds(ids, channel.id, neighbour));
    }
  }

  const Icon = ICONS[channel.type] ?? Hash;
  const states = [
    unread > 0 && "is-unread",
    drag.isDragged({ channelId: channel.id }) && "is-dragged",
  ];
  return (
    <Link
      to={{ search: `?channel=${channel.id}` }}
      className={["row channel-row", ...states.filter(Boolean)].join(" ")}
      title={channel.name}
      aria-current={isOpen ? "page" : undefined}
      aria-keyshortcuts={canArrange ? "Alt+ArrowUp Alt+ArrowDown" : undefined}
      draggable={canArrange}
      onClick={handleClick}
      onKeyDown={handleKey}
      onDragStart={(event) => drag.begin(event, { channelId: channel.id })}
      onDragEnd={drag.end}
    >
      <Icon aria-hidden strokeWidth={1.75} />
      <span className="channel-name truncate">{channel.name}</span>
      {unread > 0 && (
        <span className="badge channel-unread" aria-label={`Непрочитанных: ${unread}`}>
          {unread}
        </span>
      )}
    </Link>
  );
}

/** Beside the link, never inside it. */
function SettingsButton({ channel: { id, name } }: Pick<Props, "channel">) {
  const { gates, dialogs } = useGuildPage();
  // This right is separate from the one to arrange channels, so a viewer may have one without the
  // other.
  const canOpen = useStore(gates, ({ canOpenChannelSettings }) => canOpenChannelSettings);
  return (
    canOpen && (
      <IconButton
        icon={Settings}
        label="Настройки канала"
        aria-label={`Настройки канала: ${name}`}
        className="channel-tool"
        onClick={() => dialogs.getState().open({ name: "channel-settings", channelId: id })}
      />
    )
  );
}

/**
 * Expects the id to be in the list. For ids 4, 7, 9, a step of 1 from 7 gives 9, while -1 from 4
 * and 1 from 9 give undefined.
 */
function neighbourOf(ids: readonly Id[], id: Id, step: 1 | -1): Id | undefined {
  const place = ids.indexOf(id) + step;
  return place < 0 ? undefined : ids[place];
}
