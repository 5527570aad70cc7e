/*
 * Greets the user by name, with a mood to choose, a count of friends online and the main actions
 * of the page. Three of the actions hand a HomeWindow to onOpen and leave the opening to the
 * parent; support is a page of its own and is navigated to. The mood menu keeps its open state to
 * itself.
 */
import { Headphones, LifeBuoy, MessagesSquare, Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { useFriends } from "../../core/people/FriendsProvider";
import { formatDisplayName } from "../../core/people/userTag";
import { effectiveStatusOf } from "../../core/presence/effectiveStatus";
import { useOnline } from "../../core/presence/OnlineProvider";
import { useAuth } from "../../core/session/AuthProvider";
import { MoodButton, MoodMenu } from "../../ui/people/MoodMenu";
import { usePopup } from "../../ui/usePopup";

/** What opens over the page. */
export type HomeWindow = "connect" | "found" | "friend";

interface Props {
  onOpen: (window: HomeWindow) => void;
}

export function Greeting({ onOpen }: Props) {
  const name = useAuth((auth) => formatDisplayName(auth.user));
  const navigate = useNavigate();
  return (
    <header className="home-greeting">
      <span className="home-hand" aria-hidden>
        👋
      </span>
      <div className="home-greeting-text">
        <h1 className="page-title">Привет, {name}</h1>
        <Mood />
        <FriendsOnline />
      </div>
      <div className="home-actions">
        <button type="button" className="btn" onClick={() => onOpen("connect")}>
          <Headphones aria-hidden size={18} strokeWidth={1.75} />
          Подключиться
        </button>
        <button type="button" className="btn-ghost" onClick={() => onOpen("found")}>
          <Plus aria-hidden size={18} strokeWidth={1.75} />
          Создать сервер
        </button>
        <button type="button" className="btn-ghost" onClick={() => onOpen("friend")}>
          <MessagesSquare aria-hidden size={18} strokeWidth={1.75} />
          Найти друзей
        </button>
        <button type="button" className="btn-ghost" onClick={() => void navigate("/support")}>
          <LifeBuoy aria-hidden size={18} strokeWidth={1.75} />
          Написать в поддержку
        </button>
      </div>
    </header>
  );
}

/**
 * The area of the popup takes in the button, the cover and the menu alike. The cover exists just
 * while the menu is open and is kept from the Tab key and from screen readers, since it is there
 * for the pointer alone.
 */
function Mood() {
  const { isOpen, close, areaRef, opener } = usePopup();
  return (
    <div ref={areaRef} className="home-mood">
      <MoodButton {...opener} />
      {isOpen && (
        <>
          {/* Whoever closes the menu by a press beside it doesn't mean what lies there. */}
          <button
            type="button"
            className="home-mood-cover"
            tabIndex={-1}
            aria-hidden
            onClick={close}
          />
          <MoodMenu className="home-mood-menu" onChosen={close} />
        </>
      )}
    </div>
  );
}

function FriendsOnline() {
  const { friends, isLoaded } = useFriends();
  // The status comes from effectiveStatusOf, which weighs the live presence together with the one
  // in the friend's record. The count is taken inside the selector: a number compares equal when
  // nothing changed in it, whereas a filtered array would be new each time.
  const count = useOnline(
    (presence) =>
      friends.filter(({ id, status }) => effectiveStatusOf(presence, id, status) !== "offline")
        .length,
  );
  // Until the friends are loaded the count is left out, as it would say 0 of a list not yet read.
  // React renders nothing for false.
  return <p className="muted">Ты онлайн{isLoaded && ` • ${count} друзей в сети`}</p>;
}
