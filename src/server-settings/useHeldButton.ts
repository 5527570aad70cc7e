import { useCallback, useEffect, useLayoutEffect, useRef } from "react";
import type { MouseEvent } from "react";

/** No hand is quite still. */
const STILL_PX = 6;
/** A finger is nowhere between two taps. */
const TAPS_APART_MS = 1000;

/**
 * For buttons that move away when they are pressed: what comes into their place isn't meant by the next press.
 * Until the pointer moves, the place still belongs to the button that was pressed there, wherever that is now.
 */
export function useHeldButton() {
  const held = useRef<{ button: HTMLElement; top: number } | null>(null);
  const end = useRef<AbortController>(undefined);

  const release = useCallback((): void => {
    end.current?.abort();
    delete held.current?.button.dataset.held;
    held.current = null;
  }, []);
  useEffect(() => release, [release]);

  useLayoutEffect(() => {
    if (!held.current) return;
    const { button, top } = held.current;
    const distance = top - button.getBoundingClientRect().top;
    button.style.setProperty("--held-at", `${distance}px`);
    button.dataset.held = "";
  });

  return function hold({ currentTarget, nativeEvent, ...press }: MouseEvent<HTMLElement>): void {
    const isKey = press.detail === 0;
    const isHeld = held.current?.button === currentTarget;
    const top = isHeld ? held.current!.top : currentTarget.getBoundingClientRect().top;
    release();
    if (isKey) return;
    held.current = { button: currentTarget, top };
    end.current = new AbortController();
    const { signal } = end.current;
    if ((nativeEvent as PointerEvent).pointerType === "mouse") {
      const { clientX, clientY } = press;
      const followHand = ({ clientX: x, clientY: y }: PointerEvent): void => {
        if (Math.hypot(x - clientX, y - clientY) > STILL_PX) release();
      };
      window.addEventListener("pointermove", followHand, { signal });
      window.addEventListener("wheel", release, { signal, passive: true });
    } else {
      const timer = setTimeout(release, TAPS_APART_MS);
      signal.addEventListener("abort", () => clearTimeout(timer));
    }
  };
}
