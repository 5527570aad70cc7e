import { useLayoutEffect, useRef, useState } from "react";
import { createEndHold, distanceToEnd } from "./list/endHold";
import { matchesMedia } from "./matchesMedia";

/** Nearer than this the reader is at the end. */
const END_PX = 16;

/**
 * A list that grows at its end: whoever reads there stays there, others are told how much has come. To what is
 * the reader's own he is always led.
 */
export function useThreadScroll(count: number, isLastOwn: boolean) {
  const scrollerRef = useRef<HTMLUListElement>(null);
  const [endHold] = useState(() => createEndHold(END_PX));
  const [isNear, setNear] = useState(true);
  /** How many there were when the reader moved away; null for who is held at the end. */
  const [countWhenLeft, setCountWhenLeft] = useState<number | null>(null);
  const unreadCount = countWhenLeft === null ? 0 : Math.max(0, count - countWhenLeft);

  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (!scroller) return undefined;
    const follow = (): void => {
      endHold.look(scroller);
      if (endHold.isOn) endHold.goToEnd(scroller);
    };
    if (isLastOwn) endHold.goToEnd(scroller);
    else follow();
    // A growing answer or a phone's keyboard takes room from the list.
    if (typeof ResizeObserver === "undefined") return undefined;
    const observer = new ResizeObserver(follow);
    observer.observe(scroller);
    return () => observer.disconnect();
  }, [count, isLastOwn, endHold]);

  return {
    scrollerRef,
    isAtEnd: isNear && unreadCount === 0,
    unreadCount,
    handleScroll: () => {
      const scroller = scrollerRef.current!;
      endHold.look(scroller);
      setNear(distanceToEnd(scroller) < END_PX);
      setCountWhenLeft((left) => (endHold.isOn ? null : (left ?? count)));
    },
    goToEnd: () => {
      // Nothing is unread from here on, also while the list is still on its way.
      setCountWhenLeft(count);
      const wantsNoMotion = matchesMedia("(prefers-reduced-motion: reduce)");
      scrollerRef.current?.scrollTo({
        top: scrollerRef.current.scrollHeight,
        behavior: wantsNoMotion ? "instant" : "smooth",
      });
    },
  };
}
