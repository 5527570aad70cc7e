import { useMemo } from "react";
import { useStore } from "zustand";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { useVoice } from "../../voice/VoiceProvider";
import { useGuildPage } from "../page/guildPageContext";
import type { VoiceOccupant } from "../page/guildState";

interface OwnRoom {
  ownId: Id | null;
  isIn: boolean;
  userIds: readonly Id[];
}

/**
 * Who sits in a voice channel. Of the own one the client may know before the service tells, and whether the
 * user is in it, it knows better. `room` is null for all others.
 */
function occupantsOf(
  told: readonly VoiceOccupant[] | undefined,
  room: OwnRoom | null,
): readonly VoiceOccupant[] {
  const present = told ?? room?.userIds.map((userId) => ({ userId })) ?? [];
  return room && !room.isIn ? present.filter(({ userId }) => userId !== room.ownId) : present;
}

export function useOccupants(channelId: Id): readonly VoiceOccupant[] {
  const { guild } = useGuildPage();
  const told = useStore(guild, ({ voiceUsersByChannel }) => voiceUsersByChannel.get(channelId));
  const ownId = useAuth((auth) => toId(auth.user?.id));
  const room = useVoice(({ voiceChannel, voiceConnected, voiceLeft, voiceUserIds }) =>
    toId(voiceChannel?.id) === channelId
      ? { ownId, isIn: voiceConnected && !voiceLeft, userIds: voiceUserIds }
      : null,
  );
  return useMemo(() => occupantsOf(told, room), [told, room]);
}
