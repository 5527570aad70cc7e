import { clampTextLength } from "../../src/core/api/textLimits";
import type { MessageSticker } from "../../src/core/records";

const LONGEST = 200;

const LONGEST_QUOTE = 500;

/** A message as it goes along with each answer to it: a long one would travel a hundred times. */
export function quoted<Message extends { content: string }>(message: Message): Message {
  return { ...message, content: clampTextLength(message.content, LONGEST_QUOTE) };
}

/** One line for lists and notices. */
export function previewOf(content: string, sticker: MessageSticker | null): string {
  const text = content.trim();
  if (text.length > LONGEST) return `${clampTextLength(text, LONGEST - 1)}…`;
  if (text) return text;
  return sticker?.name ? `Стикер: ${sticker.name}` : "Вложение";
}
