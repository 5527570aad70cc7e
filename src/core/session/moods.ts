import type { UserMood } from "../records";
import { storedText } from "../storedPreference";

export const MOOD_PRESETS: readonly UserMood[] = [
  { id: "win", emoji: "🏆", label: "Настроен побеждать" },
  { id: "aggressive", emoji: "😈", label: "Агрессивный" },
  { id: "indifferent", emoji: "😶", label: "Мне безразличен этот мир" },
  { id: "shoot", emoji: "🔫", label: "Хочу пострелять" },
  { id: "cry", emoji: "😢", label: "Пойду поплачу" },
];

export const DEFAULT_MOOD_EMOJI = "🙂";
/** What a mood of the user's own words may wear. */
export const CUSTOM_MOOD_EMOJIS: readonly string[] = "🙂 😎 🔥 ✨ 😈 🧠 🎧 🌙 ⚡ 💎 🦾 🎯".split(
  " ",
);

/** The choice as the user last made it here. Only `writeMoodChoice` changes it, which tells the page. */
export const chosenMoodId = storedText("homeStatusMood");
export const chosenMoodLabel = storedText("homeStatusMoodCustomLabel");
export const chosenMoodEmoji = storedText("homeStatusMoodCustomEmoji", DEFAULT_MOOD_EMOJI);

export function readChosenMood(): UserMood | null {
  const id = chosenMoodId.read();
  if (id === "custom") {
    return {
      id,
      emoji: chosenMoodEmoji.read() || DEFAULT_MOOD_EMOJI,
      label: chosenMoodLabel.read().trim(),
    };
  }
  return MOOD_PRESETS.find((preset) => preset.id === id) ?? null;
}

export function forgetChosenMood(): void {
  for (const choice of [chosenMoodId, chosenMoodLabel, chosenMoodEmoji]) {
    choice.remove();
  }
}
