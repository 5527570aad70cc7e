/*
 * Draws the scrolling column of the direct message page: the referrals line, the friends, and the
 * group chats under their heading. useLines joins the dialog list, the friends and the user's id
 * into one flat array, useRenderLine turns an element of it into a row, and DialogEntries hands
 * both to the virtual list. The dialogs come from the page's store and the friends from their
 * provider, so loading, failure and retry are worked out over both sources together.
 */
import { useCallback, useEffect, useMemo } from "react";
import { useLocation, useParams, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { useFriends } from "../../core/people/FriendsProvider";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { VirtualList } from "../../ui/list/VirtualList";
import { ListState } from "../../ui/states/ListState";
import { useDMPage } from "../dmPageContext";
import { homeViewOf } from "../sections/homeViews";
import { friendEntries, groupEntries } from "./friendsAndGroups";
import type { DialogEntry } from "./friendsAndGroups";
import { DialogRow, ReferralsRow } from "./DialogRow";

/** Up to so many rows are all drawn, and the browser's own search finds every name. */
const MAX_DRAWN_WHOLE = 120;

/**
 * The fixed lines carry an id and nothing else. The renderer relies on that: a line without a
 * "dialog" field can't be a friend or a group, even though a friend's dialog may be null.
 */
type Line = DialogEntry | { id: "referrals" | "no-friends" | "groups" };

/** The referrals, the friends and the groups. */
export function DialogEntries({ onScroll }: { onScroll: () => void }) {
  const { dialogs } = useDMPage();
  const { isLoaded, loading, error, more, reload } = useStore(dialogs);
  const friends = useFriends();
  const { load } = friends;
  useEffect(() => void load(), [load]);
  const lines = useLines();
  const renderLine = useRenderLine();

  const failure =
    error ??
    more.error ??
    (friends.failure && (friends.failure.message ?? "Не удалось загрузить список друзей."));
  // Without the dialogs the friends would stand in another order, and move under the pointer.
  const isKnown = isLoaded && friends.isLoaded;
  // Until both sources are known the list counts as empty, unless something failed and there is
  // more than the referrals line to show. A failure with 1 line leaves it empty; a failure with 5
  // lines keeps them on the screen.
  return (
    <ListState
      loading={loading || friends.loading}
      error={failure}
      onRetry={() => {
        // The failure may have come from either source, so a retry reads both again.
        reload();
        friends.reload();
      }}
      isEmpty={!isKnown && !(failure && lines.length > 1)}
      empty=""
    >
      <VirtualList
        className="dm-list"
        items={lines}
        renderItem={renderLine}
        estimatedItemSize={48}
        overscanCount={lines.length > MAX_DRAWN_WHOLE ? 8 : lines.length}
        onScroll={onScroll}
      />
    </ListState>
  );
}

/**
 * The note about having no friends waits for the friends to be loaded, since an empty array before
 * that says nothing yet. The heading of the groups appears only with at least one group under it.
 */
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
  // On /dm/5 the referrals are never marked as open, whatever the query says.
  const isReferrals = pathname === "/dm" && homeViewOf(query) === "referrals";
  return useCallback(
    (line: Line) => {
      // The order of these checks matters: the two known ids go first, so that the line still
      // without a dialog field can only be the heading.
      if (line.id === "referrals") return <ReferralsRow isOpen={isReferrals} />;
      if (line.id === "no-friends") return <p className="caption dm-list-note">Пока нет друзей.</p>;
      if (!("dialog" in line)) return <h3 className="group-title truncate">Групповые чаты</h3>;
      const { dialog, friend, label } = line;
      // A friend without a dialog has null here, and openId may have no value either; the null
      // check keeps such a row from looking open.
      const isOpen = dialog !== null && dialog.id === openId;
      return <DialogRow {...{ dialog, friend, label, isOpen }} />;
    },
    [openId, isReferrals],
  );
}
