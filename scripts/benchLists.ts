/*
 * Scrolls two lists of the same 10,000 rows in one page, at two speeds, and prints their figures
 * side by side. measureList runs inside the page and hands back the figures of a single run;
 * summary then makes one line out of the four runs of a list.
 */
import type { Browser } from "@playwright/test";
import { frameFigures } from "./frameFigures";
import type * as Lists from "./measureLists";
import type { ListFigures, ListName } from "./measureLists";
import { moduleInPage } from "./moduleInPage";

const ROWS = 10_000;
const ROUNDS = 4;
/** Pixels a frame. */
const SPEEDS = { "reading on": 60, "looking for something far back": 300 };
const NAMES: Record<ListName, string> = { ours: "our list", theirs: "react-virtuoso" };

/** Our list beside a well-known one with the same rows in the same run, as lines to print. */
export async function benchLists(browser: Browser): Promise<string[]> {
  const page = await browser.newPage({ viewport: { width: 1200, height: 900 } });
  const lists = await moduleInPage<typeof Lists>(page, "measureLists.tsx");
  const lines: string[] = [];
  for (const [what, speed] of Object.entries(SPEEDS)) {
    const figures: Record<ListName, ListFigures[]> = { ours: [], theirs: [] };
    // By turns, because other work on the machine comes and goes.
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const name of ["ours", "theirs"] as const) {
        // The arguments travel to the page as one value, and "as const" keeps them a tuple, so
        // that they can be spread into measureList with their types.
        figures[name].push(
          await lists.evaluate((module, given) => module.measureList(...given), [
            name,
            ROWS,
            speed,
          ] as const),
        );
      }
    }
    for (const name of ["ours", "theirs"] as const) {
      lines.push(`${what}, ${NAMES[name]}: ${summary(figures[name])}`);
    }
  }
  await page.close();
  return lines;
}

/**
 * The figures are not all of one run. Frames and rows come from the run with the least total frame
 * time: [8, 8] makes 16 and goes before [8, 20] with 28. The opening time is the shortest of the
 * runs, the jump is the worst, and empty frames are added up over them, so that a single bad run
 * still shows.
 */
function summary(runs: readonly ListFigures[]): string {
  const [best] = runs.toSorted((left, right) => sum(left.frames) - sum(right.frames));
  const open = Math.min(...runs.map((run) => run.open)).toFixed(0);
  const jumped = Math.max(...runs.map((run) => run.jumped)).toFixed(0);
  const empty = sum(runs.map((run) => run.emptyFrames));
  return (
    `${frameFigures(best!.frames)}, ${empty} empty; opens in ${open} ms; ${best!.rowsInPage} rows in ` +
    `the page; pictures moved a resting reader by ${jumped} px`
  );
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
