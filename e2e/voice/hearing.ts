import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../src/core/records";
import type { RoomState } from "../../src/voice/session/roomState";
import type { VoiceRoom } from "../../src/voice/session/voiceRoom";

type Room = Pick<VoiceRoom, "output" | "session">;

/** Plays what the others say, since browsers decode nothing else. The result tells what has come in. */
export function hearOthers(
  media: Pick<StoreApi<RoomState>, "subscribe">,
  room: () => Room | undefined,
) {
  const players = new Map<Id, HTMLAudioElement>();
  const tracksOf = new Map<Id, string[]>();
  media.subscribe(({ remoteStreams }, before) => {
    // Each element that plays changes the state again.
    if (remoteStreams === before.remoteStreams) return;
    for (const { userId, stream } of remoteStreams) {
      tracksOf.set(
        userId,
        stream.getTracks().map(({ id }) => id),
      );
      const player = players.get(userId) ?? new Audio();
      players.set(userId, player);
      room()?.output.registerAudioElement(userId, player, stream);
    }
  });

  /** Energy of what has arrived, of all or of one, which grows while there is something to hear; and pictures. */
  return async function received(userId?: Id) {
    const sum = { sound: 0, pictures: 0 };
    const report = await room()?.session.recvTransport?.getStats();
    report?.forEach((entry: Record<string, unknown>) => {
      const isHis =
        userId === undefined || tracksOf.get(userId)?.includes(String(entry.trackIdentifier));
      if (entry.type !== "inbound-rtp" || !isHis) return;
      sum.sound += Number(entry.totalAudioEnergy ?? 0);
      sum.pictures += Number(entry.framesDecoded ?? 0);
    });
    return sum;
  };
}
