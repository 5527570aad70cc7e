import { useEffect, useState } from "react";
import type { RefObject } from "react";

/** Whether the element is, or has been, in view or about to scroll into it. */
export function useNearView(ref: RefObject<HTMLElement | null>): boolean {
  const [isNear, setNear] = useState(() => typeof IntersectionObserver === "undefined");

  useEffect(() => {
    if (isNear || !ref.current) {
      return undefined;
    }
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setNear(true);
      },
      { rootMargin: "200px" },
    );
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [ref, isNear]);

  return isNear;
}
