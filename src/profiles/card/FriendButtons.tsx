/*
 * Draws the one control that fits the friendship between the user and the person on the card. The
 * component makes its own friendship store over the shared friends store, starts it on mounting
 * and stops it on leaving. The store's state then picks a button, a pair of buttons or a plain
 * fact, and presses go back into the store's actions.
 */
import { useContext, useEffect, useState } from "react";
import { useStore } from "zustand";
import { FriendsContext } from "../../core/people/FriendsProvider";
import type { Id } from "../../core/records";
import { pressOnce } from "../../ui/pressOnce";
import { ErrorText } from "../../ui/states/ErrorText";
import { createFriendship } from "../friendshipStore";

interface Props {
  userId: Id;
  /**
   * The request is sent by this name, while the store finds the person in the lists by userId.
   */
  username: string;
}

/** Asks for friendship, answers the other's request, or says how things stand. */
export function FriendButtons({ userId, username }: Props) {
  const friends = useContext(FriendsContext);
  // Thrown before the store is made, which cannot follow the list of friends without this context.
  if (!friends) throw new Error("A profile card needs FriendsProvider above it.");
  // The initializer runs for the first render only, so the store stays bound to that userId while
  // the component is mounted.
  const [store] = useState(() => createFriendship(userId, friends));
  // What start returns is the effect's cleanup: it ends the subscription and makes replies still
  // on their way outdated.
  useEffect(() => store.getState().start(), [store]);
  const { friendship, busy, error, addFriend, acceptFriend, declineFriend } = useStore(store);

  // Keyed by the states of FriendStatus, so a new state there needs an entry here. On declining,
  // the explicit aria-busy comes after the spread and therefore overrides it.
  const buttons = {
    none: (
      <button type="button" className="btn" {...pressOnce(() => void addFriend(username), busy)}>
        {busy ? "Подождите..." : "+ Добавить в друзья"}
      </button>
    ),
    incoming: (
      <>
        <button type="button" className="btn" {...pressOnce(() => void acceptFriend(), busy)}>
          {busy ? "Подождите..." : "Принять"}
        </button>
        <button
          type="button"
          className="btn-ghost"
          {...pressOnce(() => void declineFriend(), busy)}
          aria-busy={false}
        >
          Отклонить
        </button>
      </>
    ),
    outgoing: <Fact>Запрос отправлен</Fact>,
    friend: <Fact>✓ В друзьях</Fact>,
  };
  return (
    <>
      {friendship ? buttons[friendship.state] : <Fact isHidden>+ Добавить в друзья</Fact>}
      <ErrorText>{error}</ErrorText>
    </>
  );
}

/** Stands where a button would; hidden, it keeps the place of one that is not known yet. */
function Fact({ isHidden = false, children }: { isHidden?: boolean; children: string }) {
  // A disabled button takes the same room as a live one, so the card does not jump when the state
  // changes.
  return (
    <button
      type="button"
      className="btn-ghost"
      disabled
      style={isHidden ? { visibility: "hidden" } : undefined}
    >
      {children}
    </button>
  );
}
