import { isTabSeen } from "./seenTab";
import { getAudioInstance } from "./soundPlayers";
import { tellInOneTab } from "./tellInOneTab";
import { playSequence, type ToneStep } from "./toneSequence";

type SoundKind = "notification" | "message" | "toggle-on" | "toggle-off";

/** They stand in for a file that cannot be played. */
const TONES: Record<SoundKind, ToneStep[]> = {
  notification: [
    { frequency: 920, duration: 0.08, volume: 0.16, gap: 0.04 },
    { frequency: 1260, duration: 0.1, volume: 0.12 },
  ],
  message: [{ frequency: 640, duration: 0.12, volume: 0.12 }],
  "toggle-on": [{ frequency: 880, duration: 0.08, volume: 0.14 }],
  "toggle-off": [{ frequency: 520, duration: 0.1, volume: 0.14 }],
};

export function playNotificationSound(): void {
  playNews("notification");
}

export function playMessageSound(): void {
  playNews("message");
}

export function playToggleOnSound(): void {
  void play("toggle-on");
}

export function playToggleOffSound(): void {
  void play("toggle-off");
}

/** Heard once, however many tabs are open. */
function playNews(kind: SoundKind): void {
  if (!isTabSeen()) return;
  // A tab that the user has not touched yet may make no sound, and leaves it to the next one.
  tellInOneTab("news-sound", () => play(kind)).catch(() => {
    // The news itself is on screen.
  });
}

/** Resolves to whether the browser lets this tab play its file. */
async function play(kind: SoundKind): Promise<boolean> {
  try {
    const player = getAudioInstance(kind);
    if (player) {
      player.currentTime = 0;
      await player.play();
      return true;
    }
  } catch {
    // The tones have to do.
  }
  playSequence(TONES[kind]);
  return false;
}
