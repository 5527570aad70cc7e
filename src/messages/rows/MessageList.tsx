/*
 * Shows the open place's feed as a virtual list of rows, or a single notice while it loads, is
 * empty or could not be loaded. MessageList picks the state; Timeline merges messages with the
 * kind's own lines through timelineRows and hands the feed its scroll events and the list's
 * actions. The jump button reads back from the feed whether the reader is at the bottom. Arrow
 * keys are handled on the wrapper, by moving the focus between message elements.
 */
import { useDeferredValue, useMemo } from "react";
import type { KeyboardEvent, ReactNode } from "react";
import { createStore, useStore } from "zustand";
import { useSlice } from "../../core/useSlice";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { VirtualList } from "../../ui/list/VirtualList";
import { LongText } from "../../ui/text/LongText";
import { ToLatestButton } from "../../ui/ToLatestButton";
import { useChat } from "../chatContext";
import type { ChatKind } from "../chatKind";
import { MessageItem } from "./MessageItem";
import { timelineRows } from "./timelineRows";
import type { TimelineRow } from "./timelineRows";
import "./MessageList.css";

/** A message of one line, the commonest one. */
const ESTIMATED_ROW_PX = 44;
/**
 * Stands in for a kind without lines, because useStore cannot be called conditionally. Being one
 * shared store, it gives the same empty array at each render, and the rows below are not arranged
 * anew for nothing.
 */
const NO_LINES: NonNullable<ChatKind["lines"]> = createStore(() => ({ lines: [] }));

/** The messages of the open place. */
export function MessageList() {
  const { kind, feed } = useChat();
  const hasLines = useStore(kind.lines ?? NO_LINES, ({ lines }) => lines.length > 0);
  // The order decides: loading hides everything, and messages already held outrank a failure, so a
  // failed load does not replace them with the notice. A plain string comes out, so new messages
  // in a filled place do not render this component again.
  const state = useStore(feed, ({ loading, failed, messages }) => {
    if (loading) return "loading";
    if (messages.length > 0) return "filled";
    // With its calls alone the place would look as if nothing had been said there.
    if (failed) return "failed";
    return hasLines ? "filled" : "empty";
  });
  // Used as the key of Timeline: another place mounts a new list, which starts at the bottom
  // rather than at the scroll position of the last one.
  const placeId = useStore(feed, (open) => open.placeId);
  return (
    <section className="message-list" aria-label="Сообщения" tabIndex={-1}>
      {state === "loading" && <LoadingIndicator label={kind.looks.texts.loading} />}
      {state === "empty" && <p className="list-state">Сообщений пока нет.</p>}
      {state === "failed" && (
        <p className="list-state" role="alert">
          Не удалось загрузить сообщения. Пробуем ещё раз...
        </p>
      )}
      {state === "filled" && <Timeline key={placeId} />}
      {state === "filled" && <JumpToLatest />}
    </section>
  );
}

function Timeline() {
  const { kind, feed } = useChat();
  const { groupBreakMs, endPx } = kind.looks;
  const { lines } = useStore(kind.lines ?? NO_LINES);
  // Typing and pressing come first while a long list is being arranged.
  const shown = useDeferredValue(
    useSlice(feed, ({ messages, hasMore, loadingMore }) => ({ messages, hasMore, loadingMore })),
  );
  // The deferred slice may lag behind the feed for a moment, but its messages and flags come from
  // one state and so fit each other.
  const rows = useMemo(() => {
    const { loadingMore: isLoadingMore, ...held } = shown;
    return timelineRows({ ...held, isLoadingMore, lines, groupBreakMs });
  }, [shown, lines, groupBreakMs]);
  // Read once without subscribing; these are actions and not something to show.
  const { setList, handleScroll } = feed.getState();
  return (
    // The list scrolls, and is walked through, like any other text.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div className="message-list-scroller" onKeyDown={walkMessages}>
      <VirtualList
        items={rows}
        renderItem={renderVirtualItem}
        onScroll={handleScroll}
        actionsRef={setList}
        estimatedItemSize={ESTIMATED_ROW_PX}
        stickToBottom
        bottomThreshold={endPx}
        initialScrollToBottom
      />
    </div>
  );
}

function renderVirtualItem(row: TimelineRow): ReactNode {
  switch (row.type) {
    case "loading":
      return <LoadingIndicator size="sm" label="Загрузка старых сообщений..." />;
    case "system":
      return (
        <p id={`message-${row.id}`} className="system-message">
          <LongText text={row.message.content} />
        </p>
      );
    // The remaining type is a message. Its row says whether it opens an author's run, which
    // decides between a full header and the small marks.
    default:
      return <MessageItem message={row.message} isFirst={row.isFirst} />;
  }
}

/** The arrow keys lead from message to message, beginning with the lowest one in view. */
function walkMessages(event: KeyboardEvent<HTMLElement>): void {
  // With Shift they extend what is selected.
  if ((event.key !== "ArrowUp" && event.key !== "ArrowDown") || event.shiftKey) return;
  const focused = event.target as HTMLElement;
  // Fields and sliders have a use for them.
  if (focused.matches("input, textarea, select")) return;
  // In document order, and just the rows that are in the DOM now. System lines have another class
  // and are stepped over.
  const messages = [...event.currentTarget.querySelectorAll<HTMLElement>(".message")];
  // Focus on a button or link inside a message counts as being on that message.
  const place = messages.findIndex((message) => message.contains(focused));
  // True for a direct child of the wrapper. Focus anywhere else outside a message leaves the
  // arrows to the browser.
  const isList = focused.parentElement === event.currentTarget;
  if (place < 0 && !isList) return;
  const step = event.key === "ArrowUp" ? -1 : 1;
  const bottom = event.currentTarget.getBoundingClientRect().bottom;
  // With the lower edge at 600 and messages ending at 520, 590 and 640, the first press of either
  // arrow picks the one at 590. From then on it goes one up or down; past either end the index
  // yields undefined and the focus stays.
  const next =
    place < 0
      ? messages.findLast((message) => message.getBoundingClientRect().bottom <= bottom)
      : messages[place + step];
  // Keeps the browser from scrolling by its own step as well, also at the ends.
  event.preventDefault();
  next?.focus();
}

function JumpToLatest() {
  const { feed } = useChat();
  const isAtBottom = useStore(feed, (state) => state.isAtBottom);
  const unreadCount = useStore(feed, (state) => state.unreadCount);
  // The button is there only while the reader is away from the bottom.
  if (isAtBottom) return null;
  return <ToLatestButton unreadCount={unreadCount} onPress={feed.getState().scrollToBottom} />;
}
