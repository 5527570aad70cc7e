import type { StoreApi } from "zustand";
import type { Clock } from "../core/clock";
import type { Steps } from "./steps";

const SHOWN_MS = 2600;

/** For a tab whose steps are seen in it anyway: what was done is told for a moment only. */
export function fadeNotices(steps: StoreApi<Steps>, { after }: Clock): void {
  let keep = (): void => {};
  steps.subscribe(({ notice }, { notice: before }) => {
    if (notice === before) return;
    keep();
    keep = notice ? after(SHOWN_MS, () => steps.setState({ notice: null })) : () => {};
  });
}
