/*
 * Lists the pending invitations with ways to accept or decline each, and shows why the last answer
 * was refused. An answered invitation leaves the list through the stores, so the tab only has to
 * render what they hold.
 */
import { useStore } from "zustand";
import type { Id } from "../../core/records";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { InviteCard } from "../InviteCard";
import type { TabProps } from "./MyServersTab";

export function InvitationsTab({ directory }: TabProps) {
  const { guilds, invitations } = directory.getState().lists;
  const list = useStore(invitations.list);
  const { answering, error: refusal, accept, decline } = useStore(invitations.answers);

  async function enter(inviteId: Id): Promise<void> {
    // Accepting adds a guild to the user's own, so their list is read again, but only when the
    // answer went through. Declining changes no membership and goes without it.
    if (await accept(inviteId)) guilds.getState().reload();
  }

  return (
    <>
      <ErrorText>{refusal}</ErrorText>
      <ListState
        {...list}
        onRetry={list.reload}
        isEmpty={list.value.length === 0}
        empty="Новых приглашений нет."
      >
        <ul className="directory-invites">
          {list.value.map((invite) => (
            <InviteCard
              key={invite.id}
              invite={invite}
              busy={answering.has(invite.id)}
              onAccept={() => void enter(invite.id)}
              onReject={() => void decline(invite.id)}
            />
          ))}
        </ul>
      </ListState>
    </>
  );
}
