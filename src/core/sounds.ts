import { tellInOneTab } from "./tellInOneTab";
import { attachUnlockListener, playSequence, type ToneStep } from "./toneSequence";

type SoundKind = "notification" | "message" | "toggle-on" | "toggle-off";

/** The tones stand in for a file that cannot be played. */
const SOUNDS: Record<SoundKind, { file: string; tones: ToneStep[] }> = {
  notification: {
    file: "/notification.wav",
    tones: [
      { frequency: 920, duration: 0.08, volume: 0.16, gap: 0.04 },
      { frequency: 1260, duration: 0.1, volume: 0.12 },
    ],
  },
  message: {
    file: "/notification.wav",
    tones: [{ frequency: 640, duration: 0.12, volume: 0.12 }],
  },
  "toggle-on": { file: "/on.wav", tones: [{ frequency: 880, duration: 0.08, volume: 0.14 }] },
  "toggle-off": { file: "/off.wav", tones: [{ frequency: 520, duration: 0.1, volume: 0.14 }] },
};

/** One player for each kind of sound: the same sound restarts, different ones may overlap. */
const players = new Map<SoundKind, HTMLAudioElement>();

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

/** Starts loading the files, so that the first sound comes at once. */
export function warmupSounds(): void {
  for (const kind of Object.keys(SOUNDS) as SoundKind[]) {
    try {
      getAudioInstance(kind)?.load();
    } catch {
      // It is loaded again when it is played.
    }
  }
}

/** Heard once, however many tabs are open. */
function playNews(kind: SoundKind): void {
  // A tab that the user has not touched yet may make no sound, and leaves it to the next one.
  tellInOneTab("news-sound", () => play(kind)).catch(() => {
    // The news itself is on screen.
  });
}

/** Resolves to whether the browser lets this tab play its file. */
async function play(kind: SoundKind): Promise<boolean> {
  attachUnlockListener();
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
  playSequence(SOUNDS[kind].tones);
  return false;
}

function getAudioInstance(kind: SoundKind): HTMLAudioElement | undefined {
  let player = players.get(kind);
  if (!player && typeof window !== "undefined" && typeof window.Audio === "function") {
    player = new window.Audio(SOUNDS[kind].file);
    player.preload = "auto";
    players.set(kind, player);
  }
  return player;
}
