/*
 * Shows who can be called into the voice channel and sends the invitations. The search text goes
 * to the room's invites and comes back through their state, where it narrows the list of
 * candidates. A press on a row calls `sendInvite`, and the row then follows the invite state and
 * the room's pending invitations to label and lock its button.
 */
import type { ReactNode } from "react";
import type { UserSummary } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { VirtualList } from "../../ui/list/VirtualList";
import { Modal } from "../../ui/Modal";
import { PersonRow } from "../../ui/people/PersonRow";
import { SearchField } from "../../ui/SearchField";
import { ListState } from "../../ui/states/ListState";
import { useVoice } from "../../voice/VoiceProvider";
import { inviteCandidates } from "./roomInvites";
import type { RoomInvitesState } from "./roomInvites";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";
import "../../ui/people/PeopleList.css";

function useInvites<T>(selector: (invites: RoomInvitesState) => T): T {
  return useSlice(useVoiceRoom().invites.state, selector);
}

/** Members of the guild who are not in the room, to be called into it. */
export function InviteWindow() {
  // `Candidates` is mounted only while the window is open, so the members aren't filtered behind a
  // closed one.
  return useInvites(({ inviteOpen }) => inviteOpen) ? <Candidates /> : null;
}

function Candidates() {
  const { room, invites } = useVoiceRoom();
  const { inviteQuery: query, inviteError } = useInvites((now) => now);
  const channelName = useVoice(({ voiceChannel }) => voiceChannel?.name);
  const members = useVoice(({ voiceMembers }) => voiceMembers);
  const users = useRoomState((state) => state.users);
  // Worked out at each drawing from the members, the people now in the room and the query.
  // Somebody who enters while the window is open therefore drops out of the list.
  const candidates = inviteCandidates(members, { users, ownId: room.ownId(), query });
  return (
    <Modal title="Позвать в голосовой канал" onClose={invites.close}>
      <p className="muted">Канал: #{channelName || "канал"}</p>
      <SearchField label="Поиск по имени..." value={query} onSearch={invites.search} />
      <ListState
        error={inviteError}
        isEmpty={candidates.length === 0}
        empty="Нет доступных участников."
      >
        {/* A server may have thousands of members. */}
        <VirtualList
          className="people-list"
          items={candidates}
          renderItem={drawCandidate}
          listKey={query}
          estimatedItemSize={48}
        />
      </ListState>
    </Modal>
  );
}

/**
 * Stands outside the component so that the list is given the same function at each drawing.
 */
const drawCandidate = (user: UserSummary): ReactNode => <Candidate user={user} />;

function Candidate({ user }: { user: UserSummary }) {
  const { invites } = useVoiceRoom();
  // The state holds a single busy id, so the rows of all the others stay free of this label.
  const isBusy = useInvites(({ inviteBusyId }) => inviteBusyId === user.id);
  // The pending invitations are keyed by call and not by user, so the user has to be looked for
  // among the values. While one is pending the button stays locked, which prevents a second call
  // to the same person.
  const isCalled = useRoomState(({ pendingInvites }) =>
    [...pendingInvites.values()].some(({ userId }) => userId === user.id),
  );
  return (
    <div className="row">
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
    </div>
  );
}

/**
 * Sending comes before ringing: a row that is both shows "Отправляем...".
 */
function inviteLabel(isBusy: boolean, isCalled: boolean): string {
  if (isBusy) return "Отправляем...";
  return isCalled ? "Звонок..." : "Позвать";
}
