/*
 * Shows the recent contacts as a strip that ends with an invitation. useContacts joins the
 * readings of dialogs and friends into one list with one waiting flag and one error; ghosts fill
 * the strip while it waits. One useDirectDialog serves all the pills, so its error appears once
 * above them, and chosenId tells which pill its busy flag belongs to.
 */
import { ChevronRight, Plus, Users } from "lucide-react";
import { useMemo, useState } from "react";
import { Link, useNavigate } from "react-router";
import { useFriends } from "../../core/people/FriendsProvider";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { useDirectDialog } from "../../ui/people/useDirectDialog";
import { wheelSideways } from "../../ui/wheelSideways";
import { useDialogs } from "../homeContext";
import { HomeHeading } from "../HomeHeading";
import { ContactPill } from "./ContactPill";
import { recentContactsOf } from "./recentContacts";

const INVITE_PATH = "/dm?view=referrals";

/** Whom the user talks to, side by side. */
export function Contacts() {
  const { contacts, isWaiting, error, read } = useContacts();
  const dialog = useDirectDialog();
  const [chosenId, choose] = useState<Id | null>(null);
  const navigate = useNavigate();
  // ListState is told that the list is never empty, as the invitation is always in it. The words
  // for having no contacts follow below the strip, once nothing is awaited and nothing failed.
  return (
    <section className="home-contacts">
      <HomeHeading icon={Users} title="Недавние контакты">
        <Link to="/dm">
          Чаты
          <ChevronRight aria-hidden size={16} strokeWidth={2} />
        </Link>
      </HomeHeading>
      <ErrorText>{dialog.error}</ErrorText>
      <ListState error={error} onRetry={read} isEmpty={false} empty="">
        <ul ref={wheelSideways} className="home-contacts-strip" aria-busy={isWaiting}>
          {isWaiting && [1, 2, 3, 4].map((place) => <li key={place} className="home-ghost" />)}
          {contacts.map((contact) => (
            <ContactPill
              key={contact.user.id}
              contact={contact}
              openDialog={(userId) => {
                // Chosen before the dialog is asked for, so that the busy flag lands on the
                // pressed pill and not on the one pressed before it.
                choose(userId);
                return dialog.openDialog(userId);
              }}
              busy={dialog.busy && contact.user.id === chosenId}
            />
          ))}
          <li>
            <Link to={INVITE_PATH} className="home-contact is-invitation">
              <Plus aria-hidden size={24} strokeWidth={1.75} />
              Пригласить друга
            </Link>
          </li>
        </ul>
      </ListState>
      {!isWaiting && !error && contacts.length === 0 && (
        <div className="home-empty">
          <p>Список друзей пока пуст.</p>
          <button
            type="button"
            className="btn-ghost btn-small"
            onClick={() => void navigate(INVITE_PATH)}
          >
            Пригласить друга
          </button>
        </div>
      )}
    </section>
  );
}

/** Dialogs and friends together: nobody is missed before both have been read. */
function useContacts() {
  const userId = useAuth((auth) => toId(auth.user?.id));
  const dialogs = useDialogs();
  const friends = useFriends();
  const contacts = useMemo(
    () => recentContactsOf(dialogs.value, friends.friends, userId),
    [dialogs.value, friends.friends, userId],
  );
  // Stays null without a failure, which the check of isFriendsTurn relies on; a failure without a
  // message gets a general one.
  const failure = friends.failure && (friends.failure.message ?? "Не удалось загрузить друзей.");
  // An error ends the wait as well, or the ghosts would stay for good beside it.
  const isDialogsTurn = !dialogs.isLoaded && dialogs.error === null;
  // Friends are waited for just when the dialogs gave nobody: with one direct dialog read, the
  // strip shows without them.
  const isFriendsTurn = contacts.length === 0 && !friends.isLoaded && failure === null;
  const isWaiting = isDialogsTurn || isFriendsTurn;
  // While waiting, the contacts are held back. Friends that arrive before the dialogs would
  // otherwise fill the strip, to be replaced a moment later.
  return {
    contacts: isWaiting ? [] : contacts,
    isWaiting,
    error: dialogs.error ?? failure,
    read: () => {
      dialogs.reload();
      friends.reload();
    },
  };
}
