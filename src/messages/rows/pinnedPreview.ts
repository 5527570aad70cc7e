import { clampTextLength } from "../../core/api/textLimits";
import type { Message } from "../../core/records";

/** As much as fits on a line anywhere. */
const MAX_LENGTH = 240;

/** What a pinned message is about, in a line; a post has a title. */
export function pinnedPreview(
  message: (Message & { title?: string | null }) | null | undefined,
  hasFiles: boolean,
): string {
  if (!message) return "Сообщение";
  if (message.title) return message.title;
  const content = clampTextLength(message.content?.trim(), MAX_LENGTH);
  if (content) return content;
  if (hasFiles) return "Вложение";
  return message.sticker ? "Стикер" : "Сообщение";
}
