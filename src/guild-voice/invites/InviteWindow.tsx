import type { UserSummary } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { Modal } from "../../ui/Modal";
import { PeopleList } from "../../ui/people/PeopleList";
import { PersonRow } from "../../ui/people/PersonRow";
import { useVoice } from "../../voice/VoiceProvider";
import { inviteCandidates } from "./roomInvites";
import type { RoomInvitesState } from "./roomInvites";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";

function useInvites<T>(selector: (invites: RoomInvitesState) => T): T {
  return useSlice(useVoiceRoom().invites.state, selector);
}

/** Members of the guild who are not in the room, to be called into it. */
export function InviteWindow() {
  return useInvites(({ inviteOpen }) => inviteOpen) ? <Candidates /> : null;
}

function Candidates() {
  const { room, invites } = useVoiceRoom();
  const { inviteQuery: query, inviteError } = useInvites((now) => now);
  const channelName = useVoice(({ voiceChannel }) => voiceChannel?.name);
  const members = useVoice(({ voiceMembers }) => voiceMembers);
  const users = useRoomState((state) => state.users);
  const candidates = inviteCandidates(members, { users, ownId: room.ownId(), query });
  return (
    <Modal title="Позвать в голосовой канал" onClose={invites.close}>
      <p className="muted">Канал: #{channelName || "канал"}</p>
      <PeopleList
        people={candidates}
        empty="Нет доступных участников."
        error={inviteError}
        search={{ label: "Поиск по имени...", text: query, onSearch: invites.search }}
      >
        {(user) => <Candidate key={user.id} user={user} />}
      </PeopleList>
      <div className="modal-actions">
        <button type="button" className="btn-ghost" onClick={invites.close}>
          Закрыть
        </button>
      </div>
    </Modal>
  );
}

function Candidate({ user }: { user: UserSummary }) {
  const { invites } = useVoiceRoom();
  const isBusy = useInvites(({ inviteBusyId }) => inviteBusyId === user.id);
  const isCalled = useRoomState(({ pendingInvites }) =>
    [...pendingInvites.values()].some(({ userId }) => userId === user.id),
  );
  return (
    <li className="row">
      <PersonRow user={user}>
        <button
          type="button"
          className="btn-ghost btn-small"
          disabled={isBusy || isCalled}
          onClick={() => void invites.sendInvite(user.id)}
        >
          {inviteLabel(isBusy, isCalled)}
        </button>
      </PersonRow>
    </li>
  );
}

function inviteLabel(isBusy: boolean, isCalled: boolean): string {
  if (isBusy) return "Отправляем...";
  return isCalled ? "Звонок..." : "Позвать";
}
