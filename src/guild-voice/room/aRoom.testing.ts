import { settled } from "../../core/aClock.testing";
import type { Channel, Id } from "../../core/records";
import { aroundRoom } from "../../voice/session/aVoiceRoom.testing";
import type { RoomDependencies } from "../../voice/session/roomDependencies";
import { messageOf } from "./guildRoomState";
import { createGuildVoiceRoom } from "./createGuildVoiceRoom";

export { GATEWAY } from "../../voice/session/aVoiceRoom.testing";

export const aVoiceChannel = (id: Id, changes: Partial<Channel> = {}): Channel => ({
  id,
  name: `Комната ${id}`,
  type: "voice",
  position: id,
  guildId: 7,
  ...changes,
});

/** For tests: the guild's voice room of the member 1, and all that is around it. It is in no channel yet. */
export function aRoom(changes: Partial<RoomDependencies> = {}) {
  const { dependencies, ...around } = aroundRoom(changes);
  const { voice, log } = around;
  const room = createGuildVoiceRoom({
    ...dependencies,
    closeDmCall: (channelId) => log.push(`close calls for ${channelId}`),
    tellUser: ({ text }) => log.push(`tell: ${text}`),
  });
  const pick = (channelId: Id): void => {
    voice.getState().setVoiceChannel(aVoiceChannel(channelId));
    voice.getState().requestJoin();
  };
  return {
    ...around,
    room,
    state: () => {
      const now = room.state.getState();
      return { ...now, muted: !now.wishes.microphone, error: messageOf(now) };
    },
    /** What a press on a channel does. */
    pick,
    join: async (channelId: Id) => {
      pick(channelId);
      await settled();
    },
  };
}
