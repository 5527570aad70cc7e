import { isRepeated } from "./pressGuard";

/**
 * What a button wears that does something at once and without a question. An impatient press does nothing, also when
 * it comes just after the answer: the button may mean something else by then, and would buy again.
 *
 *     <button type="button" className="btn" {...pressOnce(() => void buy(item), isBuying)}>
 *
 * Of several buttons that are busy together one shows it, and the others have `aria-busy={false}` after this. Where a
 * press leaves nothing to do, as after a saving, `isDone` says so.
 */
export function pressOnce(act: () => void, busy = false, isDone = false) {
  const takesNone = busy || isDone;
  return {
    "aria-busy": busy,
    // Not disabled, which would take the keyboard away from it.
    "aria-disabled": takesNone || undefined,
    onClick(): void {
      if (!takesNone && !isRepeated()) act();
    },
  } as const;
}
