import { memo, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { CSSProperties, ReactNode, Ref, UIEvent } from "react";
import { flushSync } from "react-dom";
import { placesDrawn, rowsToDraw } from "./drawnRows";
import type { DrawnRows } from "./drawnRows";
import type { ListActions } from "./listActions";
import type { RowId } from "./rowOffsets";
import { createRowStage } from "./rowStage";
import type { RowStage } from "./rowStage";

interface Props<Item> {
  /** In the order shown. An item's `id` names its row, which keeps its height wherever it moves. */
  items: readonly Item[];
  /** Stays the same until something that it draws changes. */
  renderItem: (item: Item, index: number) => ReactNode;
  onScroll?: (event: UIEvent<HTMLElement>) => void;
  /** Receives the scrolling element. */
  outerRef?: Ref<HTMLDivElement>;
  actionsRef?: Ref<ListActions>;
  className?: string;
  containerClassName?: string;
  /** In a page that scrolls too, `overscrollBehavior: "auto"` lets the page go on where the list ends. */
  style?: CSSProperties;
  listStyle?: CSSProperties;
  /** The height of a row that was never drawn. */
  estimatedItemSize?: number;
  overscanCount?: number;
  /** Another key is another list, which opens anew. Rows that come and go leave it the same. */
  listKey?: RowId | null;
  /** Holds a reader at the list's end, whatever grows or shrinks, until he moves away from it. */
  stickToBottom?: boolean;
  /** For what grows at its end, like messages; other lists open at their top, and show what is new there. */
  initialScrollToBottom?: boolean;
  /** Nearer than this, in pixels, who comes down is back at the end. */
  bottomThreshold?: number;
}

// The stage sets the heights and places: the styles here never change, so React leaves them alone.
const SCROLLER: CSSProperties = {
  position: "relative",
  overflow: "hidden scroll",
  overflowAnchor: "none",
  overscrollBehavior: "contain",
};
const BOX: CSSProperties = { position: "relative", width: "100%" };
const ROW: CSSProperties = {
  position: "absolute",
  left: 0,
  width: "100%",
  contain: "content",
};

/**
 * A scrolling list of any length, of which only the rows in view and a few beyond them exist. What the
 * reader looks at stays in its place whatever happens above it.
 */
export function VirtualList<Item extends object>({
  items,
  renderItem,
  onScroll,
  outerRef,
  actionsRef,
  className,
  containerClassName,
  style,
  listStyle,
  estimatedItemSize = 160,
  overscanCount = 6,
  listKey,
  stickToBottom = false,
  initialScrollToBottom: opensAtEnd = false,
  bottomThreshold = 24,
}: Props<Item>) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const boxRef = useRef<HTMLDivElement>(null);
  const ids = useMemo(() => rowIdsOf(items, listKey), [items, listKey]);
  const [drawnBefore, setDrawn] = useState<DrawnRows | null>(null);
  const [stage] = useState(() =>
    createRowStage({
      estimatedItemSize,
      endPx: bottomThreshold,
      draw(rows, atOnce) {
        const change = (): void => setDrawn((drawn) => drawn && { ...drawn, ...rows });
        if (atOnce) flushSync(change);
        else change();
      },
    }),
  );

  let drawn = drawnBefore;
  if (drawn?.ids !== ids) {
    const screenful = Math.ceil(window.innerHeight / estimatedItemSize) + overscanCount;
    drawn = rowsToDraw(drawn, { listKey, ids, opensAtEnd, screenful });
    setDrawn(drawn);
  }

  useImperativeHandle(outerRef, () => scrollerRef.current!, []);
  useImperativeHandle(actionsRef, () => stage, [stage]);
  useLayoutEffect(() => stage.mount(scrollerRef.current!, boxRef.current!), [stage]);
  useLayoutEffect(
    () => stage.arrange(drawn, { overscanCount, opensAtEnd, stickToBottom }),
    [stage, drawn, overscanCount, opensAtEnd, stickToBottom],
  );

  return (
    // By itself the browser goes to where the top and the end were before the rows there were drawn.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      ref={scrollerRef}
      className={className}
      style={{ ...SCROLLER, ...style }}
      // Its rows come and go: for the keyboard the list itself has to be there to scroll.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      onKeyDown={(event) => {
        const isInField = (event.target as Element).matches("input, textarea, [contenteditable]");
        const show = { Home: stage.showTop, End: stage.showEnd }[event.key];
        // With Shift it extends what is selected.
        if (!show || isInField || event.shiftKey) return;
        event.preventDefault();
        show();
      }}
      onScroll={(event) => {
        stage.handleScroll();
        onScroll?.(event);
      }}
    >
      <div ref={boxRef} className={containerClassName} style={{ ...listStyle, ...BOX }}>
        {placesDrawn(drawn).map((index) => {
          const id = ids[index]!;
          return <Row key={id} {...{ id, item: items[index]!, index, renderItem, stage }} />;
        })}
      </div>
    </div>
  );
}

interface RowProps<Item> extends Pick<Props<Item>, "renderItem"> {
  id: RowId;
  item: Item;
  index: number;
  stage: RowStage;
}

const Row = memo(function Row<Item>({ id, item, index, renderItem, stage }: RowProps<Item>) {
  const rowRef = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => stage.addRow(id, rowRef.current!), [stage, id]);
  return (
    <div ref={rowRef} style={ROW}>
      {renderItem(item, index)}
    </div>
  );
}) as <Item>(props: RowProps<Item>) => ReactNode;

function rowIdsOf(items: readonly object[], listKey: RowId | null | undefined): RowId[] {
  return items.map((item, index) =>
    "id" in item && item.id != null ? (item.id as RowId) : `${listKey ?? "list"}-${index}`,
  );
}
