import { inOneTab } from "./inOneTab";
import { isTabSeen } from "./seenTab";
import { getAudioInstance } from "./soundPlayers";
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

/** So much later than others a tab may hear the same news. */
const LATE_MS = 5000;
/** A tab that the user has not touched yet may make no sound. It finds that out sooner, and leaves it to the next one. */
const PATIENCE_MS = 1000;
/** Keeps the turn for what this tab hears now; null while it is another one's, or nobody's. */
let keepTurn: (() => void) | null = null;

/** Heard once, however many tabs are open: the one that has sounded sounds on, until all have heard the news. */
function playNews(kind: SoundKind): void {
  if (!isTabSeen()) return;
  if (keepTurn) {
    keepTurn();
    void play(kind);
    return;
  }
  const playInTurn = async (): Promise<void> => {
    if (await play(kind)) await untilAllHaveHeard();
  };
  inOneTab("news-sound", playInTurn, AbortSignal.timeout(PATIENCE_MS)).catch(() => {
    // Another tab has sounded.
  });
}

function untilAllHaveHeard(): Promise<void> {
  return new Promise((resolve) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = (): void => {
      keepTurn = null;
      resolve();
    };
    keepTurn = () => {
      clearTimeout(timer);
      timer = setTimeout(end, LATE_MS);
    };
    keepTurn();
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
