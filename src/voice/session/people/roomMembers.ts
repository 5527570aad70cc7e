/*
 * Carries the service's events about members into the room's state: `users` replaces the list of
 * ids, `state` merges in one member's voice state, and `states` replaces them all. Events that
 * `isHere` turns down change nothing.
 */
import { normalizeVoiceUserIds, toId } from "../../../core/recordFields";
import type { Id } from "../../../core/records";
import type { TalkingRoom } from "../talkingRoom";
import type { VoiceMemberState } from "../roomState";

/** Who is in the room and how, as the service tells it. */
export function followMembers(room: TalkingRoom): void {
  const { state, session, isHere } = room;

  room.onClose(
    room.signalling.listen({
      users(event?: { userIds?: unknown; users?: unknown }) {
        if (!isHere(event)) return;
        // The service may still count whoever has just left.
        const users = normalizeVoiceUserIds(event?.userIds ?? event?.users).filter(
          (id) => !session.manualLeave || id !== room.ownId(),
        );
        const { voiceStates } = state.getState();
        // Whoever is no longer listed loses his voice state. If nobody does, the old map itself is
        // kept, so that a comparison by identity sees no change.
        const remaining = [...voiceStates].filter(([id]) => users.includes(id));
        state.setState({
          users,
          voiceStates: remaining.length === voiceStates.size ? voiceStates : new Map(remaining),
        });
      },
      state(event?: VoiceMemberState) {
        if (!isHere(event)) return;
        const { voiceStates } = state.getState();
        // The later entry wins in a Map, so the new state replaces the member's old one as a
        // whole.
        state.setState({ voiceStates: new Map([...voiceStates, ...statesByUser([event])]) });
      },
      states(event?: { states?: unknown }) {
        if (!isHere(event) || !Array.isArray(event?.states)) return;
        state.setState({ voiceStates: statesByUser(event.states) });
      },
    }),
  );
}

export function statesByUser(states: readonly unknown[]): ReadonlyMap<Id, VoiceMemberState> {
  // Entries without a usable user id are left out; of two for one member the last stays.
  return new Map(
    (states as (VoiceMemberState | null | undefined)[]).flatMap((state) => {
      const userId = toId(state?.userId);
      return state && userId !== null ? [[userId, state] as const] : [];
    }),
  );
}
