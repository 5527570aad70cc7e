import type { Clock } from "../../core/clock";
import type { ChatKind } from "../chatKind";
import type { FeedState } from "./feedState";

/** Nearer to the top than this the reader wants older messages. */
const TOP_PX = 24;
/** A finger at rest trembles. */
const UPWARD_PX = 2;

type Position = Pick<FeedState, "unreadCount" | "isAtBottom" | "stickToBottom">;
export const AT_THE_END: Position = { unreadCount: 0, isAtBottom: true, stickToBottom: true };

interface ScrollDependencies {
  looks: Pick<ChatKind["looks"], "endPx" | "followPx">;
  clock: Clock;
  get: () => Position;
  set: (changes: Partial<Position>) => void;
  loadOlder: () => void;
}

/**
 * Where the reader stands in the list, and whether the list follows what comes. The list itself keeps
 * the message in place that the reader looks at, whatever grows above it.
 */
export interface FeedScroll {
  setElement: (element: HTMLElement | null) => void;
  /** Another place: it opens at its end. */
  reset: () => void;
  handleScroll: () => void;
  /** The end, from wherever the reader stands. */
  goToEnd: () => void;
  /** Something has grown the list: the reader stays at its end. */
  follow: () => void;
  /** Messages have come at the end; the user's own are always followed. */
  noteArrivals: (count: number, isOwn: boolean) => void;
}

export function feedScroll({ looks, clock, get, set, loadOlder }: ScrollDependencies): FeedScroll {
  const { endPx, followPx = 1 } = looks;
  let element: HTMLElement | null = null;
  let lastOffset = 0;

  function jump(): void {
    if (element && get().stickToBottom) element.scrollTop = element.scrollHeight;
  }

  /** Twice, because rows get their real height one frame after they are drawn. */
  function follow(): void {
    clock.nextFrame(() => {
      jump();
      clock.nextFrame(() => {
        jump();
        fillView();
      });
    });
  }

  /** What doesn't scroll never asks for older messages. */
  function fillView(): void {
    if (element?.clientHeight && element.scrollHeight <= element.clientHeight) loadOlder();
  }

  function goToEnd(): void {
    set(AT_THE_END);
    jump();
    follow();
  }

  return {
    setElement(next) {
      if (next && next !== element) follow();
      element = next;
    },
    reset() {
      lastOffset = 0;
      set(AT_THE_END);
    },
    handleScroll() {
      if (!element) return;
      const { scrollTop, scrollHeight, clientHeight } = element;
      const distance = scrollHeight - scrollTop - clientHeight;
      if (scrollTop < TOP_PX) loadOlder();

      const isAtBottom = distance < endPx;
      // Where the list gets shorter the view moves up as well, and stays at the very end.
      const hasLeft = lastOffset - scrollTop > UPWARD_PX && distance >= followPx;
      lastOffset = scrollTop;
      set({
        isAtBottom,
        stickToBottom: !hasLeft && (isAtBottom || get().stickToBottom),
        unreadCount: isAtBottom ? 0 : get().unreadCount,
      });
    },
    goToEnd,
    follow,
    noteArrivals(count, isOwn) {
      if (isOwn || get().stickToBottom) goToEnd();
      else set({ unreadCount: get().unreadCount + count, isAtBottom: false });
    },
  };
}
