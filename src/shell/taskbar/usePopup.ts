import { useEffect, useRef, useState } from "react";

/**
 * A box that a button opens. `areaRef` goes to an element around both: a press outside it closes the
 * box, and so does Escape.
 */
export function usePopup() {
  const [isOpen, setOpen] = useState(false);
  const areaRef = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isOpen) {
      return undefined;
    }
    const closeOutside = ({ target }: MouseEvent) => {
      if (!areaRef.current?.contains(target as Node)) {
        setOpen(false);
      }
    };
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key === "Escape" && !event.defaultPrevented) {
        event.preventDefault();
        areaRef.current?.querySelector<HTMLElement>("[aria-expanded]")?.focus();
        setOpen(false);
      }
    };
    document.addEventListener("mousedown", closeOutside);
    document.addEventListener("keydown", closeOnEscape);
    return () => {
      document.removeEventListener("mousedown", closeOutside);
      document.removeEventListener("keydown", closeOnEscape);
    };
  }, [isOpen]);

  return { isOpen, setOpen, areaRef };
}

/** As the `ref` of what the keyboard should go on with: each view of a popup replaces the last one. */
export function takeFocus(element: HTMLElement | null): void {
  element?.focus({ preventScroll: true });
}
