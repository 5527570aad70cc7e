import type { StoreApi } from "zustand/vanilla";
import type { Id } from "../../src/core/records";
import type { RoomState } from "../../src/voice/session/roomState";
import type { VoiceRoom } from "../../src/voice/session/voiceRoom";
import { arrivalOf } from "./knownVoice";

type Room = Pick<VoiceRoom, "output" | "session">;

/** Plays what the others say, since browsers decode nothing else. The result tells what has come in. */
export function hearOthers(
  media: Pick<StoreApi<RoomState>, "getState" | "subscribe">,
  room: () => Room | undefined,
) {
  const players = new Map<Id, HTMLAudioElement>();
  media.subscribe(({ remoteStreams }, before) => {
    // Each element that plays changes the state again.
    if (remoteStreams === before.remoteStreams) return;
    for (const { userId, stream } of remoteStreams) {
      const player = players.get(userId) ?? new Audio();
      players.set(userId, player);
      room()?.output.registerAudioElement(userId, player, stream);
    }
    voices();
  });

  /** How the voices of the others arrive, by their ids. */
  const voices = () =>
    Object.fromEntries(
      media
        .getState()
        .remoteStreams.map(({ userId, stream }) => [
          userId,
          arrivalOf(stream.getAudioTracks()[0]!),
        ]),
    );

  /** Energy of what has arrived, which grows while there is something to hear; and pictures. */
  async function received() {
    const sum = { sound: 0, pictures: 0 };
    const report = await room()?.session.recvTransport?.getStats();
    report?.forEach((entry: Record<string, unknown>) => {
      if (entry.type !== "inbound-rtp") return;
      sum.sound += Number(entry.totalAudioEnergy ?? 0);
      sum.pictures += Number(entry.framesDecoded ?? 0);
    });
    return sum;
  }
  return { voices, received };
}
