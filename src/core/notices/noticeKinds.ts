import { clampTextLength } from "../api/textLimits";
import { formatDisplayName } from "../people/userTag";
import { guildImageOf, userImageOf } from "../recordFields";
import type { Path, UserSummary } from "../records";
import type { NotificationData, NotificationItem, NotificationType } from "./notification";

const PREVIEW_LIMIT = 80;

/** What a notice says and where it leads. */
export interface NoticeContent {
  image: Path | null;
  /** Its first letter stands in for the picture. */
  name: string;
  /** The letter for a missing name. */
  fallback: string;
  /** Describes the picture. */
  alt: string;
  isGuild?: boolean;
  title: NoticeLine;
  text: NoticeLine;
  /** Opened by a press; "" where there is nothing to open. */
  path: string;
  /** Where a native notice says or opens something else. */
  native?: { title?: string; body?: string; path?: string };
}

/** A text, with a person's name at its end if there is one. */
export interface NoticeLine {
  words: string;
  user?: UserSummary | null;
}

/** One record a kind. Who hears of it raises it with `raiseNotice`. */
const KINDS: { [T in NotificationType]: (data: NotificationData[T]) => NoticeContent } = {
  dm: ({ dialogId, fromUser, preview }) => ({
    ...pictureOfUser(fromUser, "U"),
    title: { words: "Новое сообщение от", user: fromUser ?? null },
    text: { words: buildPreview(preview) },
    path: `/dm/${dialogId}`,
    native: {
      title: `Сообщение от ${formatDisplayName(fromUser)}`,
      body: preview || "Новое сообщение",
    },
  }),
  friend: ({ fromUser }) => ({
    ...pictureOfUser(fromUser, "U"),
    title: { words: "Новая заявка в друзья" },
    text: { words: "", user: fromUser ?? null },
    path: "/dm",
    native: { path: "/dm?view=requests" },
  }),
  support: ({ ticketId, kind, fromUser, preview }) => ({
    ...pictureOfUser(fromUser, "A"),
    title: { words: kind === "message" ? "Новое сообщение в тикете" : "Новый тикет в поддержке" },
    text: { words: buildPreview(preview) },
    path: `/apanel?tab=support&ticket=${ticketId}`,
    native: { body: preview || "Новое сообщение" },
  }),
  "support-reply": ({ ticketId, fromUser, preview }) => ({
    ...pictureOfUser(fromUser, "S"),
    title: { words: "Ответ поддержки" },
    text: { words: buildPreview(preview) },
    path: `/support?ticket=${ticketId}`,
    native: { body: preview || "Новое сообщение" },
  }),
  "guild-invite": ({ guild, fromUser }) => ({
    ...pictureOfGuild(guild && guildImageOf(guild), guild?.name),
    title: { words: "Приглашение на сервер" },
    text: { words: `${guild?.name || "Сервер"} · от`, user: fromUser ?? null },
    path: "/guilds?tab=invites",
  }),
  "guild-message"({ channelId, guildId, guildImage, fromUser, preview, mention, ...names }) {
    const channel = `#${names.channelName ?? "канал"}`;
    const guildName = names.guildName ?? "Сервер";
    const place = `${channel} · ${guildName}`;
    const news = fromUser ? `${formatDisplayName(fromUser)} в ${channel}` : place;
    return {
      ...pictureOfGuild(guildImage, guildName),
      title: { words: place },
      text: { words: buildPreview(preview) },
      path: guildId ? `/guilds/${guildId}` : "",
      native: {
        title: mention ? `${mention} · ${news}` : news,
        body: preview || "(Вложение или стикер)",
        path: guildId ? `/guilds/${guildId}?channel=${channelId}` : "",
      },
    };
  },
  system: ({ title, text, actionPath }) => ({
    image: null,
    name: "!",
    fallback: "!",
    alt: "",
    title: { words: title },
    text: { words: buildPreview(text) },
    path: actionPath,
  }),
};

/** Of an entry, a toast, or what is about to be one. */
export function describeNotice(notice: Pick<NotificationItem, "type" | "data">): NoticeContent {
  const describe = KINDS[notice.type] as (data: NotificationItem["data"]) => NoticeContent;
  return describe(notice.data);
}

function pictureOfUser(user: UserSummary | null | undefined, fallback: string) {
  const name = user?.username ?? "";
  return { image: user ? userImageOf(user) : null, name, fallback, alt: name || "User" };
}

function pictureOfGuild(image: Path | null | undefined, name: string | null | undefined) {
  return {
    image: image ?? null,
    name: name ?? "",
    fallback: "S",
    alt: name || "Guild",
    isGuild: true,
  };
}

/** The first characters of a text. */
export function buildPreview(text: string | null | undefined): string {
  if (!text || text.length <= PREVIEW_LIMIT) return text ?? "";
  return `${clampTextLength(text, PREVIEW_LIMIT)}...`;
}
