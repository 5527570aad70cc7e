import type { KeyboardEvent, MouseEvent } from "react";
import { Hash, NotebookText, Volume2 } from "lucide-react";
import { Link } from "react-router";
import { useStore } from "zustand";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import type { Channel, Id } from "../../core/records";
import { useGuildPage } from "../page/guildPageContext";
import { reorderIds } from "./channelDrop";
import type { ChannelGroup } from "./channelGroups";
import type { ChannelDrag } from "./useChannelDrag";

const ICONS = { text: Hash, voice: Volume2, post: NotebookText };

interface Props {
  channel: Channel;
  group: ChannelGroup;
  drag: ChannelDrag;
}

export function ChannelRow({ channel, group, drag }: Props) {
  const { guild, gates, selectChannel } = useGuildPage();
  const isOpen = useStore(guild, ({ activeChannel }) => activeChannel?.id === channel.id);
  const canArrange = useStore(gates, ({ canManageChannels }) => canManageChannels);
  const unread = useNotifications(({ getChannelUnreadCount }) =>
    channel.type === "text" ? getChannelUnreadCount(channel.id) : 0,
  );

  function handleClick(event: MouseEvent): void {
    // With these the browser opens the channel beside this page.
    if (event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    selectChannel(channel);
  }

  function handleKey(event: KeyboardEvent): void {
    if (!canArrange || !event.altKey || !/^Arrow(Up|Down)$/.test(event.key)) return;
    event.preventDefault();
    const ids = group.channels.map(({ id }) => id);
    const neighbour = neighbourOf(ids, channel.id, event.key === "ArrowUp" ? -1 : 1);
    if (neighbour !== undefined) {
      void guild.getState().reorderChannels(reorderIds(ids, channel.id, neighbour));
    }
  }

  const Icon = ICONS[channel.type] ?? Hash;
  const states = [
    unread > 0 && "is-unread",
    drag.draggedId === channel.id && "is-dragged",
    drag.target?.channelId === channel.id && "is-drop-target",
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
      onDragStart={(event) => drag.begin(event, channel)}
      onDragEnd={drag.end}
      {...drag.over({ categoryId: group.category?.id ?? null, channelId: channel.id })}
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

function neighbourOf(ids: readonly Id[], id: Id, step: 1 | -1): Id | undefined {
  const place = ids.indexOf(id) + step;
  return place < 0 ? undefined : ids[place];
}
