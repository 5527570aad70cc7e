import { beforeEach, expect, test, vi } from "vitest";

/** What was played: files by name, tones as "<frequency> at <start>". */
let played: string[];
let playable: boolean;
let resumes: number;
/** Ends with the first press; null where the browser does not wait for it. */
let gesture: Promise<void> | null;
let sounds: typeof import("./sounds");
let players: typeof import("./soundPlayers");

/** Just enough for a tone to tell when it starts. */
class FakeContext {
  currentTime = 10;
  /**
   * Stays so even after `resume()`: each sequence takes the waiting path and adds to `resumes`.
   */
  state = "suspended";
  async resume() {
    resumes += 1;
    await gesture;
  }
  createGain() {
    return { gain: { setValueAtTime() {}, linearRampToValueAtTime() {} }, connect() {} };
  }
  /**
   * `start` notes the pitch set last, so a tone started before its frequency is set would show as
   * 0.
   */
  createOscillator() {
    let pitch = 0;
    return {
      frequency: { setValueAtTime: (frequency: number) => (pitch = frequency) },
      connect() {},
      start: (time: number) => played.push(`${pitch} at ${time.toFixed(2)}`),
      stop() {},
    };
  }
}

class FakeAudio {
  /**
   * Not 0, so that "from 0" proves the rewind; `play` moves it on again for the next call.
   */
  currentTime = 5;
  preload = "";
  paused = true;
  constructor(readonly src: string) {}
  load() {
    played.push(`load ${this.src}`);
  }
  async play() {
    if (!playable) {
      throw new DOMException("no gesture yet", "NotAllowedError");
    }
    played.push(`${this.src} from ${this.currentTime}`);
    this.currentTime = 0.3;
  }
}

beforeEach(async () => {
  // Ends what an earlier test has left waiting for it.
  window.dispatchEvent(new Event("click"));
  played = [];
  resumes = 0;
  gesture = null;
  playable = true;
  vi.stubGlobal("Audio", FakeAudio);
  vi.stubGlobal("AudioContext", FakeContext);
  // Without this a context or a press listener of an earlier test would still be in use.
  vi.resetModules();
  sounds = await import("./sounds");
  players = await import("./soundPlayers");
});

test("a sound restarts its own file", () => {
  players.warmupSounds();
  sounds.playMessageSound();
  sounds.playMessageSound();
  sounds.playToggleOffSound();
  expect(played).toEqual([
    "load /notification.wav",
    "load /notification.wav",
    "load /on.wav",
    "load /off.wav",
    "load /calling-me.wav",
    "/notification.wav from 0",
    "/notification.wav from 0",
    "/off.wav from 0",
  ]);
});

test("the first press that counts, and no other, lets every player be heard", () => {
  players.warmupSounds();
  const press = (type: string, isActive = true): number => {
    played = [];
    vi.stubGlobal("navigator", { userActivation: { isActive } });
    window.dispatchEvent(new Event(type));
    return played.length;
  };
  // Activation alone is not enough: this event comes with `isActive` true and still unlocks
  // nothing.
  expect(press("pointerdown"), "a finger comes down").toBe(0);
  expect(press("keydown", false), "Escape").toBe(0);
  expect(press("click")).toBe(5);
  expect(press("click")).toBe(0);
});

test("a tab that was never seen leaves the news to the others", async () => {
  // Must come before the import, so that the fresh modules start in a tab nobody has seen.
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  vi.resetModules();
  const { playMessageSound } = await import("./sounds");
  playMessageSound();
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  // News from before the tab was seen is dropped, not saved up until it shows.
  expect(played).toEqual([]);
  hidden.mockReturnValue(true);
  playMessageSound();
  expect(played).toEqual(["/notification.wav from 0"]);
  hidden.mockRestore();
});

test("tones stand in for a file that can't be played, and the next press unlocks them", async () => {
  playable = false;
  sounds.playNotificationSound();
  sounds.playToggleOnSound();
  await vi.waitFor(() => expect(played).toHaveLength(3));
  // The clock stands at 10 and the lead is 0.02, hence 10.02; the second step follows after 0.08
  // of tone and 0.04 of gap, at 10.14. The toggle is a sequence of its own and starts from the
  // same clock.
  expect(played).toEqual(["920 at 10.02", "1260 at 10.14", "880 at 10.02"]);

  resumes = 0;
  window.dispatchEvent(new Event("click"));
  // Two sequences were waiting, but they share one press listener.
  expect(resumes).toBe(1);
  // Lets the resumed promise settle, which is what takes the listener away.
  await new Promise((done) => setTimeout(done));
  window.dispatchEvent(new Event("click"));
  expect(resumes).toBe(1);
});

test("what nobody could hear in time is not made up for with the first press", async () => {
  playable = false;
  let press = (): void => {};
  gesture = new Promise((resolve) => (press = resolve));
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  for (let missed = 0; missed < 20; missed++) sounds.playToggleOnSound();
  // The age of a tone counts from when its file has failed. Moving the clock before all 20 have
  // got there would make late ones look fresh.
  await vi.waitFor(() => expect(resumes).toBe(20));
  now.mockReturnValue(60_000);
  sounds.playToggleOffSound();
  await vi.waitFor(() => expect(resumes).toBe(21));
  press();
  // The 20 are 60000 ms old, beyond the limit of 1000, and are skipped; the last was asked for at
  // 60000 and is 0 ms old.
  await vi.waitFor(() => expect(played).toEqual(["520 at 10.02"]));
  now.mockRestore();
});

test("a page without any sound stays quiet", async () => {
  vi.stubGlobal("Audio", undefined);
  vi.stubGlobal("AudioContext", undefined);
  players.warmupSounds();
  sounds.playNotificationSound();
  expect(played).toEqual([]);
});
