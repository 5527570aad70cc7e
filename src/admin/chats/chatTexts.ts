import type { AdminChat, AdminChatMessage, ChatMode } from "../../core/api/administration";
import { clampTextLength } from "../../core/api/textLimits";
import { shownName } from "../../core/people/shownName";
import { formatDisplayName } from "../../core/people/userTag";

/** As much of a message as fits on a line anywhere: some are as long as a book. */
const LINE_LENGTH = 160;

export function chatTitle(chat: AdminChat, mode: ChatMode): string {
  if (mode === "channels") return `#${shownName(chat.name)}`;
  if (chat.name) return shownName(chat.name);
  return chat.participants?.map(formatDisplayName).join(", ") || `Диалог #${chat.id}`;
}

export function chatNote({ guild, lastMessage }: AdminChat, mode: ChatMode): string {
  if (mode === "channels") return shownName(guild?.name) || "Сервер";
  if (!lastMessage) return "Нет сообщений";
  const content = clampTextLength(lastMessage.content, LINE_LENGTH).replaceAll(/\s+/g, " ");
  return `${formatDisplayName(lastMessage.user)}: ${content}`;
}

/** What stands for a message without a text; null for one that has it. */
export function wordlessMessage(message: AdminChatMessage): string | null {
  if (message.content) return null;
  if (message.sticker?.name) return `Стикер: ${message.sticker.name}`;
  return message.attachments?.length ? "Вложение" : "(без текста)";
}
