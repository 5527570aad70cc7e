import { isSecondPress } from "./pressGuard";

/**
 * What a button wears that does something at once and without a question. Only the first press of a double one
 * counts: by the second the work may be done, and it would buy again.
 *
 *     <button type="button" className="btn" {...pressOnce(() => void buy(item), isBuying)}>
 *
 * Of several buttons that are busy together one shows it, and the others have `aria-busy={false}` after this.
 */
export function pressOnce(act: () => void, busy = false) {
  return {
    "aria-busy": busy,
    // Not disabled, which would take the keyboard away from it.
    "aria-disabled": busy || undefined,
    onClick(): void {
      if (!busy && !isSecondPress()) act();
    },
  } as const;
}
