import type { Message } from "../../core/records";
import { textLine } from "../textLine";

/** What a pinned message is about, in a line; a post has a title. */
export function pinnedPreview(
  message: (Message & { title?: string | null }) | null | undefined,
  hasFiles: boolean,
): string {
  if (!message) return "Сообщение";
  if (message.title) return message.title;
  const content = textLine(message.content);
  if (content) return content;
  if (hasFiles) return "Вложение";
  return message.sticker ? "Стикер" : "Сообщение";
}
