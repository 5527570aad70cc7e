/*
 * Lists the user's friends, each as a link to a direct dialog. The friends come from a shared
 * provider and the dialogs from the page's dialog list; the two are joined here by friend id on
 * every render, so a change in either shows up in the links.
 */
import { useEffect } from "react";
import { buildDirectDialogMap } from "../../core/dialogs/dialogPeople";
import { useFriends } from "../../core/people/FriendsProvider";
import { formatDisplayName } from "../../core/people/userTag";
import { useAuth } from "../../core/session/AuthProvider";
import { UserName } from "../../ui/people/UserName";
import { ListState } from "../../ui/states/ListState";
import { useDialogList } from "../dmPageContext";
import { DialogLink } from "../list/DialogLink";
import { FriendFace } from "../list/FriendFace";

/** All friends, each a way into the dialog. */
export function FriendsView() {
  const { friends, loading, failure, load, reload } = useFriends();
  // The void makes the effect return undefined; a returned promise would be taken by React for a
  // cleanup function.
  useEffect(() => void load(), [load]);
  const dialogs = useDialogList((list) => list.dialogs);
  const userId = useAuth((auth) => auth.user?.id);
  // A friend missing from this map gets a null dialogId, which is why the link is also given the
  // friend's id.
  const dialogIds = buildDirectDialogMap(dialogs, userId);
  return (
    <>
      <h2 className="group-title">Друзья</h2>
      <ListState
        loading={loading}
        loadingLabel="Загрузка списка..."
        error={failure && (failure.message ?? "Не удалось загрузить друзей.")}
        onRetry={reload}
        isEmpty={friends.length === 0}
        empty="Пока нет друзей."
      >
        <ul className="dm-friends">
          {friends.map((friend) => (
            <li key={friend.id} className="raised">
              <DialogLink
                dialogId={dialogIds.get(friend.id) ?? null}
                friendId={friend.id}
                label={formatDisplayName(friend)}
              >
                <FriendFace friend={friend} />
                <UserName user={friend} interactive={false} className="row-title" />
              </DialogLink>
            </li>
          ))}
        </ul>
      </ListState>
    </>
  );
}
