import { CHANGE_UNKNOWN, isRefused, isUnknown, refusalMessage } from "./refusal";

/** How a request stands that somebody waits for. */
export interface AttemptState {
  readonly busy: boolean;
  readonly error: string | null;
}

interface Attempt<Answer> {
  /** Often a store's or a component's own setter. */
  show: (state: AttemptState) => void;
  /** Said when the service refuses without a word, and when nothing could be read. */
  failure: string;
  /** Said when it doesn't answer, by forms that can be sent again as they are. */
  silence?: string;
  take?: (answer: Answer) => void;
  /** False once the page is about something else: then neither answer nor refusal concerns it. */
  isCurrent?: () => boolean;
  /** Called when nobody knows whether it has happened, by pages that can look. */
  leaveInDoubt?: () => void;
}

/**
 * A request and what its page shows of it: busy, then one of three ends. It is done; it was refused, and the
 * reason shows, in the service's words or else in ours; or a change has had no answer, and the page says that it
 * may have been made. Resolves to whether the service has done it for certain.
 *
 * This is the way to ask the service for anything. Its neighbours help where that alone doesn't do:
 * `createReading` for what a screen shows, `attemptsByKey` where many things on a page have a button each,
 * `newestReply` where the question changes before the reply has come, `sendOnce` around what can be looked up when
 * no answer comes.
 *
 *     await attempt(() => resetPassword(token, password), {
 *       show: store.setState,
 *       failure: "Не удалось сбросить пароль.",
 *       take: () => store.setState({ done: true }),
 *     });
 */
export async function attempt<Answer>(
  request: () => Promise<Answer>,
  { show, failure, silence, take, isCurrent = () => true, leaveInDoubt }: Attempt<Answer>,
): Promise<boolean> {
  show({ busy: true, error: null });
  let answer: Answer;
  try {
    answer = await request();
  } catch (refusal) {
    if (isUnknown(refusal)) leaveInDoubt?.();
    if (isCurrent()) show({ busy: false, error: wordsFor(refusal, { failure, silence }) });
    return false;
  }
  if (isCurrent()) {
    take?.(answer);
    show({ busy: false, error: null });
  }
  return true;
}

/** What a page says of a request that was not done for certain. */
export function wordsFor(
  refusal: unknown,
  { failure, silence }: Pick<Attempt<unknown>, "failure" | "silence">,
): string {
  const own = refusalMessage(refusal);
  if (own !== null || isRefused(refusal)) return own ?? failure;
  return silence ?? (isUnknown(refusal) ? CHANGE_UNKNOWN : failure);
}
