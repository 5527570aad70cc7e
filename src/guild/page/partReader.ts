import type { StoreApi } from "zustand";
import type { GuildState } from "./guildState";

interface Reading<Answer> {
  ask: () => Promise<Answer>;
  take: (answer: Answer) => void;
  fail?: (failure: unknown) => void;
}

/**
 * Gives the way to read some parts of the open guild. One reading runs at a time, and whatever asks for it meanwhile
 * gets one more. Events change the parts too: an answer that may be older than what they told is asked for again, and
 * shows only on a page that is still empty.
 */
export function partReader(guild: StoreApi<GuildState>, isOver: () => boolean) {
  return <Answer>(
    parts: readonly (keyof GuildState)[],
    { ask, take, fail }: Reading<Answer>,
  ): (() => Promise<void>) => {
    let isRunning = false;
    let isWanted = false;

    return async () => {
      isWanted = true;
      if (isRunning) return;
      isRunning = true;
      while (isWanted && !isOver()) {
        isWanted = false;
        const asked = guild.getState();
        await ask().then(
          (answer) => {
            if (isOver()) return;
            const now = guild.getState();
            const isOutdated = parts.some((part) => now[part] !== asked[part]);
            isWanted ||= isOutdated;
            if (!isOutdated || now.loading) take(answer);
          },
          (failure: unknown) => {
            if (!isOver()) fail?.(failure);
          },
        );
      }
      isRunning = false;
    };
  };
}
