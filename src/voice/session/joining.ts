/*
 * Brings a guild voice session from a press or a reconnect to `connected`. `startVoice` clears
 * away the old media, opens a new session number and keeps the running promise in
 * `session.joining`; `join` then enters the channel, loads device and transports, and opens the
 * microphone while it receives the others. Whatever outlives its session number stops without
 * touching the state, because that belongs to the next session by then.
 */
import type { Id } from "../../core/records";
import { errorText } from "../../core/toText";
import type { GuildVoiceRoom } from "./voiceRoom";
import { enterChannel } from "./joinRequest";
import { endMedia } from "./leaving";
import { logVoiceDiag, stopwatch } from "./roomLog";
import { muteWithoutRight } from "../../guild-voice/room/roomRights";
import { loadDeviceAndTransports } from "./transports";
import type { VoiceRouting } from "./voiceRouting";

export function startVoice(
  room: GuildVoiceRoom,
  routing: VoiceRouting,
  { chosenByUser = false }: { chosenByUser?: boolean } = {},
): Promise<void> {
  const { state, session, dependencies } = room;
  const { connected, channelId } = state.getState();
  // Without a channel, or with a standing session, there is nothing to do, and even a press leaves
  // `muted` as it is.
  if (connected || channelId === null) return Promise.resolve();
  // Any other join must not open a microphone that its owner has shut.
  if (chosenByUser) {
    // Done before the check for a running join, so a press during an automatic join still unmutes
    // and drops the old notice.
    session.notice = null;
    state.setState({ muted: false });
  }
  // Callers during a join share its promise instead of starting a second one.
  if (session.joining) return session.joining;

  endMedia(room);
  routing.quitLeavingSocket();
  // Raised before `join` is called, because that takes hold of the number at once. All holders of
  // the old one are outdated from here on.
  session.number += 1;
  session.manualLeave = false;
  const joining = join(room, routing, channelId).finally(() => {
    // A newer join may have taken the place meanwhile; the older one must not clear it.
    if (session.joining === joining) session.joining = null;
  });
  session.joining = joining;
  // The notice keeps the reason for a reconnect readable until the join succeeds and clears it.
  state.setState({ connecting: true, error: session.notice });
  dependencies.voice.getState().setVoiceLeft(false);
  return joining;
}

/**
 * Brings a session up. Whoever leaves or chooses another channel meanwhile does not wait for it: it
 * notices after each step that it isn't wanted any more, and ends without a trace.
 */
async function join(room: GuildVoiceRoom, routing: VoiceRouting, channelId: Id): Promise<void> {
  const { state, session, remoteMedia, producers } = room;
  const isCurrent = room.holdSession();
  const total = stopwatch();
  const trail = (message: string, meta: Record<string, unknown>): void =>
    logVoiceDiag(message, { channelId, session: session.number, ...meta });

  try {
    trail("start:begin", {});
    room.microphone.prepare();
    room.dependencies.closeDmCall(channelId);
    const reply = await enterChannel(room, routing, channelId);
    // Both steps answer with an empty result when the session has moved on, so this ends quietly,
    // without an error.
    if (!reply || !(await loadDeviceAndTransports(room, reply.routerRtpCapabilities))) return;
    trail("start:setup", { ms: total(), producers: remoteMedia.producers.size });

    // Whoever is still being asked for his microphone hears the others already.
    await Promise.all([openMicrophone(), receiveOthers()]);
    if (!isCurrent()) return;

    session.connectedChannelId = channelId;
    session.reconnectPending = false;
    session.notice = null;
    state.setState({ connected: true, connecting: false, autoRetry: false });
    trail("start:connected", { totalMs: total() });
  } catch (error) {
    // A failure of an outdated session is swallowed: its `endMedia` would tear down the media of
    // the newer one.
    if (!isCurrent()) return;
    const message = errorText(error);
    trail("start:error", { error: message });
    endMedia(room);
    state.setState({
      error: message || "Не удалось подключиться к голосовому каналу.",
      connecting: false,
      autoRetry: true,
    });
  }

  async function openMicrophone(): Promise<void> {
    if (!state.getState().voicePermissions.speak) {
      muteWithoutRight(room);
      return;
    }
    // The mute came from the missing right, not from the user, so it is lifted now that he may
    // speak.
    if (session.mutedWithoutRight) state.setState({ muted: false });
    const elapsed = stopwatch();
    await room.microphone.start();
    trail("start:audio", { ms: elapsed(), ok: producers.get("microphone") !== null });
  }

  async function receiveOthers(): Promise<void> {
    const elapsed = stopwatch();
    // One after another, with a look at the session after each, so that leaving stops the rest.
    for (const producerId of remoteMedia.producers.keys()) {
      await remoteMedia.consumeProducer(producerId);
      if (!isCurrent()) return;
    }
    trail("start:consume", { ms: elapsed() });
  }
}
