import type { UserMood } from "../core/records";

const DEFAULT_TINT = "rgba(46, 211, 198, 0.12)";

/** Moods in the user's own words are known by the stems of theirs. The first match counts. */
const TINTS: readonly { id: string; stems: readonly string[]; tint: string }[] = [
  { id: "aggressive", stems: ["агрессив"], tint: "rgba(120, 189, 183, 0.18)" },
  { id: "indifferent", stems: ["безразлич"], tint: "rgba(78, 151, 146, 0.14)" },
  { id: "shoot", stems: ["пострел"], tint: "rgba(98, 187, 178, 0.18)" },
  { id: "cry", stems: ["поплач", "посп"], tint: "rgba(92, 172, 166, 0.16)" },
  { id: "win", stems: ["побеж"], tint: "rgba(46, 211, 198, 0.16)" },
];

/** The colour that a mood gives to its owner's card. */
export function resolveMoodTint(mood: Partial<UserMood> | null | undefined): string {
  const id = (mood?.id ?? "").toLowerCase();
  const label = (mood?.label ?? "").toLowerCase();
  const match = TINTS.find(
    (entry) => id.includes(entry.id) || entry.stems.some((stem) => label.includes(stem)),
  );
  return match?.tint ?? DEFAULT_TINT;
}
