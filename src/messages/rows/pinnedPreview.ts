import type { GuildMessage } from "../../core/records";

/** What a pinned message is about, in a line. */
export function pinnedPreview(message: GuildMessage | null | undefined): string {
  if (!message) return "Сообщение";
  if (message.title) return message.title;
  const content = message.content?.trim();
  if (content) return content;
  if (message.fileUrl) return "Вложение";
  return message.sticker ? "Стикер" : "Сообщение";
}
