import type { UserSummary } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { UserName } from "../../ui/people/UserName";
import { Avatar } from "../../ui/Avatar";
import { Modal } from "../../ui/Modal";
import { SearchField } from "../../ui/SearchField";
import { useVoice } from "../../voice/VoiceProvider";
import { inviteCandidates } from "./roomInvites";
import type { RoomInvitesState } from "./roomInvites";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";
import "./InviteWindow.css";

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
    <Modal title="Позвать в голосовой канал" className="voice-invite" onClose={invites.close}>
      <p className="muted">Канал: #{channelName || "канал"}</p>
      <SearchField label="Поиск по имени..." value={query} onSearch={invites.search} />
      {inviteError && <p className="error-text">{inviteError}</p>}
      {candidates.length > 0 ? (
        <ul className="voice-invite-list">
          {candidates.map((user) => (
            <Candidate key={user.id} user={user} />
          ))}
        </ul>
      ) : (
        <p className="list-state">Нет доступных участников.</p>
      )}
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
      <Avatar image={user.avatar} name={user.username} />
      <span className="row-text">
        <UserName user={user} className="row-title" />
      </span>
      <button
        type="button"
        className="btn-ghost btn-small"
        disabled={isBusy || isCalled}
        onClick={() => void invites.sendInvite(user.id)}
      >
        {inviteLabel(isBusy, isCalled)}
      </button>
    </li>
  );
}

function inviteLabel(isBusy: boolean, isCalled: boolean): string {
  if (isBusy) return "Отправляем...";
  return isCalled ? "Звонок..." : "Позвать";
}
