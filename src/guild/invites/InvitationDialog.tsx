/*
 * Offers two ways into a guild: a link with a chosen lifetime and number of uses, and a list of
 * friends with a button for each. Both work on one invitation store, created when the dialog
 * mounts and drawn through useForm. The link form calls createLink, while the friends' buttons
 * call inviteFriend and read from the sets of ids how far each invitation has come. The store's
 * error stands below both parts.
 */
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { useFriends } from "../../core/people/FriendsProvider";
import type { Id, UserSummary } from "../../core/records";
import { CopyButton } from "../../ui/CopyButton";
import { copyTextToClipboard } from "../../ui/copyTextToClipboard";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { NumberField } from "../../ui/forms/NumberField";
import { useForm } from "../../ui/forms/useForm";
import { Modal } from "../../ui/Modal";
import { PeopleList } from "../../ui/people/PeopleList";
import { PersonRow } from "../../ui/people/PersonRow";
import { pressOnce } from "../../ui/pressOnce";
import { ErrorText } from "../../ui/states/ErrorText";
import { showAnswer } from "../../ui/usePopup";
import { useGuildPage } from "../page/guildPageContext";
import { createInvitation } from "./invitation";
import type { Invitation } from "./invitation";
import "./invites.css";

/**
 * The keys are the values of the store's lifetime, and "timed" is also what brings up the field
 * for the minutes.
 */
const LIFETIMES = [
  { key: "timed", label: "На время" },
  { key: "permanent", label: "Постоянная" },
] as const;

interface Props {
  guildId: Id;
  onClose: () => void;
}

/** Lets others into the guild: by a link, or friend by friend. */
export function InvitationDialog({ guildId, onClose }: Props) {
  // The initializer runs only on the first render, so typed values and sent invitations survive
  // later ones. The store keeps the guildId it began with: to serve another guild, the dialog has
  // to be mounted anew. A link handed to onLink goes to the clipboard, and nothing waits for the
  // copying.
  const [invitation] = useState(() =>
    createInvitation({ guildId, onLink: (link) => void copyTextToClipboard(link) }),
  );
  const { form, field } = useForm(invitation);
  const { busy, error, lifetime, link, createLink } = form;
  return (
    <Modal title="Приглашение на сервер" onClose={onClose}>
      <p className="muted">Пригласите друзей напрямую или используйте ссылку.</p>
      <Form busy={busy} onSubmit={createLink}>
        <div className="invitation-kinds">
          <ChoiceField
            label="Тип ссылки"
            options={LIFETIMES}
            value={lifetime}
            onChoose={(chosen) => invitation.setState({ lifetime: chosen })}
          />
          <NumberField
            label="Макс. использований (0 = без лимита)"
            placeholder="0"
            {...field("maxUses")}
          />
        </div>
        {lifetime === "timed" && (
          <NumberField
            label="Срок действия (в минутах)"
            placeholder="60"
            {...field("durationMinutes")}
          />
        )}
        <SubmitButton>Создать ссылку</SubmitButton>
        {link && (
          <div ref={showAnswer} className="invitation-link">
            <output className="grow truncate">{link}</output>
            <CopyButton text={link} label="Копировать" className="btn-ghost btn-small" />
          </div>
        )}
      </Form>
      <section className="grid gap-8">
        <h3>Пригласить из друзей</h3>
        <Friends invitation={form} />
      </section>
      <ErrorText>{error}</ErrorText>
    </Modal>
  );
}

/**
 * Receives the whole form and spreads it into each button, so a change in either set of ids
 * reaches the rows from here.
 */
function Friends({ invitation }: { invitation: Invitation }) {
  const { friends, isLoaded, failure, load } = useFriends();
  // void keeps the result of load from being returned, as React would take it for the effect's
  // cleanup.
  useEffect(() => void load(), [load]);
  return (
    <PeopleList
      people={friends}
      empty="Друзей пока нет."
      loading={!isLoaded}
      error={failure && (failure.message ?? "Не удалось загрузить друзей.")}
    >
      {(friend) => (
        <li key={friend.id} className="row">
          <PersonRow user={friend}>
            <InviteButton friend={friend} {...invitation} />
          </PersonRow>
        </li>
      )}
    </PeopleList>
  );
}

function InviteButton({
  friend: { id },
  sendingIds,
  invitedIds,
  inviteFriend,
}: Invitation & { friend: UserSummary }) {
  // Membership comes from the guild page's maps and not from the invitation, so a friend who joins
  // while the dialog is open is shown as a member. The selector gives a boolean, so other people's
  // comings and goings do not redraw this button.
  const { maps } = useGuildPage();
  const isMember = useStore(maps, ({ memberByUserId }) => memberByUserId.has(id));
  // Kept by id, so that several invitations can be on their way at once, each shown on its own
  // row.
  const isSending = sendingIds.has(id);
  const isInvited = invitedIds.has(id);
  // Membership goes first: a friend who was invited and has since joined reads as being on the
  // server. Only membership sets the disabled attribute; the sending and invited states are passed
  // to pressOnce instead.
  const done = (isMember && "Уже на сервере") || (isInvited && "Приглашение отправлено");
  return (
    <button
      type="button"
      className="btn-ghost btn-small"
      disabled={isMember}
      {...pressOnce(() => void inviteFriend(id), isSending, isInvited)}
    >
      {done || (isSending ? "Отправляем..." : "Пригласить")}
    </button>
  );
}
