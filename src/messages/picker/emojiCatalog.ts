import { EMOJI_GROUPS } from "./emojiGroups";
import { storedTextOf } from "./storedTextOf";

/** What every emoji picker offers, in its order. */
export const EMOJI_CATALOG: readonly string[] = normalizeEmojiList(EMOJI_GROUPS.flat());

/** The quick reactions under messages and posts. */
export const DEFAULT_REACTION_EMOJIS: readonly string[] = normalizeEmojiList([
  "😀",
  "😂",
  "😍",
  "😎",
  "😡",
  "👍",
  "🔥",
  "🎉",
]);

const QUICK_EMOJI_COUNT = 32;

/** What the emoji button offers at once: what the user took last, then the catalogue's beginning. */
export function quickEmojis(recentEmojis: readonly string[]): string[] {
  return normalizeEmojiList([...recentEmojis, ...EMOJI_CATALOG]).slice(0, QUICK_EMOJI_COUNT);
}

/** Every entry once, where it first stood, as trimmed text. */
export function normalizeEmojiList(list: unknown): string[] {
  const texts = (Array.isArray(list) ? list : []).map(storedTextOf).filter(Boolean);
  return [...new Set(texts)];
}
