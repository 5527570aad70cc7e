import type { Id } from "../../../core/records";
import { errorText } from "../../../core/toText";
import { enterRoom } from "./joinRequest";
import { endMedia } from "./leaving";
import { logVoiceDiag, stopwatch } from "../roomLog";
import { CONNECTION_LOST } from "../roomState";
import { loadDeviceAndTransports } from "../line/transports";
import { Refusal } from "./voiceRequest";
import type { VoiceRoom } from "../voiceRoom";
import type { VoiceRouting } from "../line/voiceRouting";

export function startVoice(room: VoiceRoom, routing: VoiceRouting): Promise<void> {
  const { state, session } = room;
  const { connected, roomId } = state.getState();
  if (connected || roomId === null) return Promise.resolve();
  if (session.joining) return session.joining;

  endMedia(room);
  routing.quitLeavingSocket();
  session.number += 1;
  session.manualLeave = false;
  session.refusal = null;
  if (state.getState().failed) session.failedJoins = 0;
  if (!session.reconnectPending) session.presentAt = room.dependencies.clock.now();
  const joining = join(room, routing, roomId).finally(() => {
    if (session.joining === joining) session.joining = null;
  });
  session.joining = joining;
  // The message about the lost session stays until there is a new one.
  const errors = state
    .getState()
    .errors.filter(({ about }) => about === "server" && session.reconnectPending);
  state.setState({ connecting: true, failed: false, errors });
  return joining;
}

/**
 * Brings a session up. Whoever leaves or chooses another room meanwhile does not wait for it: it
 * notices after each step that it isn't wanted any more, and ends without a trace.
 */
async function join(room: VoiceRoom, routing: VoiceRouting, roomId: Id): Promise<void> {
  const { kind, state, session, remoteMedia, producers } = room;
  const isCurrent = room.holdSession();
  const total = stopwatch();
  const trail = (message: string, meta: Record<string, unknown>): void =>
    logVoiceDiag(message, { roomId, session: session.number, ...meta });

  try {
    trail("start:begin", {});
    room.microphone.prepare();
    kind.makeRoom(roomId);
    const reply = await enterRoom(room, routing, roomId);
    if (!reply || !(await loadDeviceAndTransports(room, reply.routerRtpCapabilities))) return;
    trail("start:setup", { ms: total(), producers: remoteMedia.producers.size });

    // Whoever is still being asked for his microphone hears the others already.
    await Promise.all([openMicrophone(), receiveOthers()]);
    if (!isCurrent()) return;

    // While the user was asked for his microphone, the line may have gone.
    if (!room.signalling.isOnLine()) throw new Error(CONNECTION_LOST);
    session.connectedRoomId = roomId;
    tellUnheard();
    // He may have thought for long about the browser's question. Who is only brought back is there once he is heard.
    if (!session.reconnectPending || state.getState().lineStands) {
      session.presentAt = room.dependencies.clock.now();
    }
    session.reconnectPending = false;
    session.failedJoins = 0;
    state.setState({ connected: true, connecting: false, autoRetry: false });
    trail("start:connected", { totalMs: total() });
    kind.note?.({ type: "ready" });
  } catch (error) {
    if (!isCurrent()) return;
    trail("start:error", { error: errorText(error) });
    // A call's next join over this connection would otherwise continue this half-made session.
    if (kind.leavesToRejoin) room.signalling.emitVoiceEvent("leave");
    endMedia(room);
    session.failedJoins += 1;
    const isRefused = error instanceof Refusal && error.message !== kind.absent;
    session.refusal = isRefused ? error.message : null;
    const whyNot = session.reconnectPending ? CONNECTION_LOST : kind.texts.joinFailed;
    room.tellError("server", session.refusal ?? whyNot);
    state.setState({ connecting: false, autoRetry: true });
    kind.note?.({ type: "failed", error });
  }

  async function openMicrophone(): Promise<void> {
    if (!state.getState().voicePermissions.speak) return;
    const elapsed = stopwatch();
    await room.microphone.start();
    trail("start:audio", { ms: elapsed(), ok: producers.get("microphone") !== null });
  }

  /** Who has said no to the browser's question isn't asked again, and would believe himself heard. */
  function tellUnheard(): void {
    const { voicePermissions, errors } = state.getState();
    const isTold = errors.some(({ about }) => about === "microphone");
    if (!voicePermissions.speak || producers.get("microphone") || isTold) return;
    room.tellError("microphone", kind.texts.noMicrophone);
  }

  async function receiveOthers(): Promise<void> {
    const elapsed = stopwatch();
    for (const producerId of remoteMedia.producers.keys()) {
      await remoteMedia.consumeProducer(producerId);
      if (!isCurrent()) return;
    }
    trail("start:consume", { ms: elapsed() });
  }
}
