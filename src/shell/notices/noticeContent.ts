import { clampTextLength } from "../../core/api/textLimits";
import { guildImageOf, userImageOf } from "../../core/recordFields";
import type { NotificationItem } from "../../core/notices/notification";
import type { Path, UserSummary } from "../../core/records";

const PREVIEW_LIMIT = 80;

/** What a notice says, in a row as in a toast. */
export interface NoticeContent {
  image: Path | null;
  /** Its first letter stands in for the picture. */
  name: string;
  /** The letter for a missing name. */
  fallback: string;
  /** Describes the picture. */
  alt: string;
  /**
   * Set only for pictures of guilds; absent counts as false.
   */
  isGuild?: boolean;
  title: NoticeLine;
  text: NoticeLine;
}

/** A text, with a person's name at its end if there is one. */
export interface NoticeLine {
  words: string;
  /**
   * Undefined means that the line has no name; null means that a person belongs here but is not
   * known.
   */
  user?: UserSummary | null;
}

/**
 * There is no default case: under strict null checks, a new type without a case here fails the
 * type check, because the function could then end without content.
 */
export function describeNotice({ type, data }: NotificationItem): NoticeContent {
  switch (type) {
    case "dm":
      return {
        ...pictureOfUser(data.fromUser, "U"),
        title: { words: "Новое сообщение от", user: data.fromUser ?? null },
        text: { words: buildPreview(data.preview) },
      };
    case "friend":
      return {
        ...pictureOfUser(data.fromUser, "U"),
        title: { words: "Новая заявка в друзья" },
        text: { words: "", user: data.fromUser ?? null },
      };
    case "support":
      // Any kind other than "message", a missing one included, is worded as a new ticket.
      return {
        ...pictureOfUser(data.fromUser, "A"),
        title: {
          words: data.kind === "message" ? "Новое сообщение в тикете" : "Новый тикет в поддержке",
        },
        text: { words: buildPreview(data.preview) },
      };
    case "support-reply":
      return {
        ...pictureOfUser(data.fromUser, "S"),
        title: { words: "Ответ поддержки" },
        text: { words: buildPreview(data.preview) },
      };
    case "guild-invite":
      // Without a guild the first argument is not an image but null or undefined, which
      // pictureOfGuild turns into null.
      return {
        ...pictureOfGuild(data.guild && guildImageOf(data.guild), data.guild?.name),
        title: { words: "Приглашение на сервер" },
        text: { words: `${data.guild?.name || "Сервер"} · от`, user: data.fromUser ?? null },
      };
    case "guild-message": {
      // Only a null or missing name is replaced here; an empty one stays, unlike in the invitation
      // above.
      const guildName = data.guildName ?? "Сервер";
      return {
        ...pictureOfGuild(data.guildImage, guildName),
        title: { words: `#${data.channelName ?? "канал"} · ${guildName}` },
        text: { words: buildPreview(data.preview) },
      };
    }
    case "system":
      // No person or guild stands behind it, so the sign serves as both name and fallback.
      return {
        image: null,
        name: "!",
        fallback: "!",
        alt: "",
        title: { words: data.title || "Системное уведомление" },
        text: { words: buildPreview(data.text) },
      };
  }
}

/**
 * A missing user gives an empty name, so that the fallback letter is used, while alt still gets a
 * word.
 */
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
  // A text of 80 characters comes back unchanged, one of 81 is clamped and gets the dots on top of
  // the limit. Null and undefined become an empty string, so a line always has words to hold.
  if (!text || text.length <= PREVIEW_LIMIT) return text ?? "";
  return `${clampTextLength(text, PREVIEW_LIMIT)}...`;
}
