import { aChance } from "../../../src/core/chance.testing";

const chance = aChance(1);

/** For tests: bytes without a meaning, the same in every run. */
export function noiseOf(length: number): Buffer {
  return Buffer.from(Array.from({ length }, () => chance(256)));
}
