/** For tests: chance that is the same in every run. Gives whole numbers from 0 on, below the given one. */
export function aChance(seed: number): (below: number) => number {
  let last = seed;
  return (below) => {
    last = (last * 48_271) % 2_147_483_647;
    return last % below;
  };
}
