/*
 * Checks how points become a level, at the edges where a level or the whole track ends.
 */
import { expect, test } from "vitest";
import { getExperienceMeta } from "./experience";

test.each([
  [0, 1, 0, 1000, 1000, 0, 0],
  [999, 1, 999, 1000, 1, 0.999, 0.00999],
  [1000, 2, 0, 1000, 1000, 0, 0.01],
  ["1500", 2, 500, 1000, 500, 0.5, 0.015],
  [98_999, 99, 999, 1000, 1, 0.999, 0.98999],
  [99_000, 100, 1000, 0, 0, 1, 0.99],
  [120_000, 100, 1000, 0, 0, 1, 1.2],
  [undefined, 1, 0, 1000, 1000, 0, 0],
  [-5, 1, 0, 1000, 1000, 0, 0],
  ["many", 1, 0, 1000, 1000, 0, 0],
])("%s points", (points, level, inLevel, required, toNext, progress, track) => {
  // 98,999 points are level 99 with 1 to go. From 99,000 on, level 100 counts as full, while the
  // track goes on growing: 120,000 / 100,000 = 1.2.
  expect(getExperienceMeta(points)).toMatchObject({
    experienceLevel: level,
    experienceInLevel: inLevel,
    experienceRequiredForNextLevel: required,
    experienceToNextLevel: toNext,
    experienceProgress: progress,
    experienceTrackProgress: track,
  });
});
