/*
 * Checks which sounds createPlaceSounds hands out again and which it stops. Nothing really plays:
 * `played` dispatches the events that the store listens to, and the mocked `pause` notes its
 * element.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createPlaceSounds } from "./placeSounds";

const paused = vi.fn<(sound: HTMLMediaElement) => void>();
beforeEach(() => {
  paused.mockClear();
  vi.spyOn(HTMLMediaElement.prototype, "pause").mockImplementation(function pause(
    this: HTMLMediaElement,
  ) {
    paused(this);
  });
});

function played(sound: HTMLAudioElement, ...events: string[]): HTMLAudioElement {
  for (const event of ["play", ...events]) sound.dispatchEvent(new Event(event));
  return sound;
}

test("a message finds the sound that was begun, but none that has ended or failed", () => {
  const { soundAt } = createPlaceSounds();
  const begun = played(soundAt("/a.ogg"));
  expect(soundAt("/a.ogg")).toBe(begun);
  for (const event of ["ended", "error"]) {
    const over = played(soundAt(`/${event}.ogg`), event);
    expect(soundAt(`/${event}.ogg`)).not.toBe(over);
  }
});

test("what plays ends with its message, also the second of one file", () => {
  const { soundAt, keepOnly } = createPlaceSounds();
  // Both are asked for before any `play`, so nothing is remembered yet and each call makes its own
  // element.
  const [first, second] = [soundAt("/a.ogg"), soundAt("/a.ogg")];
  played(first);
  played(second);
  first.dispatchEvent(new Event("ended"));
  // `first` was forgotten when it ended; `second` stays, as its address is still listed.
  keepOnly(() => ["/a.ogg", "/b.ogg"]);
  expect(paused).not.toHaveBeenCalled();
  keepOnly(() => ["/b.ogg"]);
  // `second` was dropped as it was paused, so it isn't paused twice.
  keepOnly(() => []);
  expect(paused.mock.calls).toEqual([[second]]);
});
