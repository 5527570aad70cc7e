import { useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import type { RefObject } from "react";
import { shallow } from "zustand/shallow";

/**
 * Where a box that floats stands: found out before the screen is shown, and again whenever it is drawn anew, the
 * window changes or anything scrolls. Null leaves it where it is, and so does a box that is not there.
 */
export function useMenuPlace<Place extends object>(
  boxRef: RefObject<HTMLElement | null>,
  start: Place,
  find: (box: HTMLElement) => Place | null,
): Place {
  const [place, setPlace] = useState(start);
  const follow = useEffectEvent(() => {
    const box = boxRef.current;
    const next = box && find(box);
    if (next) setPlace((current) => (shallow(current, next) ? current : next));
  });

  useLayoutEffect(() => follow());
  useEffect(() => {
    const placeAnew = (): void => follow();
    window.addEventListener("resize", placeAnew);
    document.addEventListener("scroll", placeAnew, true);
    return () => {
      window.removeEventListener("resize", placeAnew);
      document.removeEventListener("scroll", placeAnew, true);
    };
  }, []);
  return place;
}
