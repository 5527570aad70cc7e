import type { StoreApi } from "zustand";
import type { Clock } from "../core/clock";
import { createSteps } from "./steps";
import type { Steps } from "./steps";

const SHOWN_MS = 2600;

/**
 * For a tab with a line of its own, in which its steps are seen anyway: what was done is told for a moment
 * only. The line stays at the foot of the window, and would lie over the list.
 */
export function createFadingSteps({ after }: Clock): StoreApi<Steps> {
  const steps = createSteps();
  let keep = (): void => {};
  steps.subscribe(({ notice }, { notice: before }) => {
    if (notice === before) return;
    keep();
    keep = notice ? after(SHOWN_MS, () => steps.setState({ notice: null })) : () => {};
  });
  return steps;
}
