/*
 * Ends a guild room's voice session, either as a bare cleanup or as a leave that also records
 * whether it was manual and clears the HUD. The cleanup settles the leave message or the routing
 * first, while the channel is still known, then clears the session, ends the media and resets the
 * state. The user list can outlive it, which leaving a channel relies on.
 */
import type { CleanupOptions, GuildVoiceRoom } from "./voiceRoom";
import { DEFAULT_VOICE_PERMISSIONS } from "./roomState";
import type { VoiceRouting } from "./voiceRouting";

export function cleanup(
  room: GuildVoiceRoom,
  routing: VoiceRouting,
  emitLeave: boolean,
  { preserveUsers, preserveRelay, preserveSocket }: CleanupOptions = {},
): void {
  const { state, session, dependencies, signalling } = room;
  // Kept in a local because connectedChannelId is cleared below, while the late diagnostics still
  // name this channel. The connected channel wins over the one in the state.
  const channelId = session.connectedChannelId ?? state.getState().channelId;
  session.number += 1;
  dependencies.diagnostics()?.mark("guild-cleanup:start", { channelId, emitLeave, preserveSocket });

  // The leave goes out as an event on a socket that is kept, or else through the routing. Without
  // a channel to leave, the routing is merely reset, and a preserved socket is left alone.
  const isLeaving = emitLeave && channelId !== null;
  if (isLeaving && preserveSocket) {
    signalling.emitVoiceEvent("voice.leave", { channelId });
  } else if (isLeaving) {
    routing.leave(channelId);
  } else if (!preserveSocket) {
    routing.resetVoiceSocketRouting();
  }

  session.connectedChannelId = null;
  session.voiceSessionId = null;
  session.lastMigrationSeq = 0;
  session.joining = null;
  // A caller that passes preserveRelay carries the forced relay over into the next session.
  if (!preserveRelay) session.forceRelay = false;
  endMedia(room);
  state.setState({
    connected: false,
    connecting: false,
    error: null,
    autoRetry: false,
    ...(!preserveUsers && { users: [] }),
    voiceStates: new Map(),
    voicePermissions: DEFAULT_VOICE_PERMISSIONS,
    serverMuted: false,
    serverDeafened: false,
  });

  dependencies.diagnostics()?.printSnapshot("guild-cleanup:after", { channelId });
  // Looks once more two seconds after a leave, to show what is still there by then.
  if (emitLeave) {
    dependencies.clock.after(2000, () =>
      dependencies.diagnostics()?.printSnapshot("guild-cleanup:after-delay", { channelId }),
    );
  }
}

/** Ends everything that is sent or received, and gives the devices back. */
export function endMedia(room: GuildVoiceRoom): void {
  const { session, producers } = room;
  // All four slots are stopped, so a camera or a shared screen does not run on into a next
  // session.
  for (const slot of ["microphone", "camera", "screen", "screenAudio"] as const) {
    producers.stopProducer(slot);
  }
  room.microphone.end();
  room.remoteMedia.cleanupConsumers();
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

export function leaveChannel(
  room: GuildVoiceRoom,
  { manual = true }: { manual?: boolean } = {},
): void {
  const { state, session, dependencies } = room;
  // The session's flags are set before the cleanup, which touches none of the three itself.
  session.manualLeave = manual;
  session.reconnectPending = false;
  session.notice = null;
  dependencies.voice.getState().setVoiceLeft(true);
  dependencies.callUi.getState().clearHud("guild");
  room.cleanup(true, { preserveUsers: true });
  const ownId = room.ownId();
  // The users were preserved above, so the others stay listed while the own id is taken out.
  state.setState(({ users }) => ({ users: users.filter((id) => id !== ownId) }));
}
