import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { newestInTurn } from "../api/newestInTurn";
import type { Clock } from "../clock";
import type { UserMood } from "../records";
import {
  choiceOf,
  followMoodChoice,
  isSameMood,
  moodOf,
  readMoodChoice,
  writeMoodChoice,
} from "../session/moods";
import type { MoodChoice } from "../session/moods";
import type { AuthContextValue } from "../session/sessionStore";

/** How long the user may pause before words of his own are sent. */
const TYPING_PAUSE_MS = 300;

/**
 * The signed-in user's mood, for every screen that shows or changes it. The service's mood counts, but what
 * the user is choosing just now is never replaced by the answer to what he chose before.
 */
export interface MoodState extends MoodChoice {
  /** Sent at once. */
  chooseMood: (id: string) => void;
  /** Both choose the user's own mood, and are sent when he pauses. */
  writeMoodLabel: (label: string) => void;
  chooseMoodEmoji: (emoji: string) => void;
  /** Sends what still waits for a pause. Whoever offers the choice calls it when closing. */
  sendMood: () => void;
  /** Follows the session until the result is called. */
  start: () => () => void;
}

interface Dependencies {
  session: Pick<StoreApi<AuthContextValue>, "getState" | "subscribe">;
  clock: Clock;
}

export function createMood({ session, clock }: Dependencies): StoreApi<MoodState> {
  let stopWaiting: (() => void) | null = null;
  let isWriting = false;
  let isSending = false;
  const sendNewest = newestInTurn(
    (mood: UserMood, signal) => session.getState().updateProfile({ mood }, signal),
    clock,
  );

  return createStore<MoodState>((set, get) => {
    const isBusy = (): boolean => stopWaiting !== null || isWriting || isSending;

    function change(choice: Partial<MoodChoice>): void {
      set(choice);
      // A browser whose storage is full, or shut, goes on telling the choice of before.
      isWriting = true;
      writeMoodChoice(get());
      isWriting = false;
    }

    function dropWaiting(): void {
      stopWaiting?.();
      stopWaiting = null;
    }

    async function send(): Promise<void> {
      dropWaiting();
      isSending = true;
      try {
        await sendNewest(moodOf(get()));
      } catch (error) {
        // The choice stays here and in the browser's storage.
        console.warn("Mood update failed", error);
      }
      isSending = false;
    }

    function sendAfterPause(choice: Partial<MoodChoice>): void {
      dropWaiting();
      stopWaiting = clock.after(TYPING_PAUSE_MS, () => void send());
      change({ ...choice, moodId: "custom" });
    }

    function followService(): () => void {
      let known: UserMood | null | undefined;
      const follow = (): void => {
        const { user } = session.getState();
        const mood = user?.mood ?? null;
        if (!user || (known !== undefined && isSameMood(mood, known))) return;
        known = mood;
        // The service drops the blank after which the user goes on typing.
        if (!isBusy() && !isSameMood(mood, moodOf(get()))) change(choiceOf(mood));
      };
      follow();
      return session.subscribe(follow);
    }

    /** Another window has changed the choice, and sends it itself. */
    function readAgain(): void {
      const choice = readMoodChoice();
      if (!isBusy() && !isSameMood(moodOf(choice), moodOf(get()))) set(choice);
    }

    function start(): () => void {
      const stopFollowing = followService();
      writeMoodChoice(get());
      const stopReading = followMoodChoice(readAgain);
      const sendNow = (): void => get().sendMood();
      window.addEventListener("pagehide", sendNow);
      return () => {
        stopFollowing();
        stopReading();
        window.removeEventListener("pagehide", sendNow);
        sendNow();
      };
    }

    return {
      ...readMoodChoice(),
      chooseMood(moodId) {
        change({ moodId });
        void send();
      },
      writeMoodLabel: (moodLabel) => sendAfterPause({ moodLabel }),
      chooseMoodEmoji: (moodEmoji) => sendAfterPause({ moodEmoji }),
      sendMood: () => void (stopWaiting && send()),
      start,
    };
  });
}
