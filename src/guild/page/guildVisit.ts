import type { Id } from "../../core/records";

/**
 * One opening of a guild, until another one opens or the page closes. What was asked for during a
 * visit counts only while it lasts.
 */
export interface GuildVisit {
  readonly guildId: Id;
  readonly isOver: () => boolean;
  readonly end: () => void;
  /**
   * Reads one part of the guild. Only the last request for a part counts, so that two readings never
   * end with the older answer.
   */
  readonly read: <T>(
    part: string,
    request: Promise<T>,
    outcome: { take: (answer: T) => void; fail?: (failure: unknown) => void },
  ) => Promise<void>;
}

export function beginVisit(guildId: Id): GuildVisit {
  let over = false;
  const latest = new Map<string, Promise<unknown>>();
  return {
    guildId,
    isOver: () => over,
    end() {
      over = true;
    },
    read(part, request, { take, fail }) {
      latest.set(part, request);
      const counts = (): boolean => !over && latest.get(part) === request;
      return request.then(
        (answer) => {
          if (counts()) take(answer);
        },
        (failure: unknown) => {
          if (counts()) fail?.(failure);
        },
      );
    },
  };
}
