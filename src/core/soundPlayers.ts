import { onCountedPress } from "./countedPress";

/** Two of them play one file, and may be heard at the same time. */
const FILES = {
  notification: "/notification.wav",
  message: "/notification.wav",
  "toggle-on": "/on.wav",
  "toggle-off": "/off.wav",
  ringtone: "/calling-me.wav",
};

export type SoundName = keyof typeof FILES;

const players = new Map<SoundName, HTMLAudioElement>();

/** The one player of the sound; undefined where the platform plays none. */
export function getAudioInstance(name: SoundName): HTMLAudioElement | undefined {
  let player = players.get(name);
  if (!player && typeof window.Audio === "function") {
    player = new window.Audio(FILES[name]);
    // It is needed the least, and is the largest.
    player.preload = name === "ringtone" ? "none" : "auto";
    players.set(name, player);
  }
  return player;
}

/**
 * Makes all players, so that the first sound comes at once. Safari lets each of them be heard only after that very
 * one was loaded or started within a press: the first press of the user does it for all.
 */
export function warmupSounds(): void {
  loadAll();
  const endWaiting = onCountedPress(() => {
    endWaiting();
    loadAll();
  });
}

function loadAll(): void {
  for (const name of Object.keys(FILES) as SoundName[]) {
    const player = getAudioInstance(name);
    // What is heard already needs no leave.
    if (player?.paused) player.load();
  }
}
