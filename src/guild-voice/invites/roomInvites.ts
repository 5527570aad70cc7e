/*
 * Sends invitations into the guild's voice room and tracks those still without an answer. What the
 * inviting panel shows lives in a store made here, while the pending invitations live in the
 * room's own state. An invitation becomes pending once the service has replied with a call id. It
 * ends on an answer, on the local time limit, when the called user appears in the room, or when
 * the room changes channel.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { toId } from "../../core/recordFields";
import type { GuildMember, Id, UserSummary } from "../../core/records";
import { toText } from "../../core/toText";
import { Refusal } from "../../voice/session/joining/voiceRequest";
import type { GuildVoiceRoom } from "../room/guildVoiceRoom";
import { INVITE_LIMIT_MS } from "./inviteLimit";

export interface RoomInvitesState {
  readonly inviteOpen: boolean;
  readonly inviteQuery: string;
  /** Whose invitation is on its way to the service: one at a time. */
  readonly inviteBusyId: Id | null;
  readonly inviteError: string | null;
}

/** Calls other members of the guild into the room. Whoever is called stands in the room's state. */
export interface RoomInvites {
  readonly state: StoreApi<RoomInvitesState>;
  readonly open: () => void;
  readonly close: () => void;
  readonly search: (inviteQuery: string) => void;
  readonly sendInvite: (targetId: Id) => Promise<void>;
}

interface InviteEvent {
  callId?: unknown;
}

/**
 * Leaves inviteBusyId out on purpose: losing the connection resets the rest, but a request still
 * on its way keeps its lock until sendInvite lets go of it.
 */
const CLOSED = { inviteOpen: false, inviteQuery: "", inviteError: null };

export function roomInvites(room: GuildVoiceRoom): RoomInvites {
  const invites = createStore<RoomInvitesState>(() => ({ ...CLOSED, inviteBusyId: null }));

  function addPendingInvite(callId: string, userId: Id): void {
    const { clock } = room.dependencies;
    const createdAt = clock.now();
    room.state.setState(({ pendingInvites }) => ({
      pendingInvites: new Map([...pendingInvites, [callId, { callId, userId, createdAt }]]),
    }));
    // The timer runs on even if an answer comes first; by then the id is gone from the map and
    // endInvite changes nothing.
    clock.after(INVITE_LIMIT_MS, () => endInvite({ callId }));
  }

  // Writes only when something was dropped, so a call that removes nothing does not hand the
  // room's followers a new Map.
  function keepPending(isKept: (userId: Id, callId: string) => boolean): void {
    const { pendingInvites } = room.state.getState();
    const kept = [...pendingInvites].filter(([callId, { userId }]) => isKept(userId, callId));
    if (kept.length < pendingInvites.size) {
      room.state.setState({ pendingInvites: new Map(kept) });
    }
  }

  function endInvite(event?: InviteEvent): void {
    // The id stored by sendInvite went through toText as well, so both are compared in the same
    // form.
    const ended = toText(event?.callId);
    keepPending((_, callId) => callId !== ended);
  }

  room.onClose(
    room.signalling.listen({
      "invite.accept": endInvite,
      "invite.reject": endInvite,
      "invite.timeout": endInvite,
    }),
  );
  room.follow(
    () => [room.state.getState().users],
    (users) => keepPending((userId) => !users.includes(userId)),
  );
  room.follow(
    () => [room.state.getState().roomId],
    () => keepPending(() => false),
  );
  room.follow(
    () => [room.state.getState().connected],
    (connected) => {
      // Also drops the query and the error, whereas close() only hides the panel and leaves the
      // query for the next opening.
      if (!connected) invites.setState(CLOSED);
    },
  );

  return {
    state: invites,
    open: () => invites.setState({ inviteOpen: true, inviteError: null }),
    close: () => invites.setState({ inviteOpen: false }),
    search: (inviteQuery) => invites.setState({ inviteQuery }),
    async sendInvite(targetId) {
      const { roomId } = room.state.getState();
      const userId = toId(targetId);
      // The busy check and the write below both run before the first await, so a second press
      // cannot slip in between. The roomId read above is kept to be compared after the reply.
      if (roomId === null || userId === null || invites.getState().inviteBusyId !== null) return;
      invites.setState({ inviteError: null, inviteBusyId: userId });
      try {
        const reply = await room.signalling.emitVoiceAsync<InviteEvent>("invite", { userId });
        const callId = toText(reply?.callId);
        // Of a channel that the room has left meanwhile nobody hears how it ends.
        if (callId && room.state.getState().roomId === roomId) {
          addPendingInvite(callId, userId);
        }
      } catch (error) {
        invites.setState({
          inviteError:
            error instanceof Refusal ? error.message : "Не удалось отправить приглашение.",
        });
      } finally {
        invites.setState({ inviteBusyId: null });
      }
    },
  };
}

/** Who can be called: members of the guild who are not in the room, by part of their name. */
export function inviteCandidates(
  members: readonly GuildMember[],
  { users, ownId, query }: { users: readonly Id[]; ownId: Id | null; query: string },
): UserSummary[] {
  // A blank query becomes "", which every name includes, so all candidates are listed; " An "
  // becomes "an" and finds "Ivan".
  const wanted = query.trim().toLowerCase();
  return members
    .map(({ user }) => user)
    .filter((user) => {
      const id = toId(user?.id);
      // A member whose id toId turns down is dropped here, before username is read.
      if (id === null || id === ownId || users.includes(id)) return false;
      return user.username.toLowerCase().includes(wanted);
    });
}
