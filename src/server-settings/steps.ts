import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../core/api/attemptsByKey";

/**
 * What is done at a press, and the line that tells how it went. The tabs that write into the line below
 * them share one; a tab with a line of its own has its own.
 *
 *     await steps.getState().run(`ban ${userId}`, () => unbanMember(guildId, userId), {
 *       failure: "Не удалось снять бан.",
 *       take: () => set(...),
 *       done: "Пользователь разблокирован.",
 *     });
 */
export interface Steps {
  /** The keys of what runs now. A second press on it does nothing meanwhile. */
  readonly running: ReadonlySet<string>;
  /** Why the last step was refused. */
  readonly error: string | null;
  /** What the last step has done. */
  readonly notice: string | null;
  /** Resolves to whether the service has done it, and to undefined when it was running already. */
  readonly run: <Answer>(
    key: string,
    request: () => Promise<Answer>,
    work: Work<Answer>,
  ) => Promise<boolean | undefined>;
  /** Says why a step doesn't even begin. */
  readonly refuse: (reason: string) => void;
  /**
   * For what runs by itself, or again before it has ended: a refusal is told, and null takes back only
   * what the same step has told.
   */
  readonly tell: (key: string, error: string | null) => void;
  readonly clear: () => void;
}

interface Work<Answer> {
  /** Said when the service refuses without a word. */
  failure: string;
  /** Said when it doesn't answer, of what can be done again as it stands. */
  silence?: string;
  take?: (answer: Answer) => void;
  done?: string | ((answer: Answer) => string);
}

export function createSteps(): StoreApi<Steps> {
  return createStore<Steps>((set) => {
    let toldBy: string | null = null;
    const say = (error: string | null, key: string | null): void => {
      toldBy = key;
      set(error === null ? { error, notice: null } : { error });
    };
    const runOnce = attemptsByKey<string>({
      showRunning: (running) => set({ running }),
      showError: say,
    });
    return {
      running: new Set(),
      error: null,
      notice: null,
      run: (key, request, { failure, silence, take, done }) =>
        runOnce(key, request, {
          failure,
          silence,
          take(answer) {
            take?.(answer);
            if (done) set({ notice: (typeof done === "string" ? done : done(answer)) || null });
          },
        }),
      refuse(reason) {
        // What was done before would stand beside it as if it were the answer.
        set({ notice: null });
        say(reason, null);
      },
      tell(key, error) {
        if (error !== null || toldBy === key) say(error, key);
      },
      clear: () => say(null, null),
    };
  });
}
