import { useCallback } from "react";
import type { ReactNode } from "react";
import type { Reading } from "../../core/api/reading";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { VirtualList } from "../../ui/list/VirtualList";
import { ListState } from "../../ui/states/ListState";

interface Props<Item> {
  list: Pick<Reading<readonly Item[]>, "value" | "loading" | "error">;
  onRetry: () => void;
  /** What an empty list says. */
  empty: ReactNode;
  /** Stays the same function until something that it draws changes. */
  renderCard: (item: Item) => ReactNode;
  /** Of a card that was never drawn. */
  estimatedHeight?: number;
  /** Another key is another list, which begins at its top. */
  listKey?: string;
}

/** Cards that fill the rest of their tab. Only those in view are drawn. */
export function CardList<Item extends object>(props: Props<Item>) {
  const { list, onRetry, empty, renderCard, estimatedHeight = 200, listKey } = props;
  const { value: items, loading, error } = list;
  const renderItem = useCallback(
    (item: Item) => (
      <div ref={leaveFocusAround} className="admin-card-place">
        {renderCard(item)}
      </div>
    ),
    [renderCard],
  );
  return (
    <ListState {...{ loading, error, onRetry }} isEmpty={items.length === 0} empty={empty}>
      <VirtualList
        className="admin-cards"
        style={{ overscrollBehavior: "auto" }}
        estimatedItemSize={estimatedHeight}
        {...{ items, renderItem, listKey }}
      />
    </ListState>
  );
}
