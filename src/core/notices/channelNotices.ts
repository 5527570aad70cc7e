import { inTime } from "../clock";
import { listenTo } from "../gateway/listenTo";
import type { CatchAllListener } from "../gateway/listenTo";
import { toId, toIds } from "../recordFields";
import type { GuildMessage, Id, Path, Time, UserSummary } from "../records";
import { playMessageSound, playNotificationSound } from "../sounds";
import type { KnownGuilds } from "./knownGuilds";
import { mentionLabelOf } from "./mentionLabel";
import type { MentionFields, MentionLabel } from "./mentionLabel";
import type { OwnRoles } from "./ownRoles";
import { raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import type { NotificationData } from "./notification";

/** Two reports of one message within this time count as one. */
const REPEAT_MS = 20_000;
/** For the roles of the user, which may stand in megabytes. */
const ROLES_MS = 1000;

/** Sent to every reader of a channel, whether in its room or not. */
interface ChannelNotify extends MentionFields {
  messageId?: Id | null;
  channelId?: Id | null;
  channelName?: string | null;
  guildId?: Id | null;
  guildName?: string | null;
  guildImage?: Path | null;
  guildAvatar?: Path | null;
  guild?: { id?: Id | null; guildId?: Id | null; name?: string | null } | null;
  fromUser?: UserSummary | null;
  preview?: string | null;
  createdAt?: Time | null;
}

/** A message, made from either kind of report. */
interface ChannelNotice {
  createdAt?: Time | null;
  data: NotificationData["guild-message"];
  playFallbackSound: () => void;
}

/**
 * Notices about new messages in the channels of the user's guilds. The service reports each message twice,
 * to the channel's room and to all its readers. The first report raises the notice.
 */
export function followChannelMessages(
  dependencies: NoticeDependencies,
  known: () => KnownGuilds,
  ownRoles: Pick<OwnRoles, "of">,
): () => void {
  const { notices, userId, gateway } = dependencies;
  const handled = new Map<string, number>();

  /** True for the first report of a message by somebody else. */
  function isNews(channelId: Id, messageId: unknown, author: UserSummary | null | undefined) {
    if (author && toId(author.id) === userId) return false;
    const id = toId(messageId);
    if (id === null) return true;
    const now = Date.now();
    for (const [other, at] of handled) {
      if (now - at > REPEAT_MS) handled.delete(other);
    }
    const key = `${channelId}:${id}`;
    if (handled.has(key)) return false;
    handled.set(key, now);
    return true;
  }

  function raise(notice: ChannelNotice): void {
    const { channelId, guildId } = notice.data;
    const isRead = isOpen(channelId);
    if (!isRead) notices.getState().countChannelMessage(channelId);
    if (notices.getState().getGuildNotificationMode(guildId) === "off") return;

    const mention = mentionLabelOf(notice.data, userId);
    if (mention || !guildId || toIds(notice.data.mentionRoleIds).length === 0)
      tell(notice, mention, isRead);
    else void tellOfRole(notice, guildId, isRead);
  }

  async function tellOfRole(notice: ChannelNotice, guildId: Id, wasRead: boolean): Promise<void> {
    // Without an answer it is a message as any other.
    const none: ReadonlySet<Id> = new Set();
    const ownRoleIds = await inTime(ownRoles.of(guildId), ROLES_MS, none).catch(() => none);
    const isOwn = toIds(notice.data.mentionRoleIds).some((id) => ownRoleIds.has(id));
    tell(notice, isOwn ? "@role" : null, wasRead || isOpen(notice.data.channelId));
  }

  const isOpen = (channelId: Id): boolean =>
    channelId === notices.getState().activeChannelId && dependencies.isAppActive();

  function tell(notice: ChannelNotice, mention: MentionLabel | null, isRead: boolean): void {
    const { createdAt, data, playFallbackSound } = notice;
    const { channelId, guildId } = data;
    const mode = notices.getState().getGuildNotificationMode(guildId);
    if (!mention && (isRead || mode === "mentions")) return;
    raiseNotice(
      dependencies,
      {
        type: "guild-message",
        collapseKey: `channel:${channelId}`,
        read: isRead,
        createdAt,
        data: { ...data, mention },
      },
      { playFallbackSound },
    );
  }

  function onChannelNotify(event: ChannelNotify | undefined): void {
    const channelId = toId(event?.channelId);
    if (!event?.messageId || channelId === null) return;
    if (!isNews(channelId, event.messageId, event.fromUser)) return;
    const { guild, createdAt } = event;
    raise({
      createdAt,
      data: {
        ...event,
        channelId,
        guildId: toId(event.guildId ?? guild?.id ?? guild?.guildId),
        guildName: event.guildName || guild?.name || "Сервер",
        guildImage: event.guildImage || event.guildAvatar || null,
      },
      playFallbackSound: playNotificationSound,
    });
  }

  function onRoomMessage(channelId: Id, message: Partial<GuildMessage>): void {
    if (!isNews(channelId, message.messageId ?? message.id, message.author)) return;
    const channel = known().channels.get(channelId);
    raise({
      createdAt: message.createdAt,
      data: {
        channelId,
        channelName: channel?.name ?? "канал",
        guildId: channel?.guild.id ?? toId(message.guildId ?? message.guild?.id),
        guildName: channel?.guild.name ?? "Сервер",
        guildImage: channel?.guild.image ?? null,
        preview: buildChannelPreview(message),
        author: message.author,
        mentionEveryone: message.mentionEveryone,
        mentionHere: message.mentionHere,
        mentionUserIds: message.mentionUserIds,
        mentionRoleIds: message.mentionRoleIds,
      },
      playFallbackSound: playMessageSound,
    });
  }

  /** Hears the rooms of all channels by the form of the event's name: no list has to be kept up to date. */
  const onAnyEvent: CatchAllListener = (event, payload) => {
    const channelId = toId(/^channel:(\d+):message$/.exec(event)?.[1]);
    if (channelId !== null && typeof payload === "object" && payload !== null) {
      onRoomMessage(channelId, payload);
    }
  };

  const endListening = listenTo(gateway, { "channel.notify": onChannelNotify });
  gateway.onAny(onAnyEvent);
  return () => {
    endListening();
    gateway.offAny(onAnyEvent);
  };
}

function buildChannelPreview({ content, sticker, fileUrl }: Partial<GuildMessage>): string {
  if (content?.trim()) return content.trim();
  if (sticker?.name) return `Стикер: ${sticker.name}`;
  return fileUrl ? "Вложение" : "Новое сообщение";
}
