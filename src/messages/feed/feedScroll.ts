import type { Clock } from "../../core/clock";
import type { Id } from "../../core/records";
import type { ListActions } from "../../ui/list/listActions";
import type { ChatKind } from "../chatKind";
import type { FeedState } from "./feedState";
import type { HistoryReader } from "./openHistory";

/** Nearer to the top than this the reader wants older messages. */
const TOP_PX = 24;

type Position = Pick<FeedState, "unreadCount" | "isAtBottom">;
export const AT_THE_END: Position = { unreadCount: 0, isAtBottom: true };

interface ScrollDependencies {
  looks: Pick<ChatKind["looks"], "endPx">;
  clock: Clock;
  get: () => Position;
  set: (changes: Partial<Position>) => void;
  loadOlder: () => void;
}

/**
 * What follows from where the reader stands. The list itself keeps the message in place that he looks
 * at, and knows whether he has left its end.
 */
export interface FeedScroll extends HistoryReader {
  setList: (list: ListActions | null) => void;
  handleScroll: () => void;
  /** After older messages have come: what doesn't scroll never asks for more. */
  fillView: () => void;
  /** The end, from wherever the reader stands. */
  goToEnd: () => void;
  showMessage: (id: Id) => void;
  /** Messages have come at the end; the user's own are always followed. */
  noteArrivals: (count: number, isOwn: boolean) => void;
}

export function feedScroll({ looks, clock, get, set, loadOlder }: ScrollDependencies): FeedScroll {
  let list: ListActions | null = null;

  /** A list that isn't there yet opens at its end. */
  const isHeldAtEnd = (): boolean => list?.isHeldAtEnd() ?? true;

  function handleScroll(): void {
    const distances = list?.distances();
    if (!distances) return;
    if (distances.toTop < TOP_PX) loadOlder();
    const isAtBottom = distances.toEnd < looks.endPx;
    set({ isAtBottom, unreadCount: isAtBottom ? 0 : get().unreadCount });
  }

  /** Messages are drawn a frame later, and get their heights then. */
  function fillView(): void {
    clock.nextFrame(() => {
      clock.nextFrame(() => {
        const distances = list?.distances();
        if (distances && distances.toTop + distances.toEnd <= 0) loadOlder();
      });
    });
  }

  function goToEnd(): void {
    set(AT_THE_END);
    list?.showEnd();
  }

  return {
    setList(next) {
      list = next;
      if (next) fillView();
    },
    handleScroll,
    fillView,
    isHeldAtEnd,
    inView: () => list?.itemsInView() ?? null,
    goToEnd,
    showMessage: (id) => list?.scrollToItem(id),
    noteArrivals(count, isOwn) {
      if (isOwn) goToEnd();
      else if (!isHeldAtEnd()) set({ unreadCount: get().unreadCount + count, isAtBottom: false });
    },
  };
}
