/*
 * Takes a room out of its voice session and resets its state. The cleanup gives notice of leaving
 * or resets the routing, then clears the session fields, ends the media and writes the
 * disconnected state. Ending the media also stands alone: startVoice and a failed join call it to
 * clear a half-made session without the rest of the reset.
 */
import { NOTHING_OPEN } from "../ownWishes";
import { DEFAULT_VOICE_PERMISSIONS } from "../roomState";
import type { CleanupOptions, VoiceRoom } from "../voiceRoom";
import type { VoiceRouting } from "../line/voiceRouting";

export function cleanup(
  room: VoiceRoom,
  routing: VoiceRouting,
  emitLeave: boolean,
  { preserveUsers, preserveRelay, preserveSocket, preserveWishes }: CleanupOptions = {},
): void {
  const { kind, state, session, dependencies, signalling } = room;
  // Read before the fields are cleared below. The room actually connected to wins over the one now
  // chosen in the state.
  const roomId = session.connectedRoomId ?? state.getState().roomId;
  const place = { [kind.key]: roomId };
  const diagnose = (moment: string): void =>
    void dependencies.diagnostics()?.printSnapshot(`${kind.owner}-cleanup:${moment}`, place);
  const start = { ...place, emitLeave, preserveSocket };
  dependencies.diagnostics()?.mark(`${kind.owner}-cleanup:start`, start);
  session.number += 1;

  // With nothing to leave, a requested leave falls through: emitLeave true and a null roomId still
  // resets the routing, unless the socket is to be preserved.
  const isLeaving = emitLeave && roomId !== null;
  if (isLeaving && preserveSocket) {
    signalling.emitVoiceEvent("leave");
  } else if (isLeaving) {
    routing.leave(roomId);
  } else if (!preserveSocket) {
    routing.resetVoiceSocketRouting();
  }

  session.connectedRoomId = null;
  session.voiceSessionId = null;
  session.lastMigrationSeq = 0;
  // Lets the next startVoice begin its own join instead of returning this promise. The old join
  // clears the field only while it still holds its own promise.
  session.joining = null;
  session.failedJoins = 0;
  if (!preserveRelay) session.forceRelay = false;
  endMedia(room);
  state.setState({
    ...(!preserveWishes && { wishes: NOTHING_OPEN }),
    connected: false,
    connecting: false,
    errors: [],
    autoRetry: false,
    failed: false,
    ...(!preserveUsers && { users: [] }),
    voiceStates: new Map(),
    voicePermissions: DEFAULT_VOICE_PERMISSIONS,
    serverMuted: false,
    serverDeafened: false,
  });

  diagnose("after");
  if (emitLeave) dependencies.clock.after(2000, () => diagnose("after-delay"));
}

/** Ends everything that is sent or received. A camera and a screen run on for the next session, while they are wanted. */
export function endMedia(room: VoiceRoom): void {
  const { session, producers } = room;
  producers.stopProducer("microphone");
  producers.keepPictures();
  room.microphone.end();
  room.remoteMedia.cleanupConsumers();
  // Either transport may be null, since this also runs before a join and after one that failed
  // early.
  session.sendTransport?.close();
  session.recvTransport?.close();
  session.sendTransport = null;
  session.recvTransport = null;
  session.device = null;
  room.recovery.end();
  room.speaking.end();
  room.output.end();
  room.audio.closeAudioContext();
}
