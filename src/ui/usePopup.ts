import { useRef, useState } from "react";
import { useEscape, useFocusOutside, usePressOutside } from "./overlay";

/**
 * A box that a button opens. A press beside both closes it, as do Escape and the keyboard on its way on:
 *
 *     const { isOpen, close, areaRef, opener } = usePopup();
 *     <div ref={areaRef}>
 *       <button {...opener}>…</button>
 *       {isOpen && <Menu onDone={close} />}
 *     </div>
 */
export function usePopup() {
  const [isOpen, setOpen] = useState(false);
  const areaRef = useRef<HTMLDivElement>(null);
  const buttonRef = useRef<HTMLButtonElement>(null);

  function close(): void {
    // The keyboard goes on from the button when what it was in disappears.
    if (areaRef.current?.contains(document.activeElement)) {
      buttonRef.current?.focus({ preventScroll: true });
    }
    setOpen(false);
  }

  useEscape(isOpen, close);
  usePressOutside(areaRef, isOpen, () => setOpen(false));
  useFocusOutside(areaRef, isOpen, () => setOpen(false));

  const opener = {
    ref: buttonRef,
    type: "button",
    "aria-expanded": isOpen,
    onClick: () => setOpen(!isOpen),
  } as const;
  return { isOpen, close, areaRef, opener };
}

/** As the `ref` of what the keyboard should go on with: each view of a popup replaces the last one. */
export function takeFocus(element: HTMLElement | null): void {
  element?.focus({ preventScroll: true });
}

/** As the `ref` of a popup that may open at the edge of what scrolls. */
export function showWhole(popup: HTMLElement | null): void {
  popup?.scrollIntoView?.({ block: "nearest" });
}

/** As the `ref` of what a window answers: beside a phone's keyboard it would come up under the buttons. */
export function showAnswer(answer: HTMLElement | null): void {
  if (answer?.closest("[data-keyboard='true'] .modal")) showWhole(answer);
}
