import { useEffect, useRef } from "react";
import { controlOf } from "./controlOf";
import { isRepeated } from "./pressGuard";
import { useOwnStep } from "./useOwnStep";

/**
 * For a press that leads on once the service has answered. Until then the last press counts, whatever it was: the waiting
 * ends with the next one, with the next step that the user takes himself, and with the view. The result tells whether the
 * answer is still awaited.
 */
export function useAwaitedPress(): (onEnd: () => void) => () => boolean {
  const waiting = useRef(new AbortController());
  const ownStep = useOwnStep();
  useEffect(() => () => waiting.current.abort(), [ownStep]);

  return (onEnd) => {
    const begun = new AbortController();
    const { signal } = begun;
    signal.addEventListener("abort", onEnd);
    const handleClick = ({ target, defaultPrevented }: MouseEvent): void => {
      const control = controlOf(target);
      // A window or a list means nothing itself: he has pressed beside its buttons.
      const isWish = control !== null && !control.querySelector("button");
      if (isWish && !defaultPrevented && !isRepeated()) begun.abort();
    };
    window.addEventListener("click", handleClick, { capture: true, signal });
    waiting.current = begun;
    return () => !signal.aborted;
  };
}
