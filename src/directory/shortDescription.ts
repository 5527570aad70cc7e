import { clampTextLength } from "../core/api/textLimits";

/** As much of a guild's own words as a card has room for. */
export function shortDescription(text: string | null | undefined, max = 120): string {
  const words = (text ?? "").trim();
  if (words.length > max) return `${clampTextLength(words, max - 3)}...`;
  return words || "Описание пока не добавлено.";
}
