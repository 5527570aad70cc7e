import { useLayoutEffect, useRef, useState } from "react";

/** Nearer than this the reader is at the end. */
const END_PX = 16;

/** A list that grows at its end: whoever reads there stays there, others are told how much has come. */
export function useThreadScroll(count: number) {
  const scrollerRef = useRef<HTMLUListElement>(null);
  /** How many there were when the reader left the end; null for who is there. */
  const [countWhenLeft, setCountWhenLeft] = useState<number | null>(null);
  const isAtEnd = countWhenLeft === null;

  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (!scroller || !isAtEnd) return undefined;
    const follow = (): void => scroller.scrollTo?.({ top: scroller.scrollHeight });
    follow();
    // A growing answer or a phone's keyboard takes room from the list.
    if (typeof ResizeObserver === "undefined") return undefined;
    const observer = new ResizeObserver(follow);
    observer.observe(scroller);
    return () => observer.disconnect();
  }, [count, isAtEnd]);

  return {
    scrollerRef,
    isAtEnd,
    unreadCount: isAtEnd ? 0 : Math.max(0, count - countWhenLeft),
    handleScroll: () => {
      const { scrollHeight, scrollTop, clientHeight } = scrollerRef.current!;
      const hasArrived = scrollHeight - scrollTop - clientHeight < END_PX;
      setCountWhenLeft((left) => (hasArrived ? null : (left ?? count)));
    },
    goToEnd: () => {
      // Nothing is unread from here on, also while the list is still on its way.
      setCountWhenLeft(count);
      const wantsNoMotion = window.matchMedia?.("(prefers-reduced-motion: reduce)").matches;
      scrollerRef.current?.scrollTo({
        top: scrollerRef.current.scrollHeight,
        behavior: wantsNoMotion ? "instant" : "smooth",
      });
    },
  };
}
