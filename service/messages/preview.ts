import { clampTextLength } from "../../src/core/api/textLimits";
import type { MessageSticker } from "../../src/core/records";

const LONGEST = 200;

/** One line for lists and notices. */
export function previewOf(content: string, sticker: MessageSticker | null): string {
  const text = content.trim();
  if (text.length > LONGEST) return `${clampTextLength(text, LONGEST - 1)}…`;
  if (text) return text;
  return sticker?.name ? `Стикер: ${sticker.name}` : "Вложение";
}
