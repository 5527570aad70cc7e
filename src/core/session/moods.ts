import type { MoodId, UserMood } from "../records";
import { storedText } from "../storedPreference";
import { windowEvent } from "../windowEvent";

export const MOOD_PRESETS: readonly UserMood[] = [
  { id: "win", emoji: "🏆", label: "Настроен побеждать" },
  { id: "aggressive", emoji: "😈", label: "Агрессивный" },
  { id: "indifferent", emoji: "😶", label: "Мне безразличен этот мир" },
  { id: "shoot", emoji: "🔫", label: "Хочу пострелять" },
  { id: "cry", emoji: "😢", label: "Пойду поплачу" },
];

const DEFAULT_MOOD_EMOJI = "🙂";
/** What a mood of the user's own words may wear. */
export const CUSTOM_MOOD_EMOJIS: readonly string[] = "🙂 😎 🔥 ✨ 😈 🧠 🎧 🌙 ⚡ 💎 🦾 🎯".split(
  " ",
);

/** The choice as the user last made it here. Only `writeMoodChoice` changes it, which tells the page. */
const chosenMoodId = storedText("homeStatusMood");
const chosenMoodLabel = storedText("homeStatusMoodCustomLabel");
const chosenMoodEmoji = storedText("homeStatusMoodCustomEmoji", DEFAULT_MOOD_EMOJI);

const [tellMoodChosen, onMoodChosen] = windowEvent("home-status-update");

/** One of the presets, or the user's own words, which stay while a preset is chosen. */
export interface MoodChoice {
  moodId: string;
  /** As typed. */
  moodLabel: string;
  moodEmoji: string;
}

/** The moods to choose from: the presets, then the user's own. */
export function moodOptionsOf({ moodLabel, moodEmoji }: Omit<MoodChoice, "moodId">): UserMood[] {
  const emoji = moodEmoji || DEFAULT_MOOD_EMOJI;
  return [...MOOD_PRESETS, { id: "custom", emoji, label: moodLabel.trim() || "Свой статус" }];
}

/** What others see of a choice. */
export function moodOf({ moodId, moodLabel, moodEmoji }: MoodChoice): UserMood {
  if (moodId === "custom") {
    return { id: moodId, emoji: moodEmoji || DEFAULT_MOOD_EMOJI, label: moodLabel.trim() };
  }
  return MOOD_PRESETS.find(({ id }) => id === moodId) ?? MOOD_PRESETS[0]!;
}

/** The choice that a stored mood stands for. A preset leaves the user's own words alone. */
export function choiceOf(mood: UserMood | null): Partial<MoodChoice> {
  if (!mood) return { moodId: "win", moodLabel: "", moodEmoji: DEFAULT_MOOD_EMOJI };
  if (mood.id !== "custom") return { moodId: mood.id || "win" };
  return {
    moodId: mood.id,
    moodLabel: mood.label || "",
    moodEmoji: mood.emoji || DEFAULT_MOOD_EMOJI,
  };
}

export function isSameMood(left: UserMood | null, right: UserMood | null): boolean {
  return left?.id === right?.id && left?.label === right?.label && left?.emoji === right?.emoji;
}

export function readMoodChoice(): MoodChoice {
  return {
    moodId: chosenMoodId.read() || ("win" satisfies MoodId),
    moodLabel: chosenMoodLabel.read(),
    moodEmoji: chosenMoodEmoji.read() || DEFAULT_MOOD_EMOJI,
  };
}

/** Null until something was chosen here that can be chosen today. */
export function readChosenMood(): UserMood | null {
  const choice = readMoodChoice();
  const isKnown = moodOptionsOf(choice).some(({ id }) => id === chosenMoodId.read());
  return isKnown ? moodOf(choice) : null;
}

/** At the next sign-in the choice is sent to a service that has no mood of this user. */
export function writeMoodChoice({ moodId, moodLabel, moodEmoji }: MoodChoice): void {
  chosenMoodId.write(moodId);
  chosenMoodLabel.write(moodLabel);
  chosenMoodEmoji.write(moodEmoji);
  tellMoodChosen();
}

/** Calls back when the choice has been changed elsewhere, in this window or in another one. */
export function followMoodChoice(onChange: () => void): () => void {
  const parts = [chosenMoodId, chosenMoodLabel, chosenMoodEmoji];
  const ends = [onMoodChosen(onChange), ...parts.map((part) => part.follow(onChange))];
  return () => ends.forEach((end) => end());
}

export function forgetChosenMood(): void {
  for (const choice of [chosenMoodId, chosenMoodLabel, chosenMoodEmoji]) {
    choice.remove();
  }
}
