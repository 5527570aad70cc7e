const FRAME_MS = 1000 / 60;

/** What a screen with 60 frames a second makes of them. */
export function frameFigures(work: readonly number[]): string {
  const sorted = work.toSorted((left, right) => left - right);
  const at = (share: number): string => sorted[Math.floor((sorted.length - 1) * share)]!.toFixed(1);
  const late = sorted.filter((time) => time > FRAME_MS).length;
  return `${at(0.5)} ms a frame, 95 of 100 within ${at(0.95)} ms, ${late} of ${sorted.length} late`;
}
