/*
 * Shows the user's own mood on a button and, in a menu, lets him pick a ready one or put together
 * his own from words and an emoji. Both parts read the shared mood state through useMood and
 * derive the mood in force with moodOf, so they agree. Edits go into that state at once, and
 * sendMood is called when the menu goes away.
 */
import { ChevronDown } from "lucide-react";
import { useEffect } from "react";
import type { ComponentProps } from "react";
import { useMood } from "../../core/people/MoodProvider";
import { CUSTOM_MOOD_EMOJIS, moodOf, moodOptionsOf } from "../../core/session/moods";
import { showWhole } from "../usePopup";
import "./MoodMenu.css";

/** Shows the own mood and opens the menu that changes it. */
export function MoodButton({ className = "", ...opener }: ComponentProps<"button">) {
  const { emoji, label } = useMood(moodOf);
  return (
    <button {...opener} type="button" className={`mood-button ${className}`}>
      <span aria-hidden>{emoji}</span>
      <span className="truncate">{label || "Свой статус"}</span>
      <ChevronDown aria-hidden size={18} strokeWidth={1.75} />
    </button>
  );
}

interface Props {
  /** Places it. */
  className?: string;
  /** The user has made a choice for which the menu needn't stay. */
  onChosen: () => void;
}

/** The own mood: one that is ready, or a few words and a face for them. */
export function MoodMenu({ className = "", onChosen }: Props) {
  const mood = useMood();
  const { chooseMood, writeMoodLabel, chooseMoodEmoji, sendMood } = mood;
  // Nothing happens on mount: sendMood is itself the cleanup. It runs when the menu unmounts, or
  // earlier if sendMood becomes another function, and the text field and the emojis have no other
  // call that sends.
  useEffect(() => sendMood, [sendMood]);
  const chosen = moodOf(mood);

  return (
    <div className={`menu mood-menu ${className}`} ref={showWhole}>
      {moodOptionsOf(mood).map(({ id, emoji, label }) => (
        <button
          key={id}
          type="button"
          className="menu-item"
          aria-pressed={id === chosen.id}
          onClick={() => {
            // The choice comes first, as onChosen may close the menu and so set off sendMood.
            // Typing and picking an emoji don't call onChosen, so both can be done in one visit.
            chooseMood(id);
            onChosen();
          }}
        >
          <span aria-hidden>{emoji}</span>
          <span className="truncate">{label}</span>
        </button>
      ))}
      <label className="mood-own">
        <span className="menu-title">Свой статус</span>
        <input
          value={mood.moodLabel}
          placeholder="Напишите свой статус..."
          maxLength={100}
          onChange={({ currentTarget }) => writeMoodLabel(currentTarget.value)}
        />
      </label>
      <div className="mood-emojis">
        {CUSTOM_MOOD_EMOJIS.map((emoji) => (
          <button
            key={emoji}
            type="button"
            className="mood-emoji"
            aria-label={`Эмодзи ${emoji}`}
            aria-pressed={emoji === mood.moodEmoji}
            onClick={() => chooseMoodEmoji(emoji)}
          >
            {emoji}
          </button>
        ))}
      </div>
    </div>
  );
}
