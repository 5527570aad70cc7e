import type { VoiceChannelUsers } from "../../core/api/guildVoice";
import { listOf, toId, toIds } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { keepUnchanged } from "../../core/keepUnchanged";
import type { VoiceOccupant } from "./guildState";

/** Who sits where; a channel without people has no entry. */
type VoiceOccupants = ReadonlyMap<Id, readonly VoiceOccupant[]>;

export const NOBODY: VoiceOccupants = new Map();

/**
 * Lays what the service tells of some channels over what is known of all. Somebody sits in one
 * channel only: the one named last.
 */
export function withVoiceUsers(
  occupants: VoiceOccupants,
  entries: VoiceChannelUsers[],
): VoiceOccupants {
  let next = occupants;
  for (const entry of listOf(entries)) {
    const channelId = toId(entry?.channelId);
    if (channelId === null) continue;
    const known = next.get(channelId) ?? [];
    const present = keepUnchanged(known, occupantsOf(entry), ({ userId }) => userId);
    const presentIds = new Set(present.map(({ userId }) => userId));
    // Who is in this channel now has left all others, and who is not named has left it.
    next = keepOnly(next, (id, { userId }) => (id === channelId) === presentIds.has(userId));
    if (present.length > 0 && next.get(channelId) !== present) {
      next = new Map(next).set(channelId, present);
    }
  }
  return next;
}

/** Takes a user out of one channel, or out of all. */
export function withoutVoiceUser(
  occupants: VoiceOccupants,
  userId: Id,
  channelId: Id | null,
): VoiceOccupants {
  return keepOnly(
    occupants,
    (id, occupant) => occupant.userId !== userId || (channelId !== null && id !== channelId),
  );
}

/** Channels that lose nobody stay the same, so that their people are not drawn anew. */
function keepOnly(
  occupants: VoiceOccupants,
  stays: (channelId: Id, occupant: VoiceOccupant) => boolean,
): VoiceOccupants {
  let next = occupants;
  for (const [id, present] of occupants) {
    const staying = present.filter((occupant) => stays(id, occupant));
    if (staying.length === present.length) continue;
    const changed = new Map(next).set(id, staying);
    if (staying.length === 0) changed.delete(id);
    next = changed;
  }
  return next;
}

function occupantsOf({ users, userIds }: VoiceChannelUsers): VoiceOccupant[] {
  if (!Array.isArray(users)) {
    return toIds(userIds).map((userId) => ({ userId }));
  }
  return users.flatMap((user) => {
    const fields = typeof user === "object" ? user : { userId: user };
    const userId = toId(fields?.userId ?? fields?.id);
    return userId === null ? [] : [{ ...fields, userId }];
  });
}
