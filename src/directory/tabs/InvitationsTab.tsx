import { useStore } from "zustand";
import type { Id } from "../../core/records";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { InviteCard } from "../InviteCard";
import type { TabProps } from "./MyServersTab";

export function InvitationsTab({ directory }: TabProps) {
  const { guilds, invitations } = directory.getState().lists;
  const { items, loading, error, reload } = useStore(invitations.list);
  const { answering, error: refusal, accept, decline } = useStore(invitations.answers);

  async function enter(inviteId: Id): Promise<void> {
    if (await accept(inviteId)) void guilds.getState().load({ force: true });
  }

  return (
    <>
      <ErrorText>{refusal}</ErrorText>
      <ListState
        loading={loading}
        error={error}
        onRetry={reload}
        isEmpty={items.length === 0}
        empty="Новых приглашений нет."
      >
        <ul className="directory-invites">
          {items.map((invite) => (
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
