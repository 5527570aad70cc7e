import { useCallback, useEffect, useMemo, useRef } from "react";
import { useLocation, useParams, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { useFriends } from "../../core/people/FriendsProvider";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { VirtualList } from "../../ui/list/VirtualList";
import { ListState } from "../../ui/states/ListState";
import { useDMPage } from "../dmPageContext";
import { homeViewOf } from "../sections/homeViews";
import { friendEntries, groupEntries } from "./dialogEntries";
import type { DialogEntry } from "./dialogEntries";
import { DialogRow, ReferralsRow } from "./DialogRow";

/** Up to so many rows are all drawn, and the browser's own search finds every name. */
const MAX_DRAWN_WHOLE = 120;
const NEAR_END_PX = 24;

type Line = DialogEntry | { id: "referrals" | "no-friends" | "groups" };

/** The referrals, the friends and the groups. */
export function DialogEntries({ onScroll }: { onScroll: () => void }) {
  const { dialogs } = useDMPage();
  const { isLoaded, loading, error, more, reload } = useStore(dialogs);
  const friends = useFriends();
  const { load } = friends;
  useEffect(() => void load(), [load]);
  const lines = useLines();
  const { scrollerRef, readOn } = useReadOn(lines);
  const renderLine = useRenderLine();

  const failure =
    error ??
    more.error ??
    (friends.failure && (friends.failure.message ?? "Не удалось загрузить список друзей."));
  // Without the dialogs the friends would stand in another order, and move under the pointer.
  const isKnown = isLoaded && friends.isLoaded;
  return (
    <>
      {more.busy && <LoadingIndicator inline size="sm" label="Загрузка диалогов..." />}
      <ListState
        loading={loading || friends.loading || !(isKnown || failure)}
        error={failure}
        onRetry={() => {
          reload();
          void load({ force: true });
        }}
        isEmpty={!isKnown && !(failure && lines.length > 1)}
        empty=""
      >
        <VirtualList
          className="dm-list"
          outerRef={scrollerRef}
          items={lines}
          renderItem={renderLine}
          estimatedItemSize={48}
          overscanCount={lines.length > MAX_DRAWN_WHOLE ? 8 : lines.length}
          onScroll={() => {
            onScroll();
            readOn();
          }}
        />
      </ListState>
    </>
  );
}

function useLines(): readonly Line[] {
  const dialogs = useStore(useDMPage().dialogs, (list) => list.dialogs);
  const { friends, isLoaded } = useFriends();
  const userId = useAuth((auth) => auth.user?.id);
  return useMemo(() => {
    const groups = groupEntries(dialogs, userId);
    return [
      { id: "referrals" },
      ...friendEntries(friends, dialogs, userId),
      ...(isLoaded && friends.length === 0 ? [{ id: "no-friends" } as const] : []),
      ...(groups.length > 0 ? [{ id: "groups" } as const] : []),
      ...groups,
    ];
  }, [dialogs, friends, isLoaded, userId]);
}

function useRenderLine() {
  const openId = toId(useParams().id);
  const { pathname } = useLocation();
  const [query] = useSearchParams();
  const isReferrals = pathname === "/dm" && homeViewOf(query) === "referrals";
  return useCallback(
    (line: Line) => {
      if (line.id === "referrals") return <ReferralsRow isOpen={isReferrals} />;
      if (line.id === "no-friends") return <p className="caption dm-list-note">Пока нет друзей.</p>;
      if (!("dialog" in line)) return <h3 className="group-title">Групповые чаты</h3>;
      const { dialog, friend, label } = line;
      const isOpen = dialog !== null && dialog.id === openId;
      return <DialogRow {...{ dialog, friend, label, isOpen }} />;
    },
    [openId, isReferrals],
  );
}

/** Reads the next page near the end of the list, and by itself as long as the list is too short to scroll. */
function useReadOn(lines: readonly Line[]) {
  const { dialogs } = useDMPage();
  const { hasMore, loading, more } = useStore(dialogs);
  const scrollerRef = useRef<HTMLDivElement>(null);
  const readOn = useCallback(() => {
    const scroller = scrollerRef.current;
    if (!scroller) return;
    const { scrollHeight, scrollTop, clientHeight } = scroller;
    if (scrollHeight - scrollTop - clientHeight < NEAR_END_PX) dialogs.getState().loadMore();
  }, [dialogs]);
  const canGoOn = hasMore && !loading && !more.busy && !more.error;
  useEffect(() => {
    if (canGoOn) readOn();
  }, [canGoOn, lines, readOn]);
  return { scrollerRef, readOn };
}
