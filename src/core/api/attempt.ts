import { isRefused, refusalMessage } from "./refusal";

/** How a request stands that somebody waits for. */
export interface AttemptState {
  readonly busy: boolean;
  readonly error: string | null;
}

interface Attempt<Answer> {
  /** Often a store's or a component's own setter. */
  show: (state: AttemptState) => void;
  /** Said when the service refuses without a word. */
  failure: string;
  /** Said when it doesn't answer or fails, for forms whose `failure` would blame what was typed. */
  silence?: string;
  take?: (answer: Answer) => void;
  /** False once the page is about something else: then neither answer nor refusal concerns it. */
  isCurrent?: () => boolean;
}

/**
 * A request and what its page shows of it: busy, then the answer or the reason for the refusal, in the
 * service's words or else in ours. Resolves to whether the service has done it.
 *
 * This is the way to ask the service for anything. Its neighbours help where that alone doesn't do:
 * `attemptsByKey` where many things on a page have a button each, `newestReply` where the question changes
 * before the reply has come, `sendOnce` around a request that must not happen twice.
 *
 *     await attempt(() => resetPassword(token, password), {
 *       show: store.setState,
 *       failure: "Не удалось сбросить пароль.",
 *       take: () => store.setState({ done: true }),
 *     });
 */
export async function attempt<Answer>(
  request: () => Promise<Answer>,
  { show, failure, silence = failure, take, isCurrent = () => true }: Attempt<Answer>,
): Promise<boolean> {
  show({ busy: true, error: null });
  let answer: Answer;
  try {
    answer = await request();
  } catch (refusal) {
    const fallback = isRefused(refusal) ? failure : silence;
    if (isCurrent()) show({ busy: false, error: refusalMessage(refusal) ?? fallback });
    return false;
  }
  if (isCurrent()) {
    take?.(answer);
    show({ busy: false, error: null });
  }
  return true;
}
