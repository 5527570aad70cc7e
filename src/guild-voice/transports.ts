/*
 * Carries a join from the service's reply to two usable media transports. The reply first fills
 * the session and the room's state, then a device is loaded with the router's capabilities, and
 * last the receive and send transports are requested and wired to signalling. The session may
 * change during any wait, so isCurrent is asked again after each one before anything more is
 * written. Device and transports reach the session only at the very end.
 */
import type { types } from "mediasoup-client";
import type { Id } from "../core/records";
import { toText } from "../core/toText";
import { normalizeVoiceSessionId } from "../voice/voiceSessionId";
import type { GuildVoiceRoom, RoomTransport } from "./guildVoiceRoom";
import { joinVoiceWithRouting } from "./joinRequest";
import { logVoiceDiag, stopwatch } from "./roomLog";
import { normalizeUserIds } from "./roomMembers";
import { NO_CONNECT_RIGHT, readRights } from "./roomRights";
import type { VoiceRouting } from "./voiceRouting";

/**
 * Joins the channel and prepares what media needs. False when the session has moved on: then nothing
 * of this join is left.
 */
export async function loadDeviceAndTransports(
  room: GuildVoiceRoom,
  routing: VoiceRouting,
  channelId: Id,
): Promise<boolean> {
  const { state, session, surroundings, signalling } = room;
  const isCurrent = room.holdSession();
  const elapsed = stopwatch();

  logVoiceDiag("join:start", { channelId });
  const reply = await joinVoiceWithRouting(room, routing, channelId);
  // Asked before the reply is judged, so a join that was overtaken ends quietly with false, even
  // when no reply came.
  if (!isCurrent()) return false;
  // A redirect still present after the routed join ends this attempt with an error instead of
  // being followed again.
  if (reply?.redirect?.wsUrl) throw new Error("Voice node redirect loop");
  if (!reply) {
    logVoiceDiag("join:error", { channelId, error: "no-response" });
    throw new Error("Не удалось войти в канал");
  }
  const producers = Array.isArray(reply.producers) ? reply.producers : [];
  const users = normalizeUserIds(reply.userIds);
  session.voiceSessionId = normalizeVoiceSessionId(reply.voiceSessionId);
  // Counting starts anew together with the new voice session id.
  session.lastMigrationSeq = 0;
  logVoiceDiag("join:response", {
    channelId,
    ms: elapsed(),
    users: users.length,
    producers: producers.length,
  });
  // The rights are stored before the check below, so the state shows them even when the join is
  // then refused.
  state.setState(readRights(reply));
  if (!state.getState().voicePermissions.connect) throw new Error(NO_CONNECT_RIGHT);
  // At once, since from now on the service tells only what changes.
  state.setState({ users });
  // Handed over while this join has no receive transport yet; that is set on the session only at
  // the end.
  producers.forEach(room.remoteMedia.addProducer);

  const DeviceClass = await surroundings.loadDevice();
  if (!isCurrent()) return false;
  if (!DeviceClass) throw new Error("SFU device is not available");
  const device = new DeviceClass();
  await device.load({
    routerRtpCapabilities: reply.routerRtpCapabilities as types.RtpCapabilities,
  });
  if (!isCurrent()) return false;
  logVoiceDiag("device:loaded", { channelId, ms: elapsed() });

  const recvOptions = await askForTransport("recv");
  if (!isCurrent()) return false;
  // Asked for after the receive transport and not beside it, so a session that ended meanwhile
  // requests no second one.
  const sendOptions = await askForTransport("send");
  if (!isCurrent()) return false;
  logVoiceDiag("transport:created", { channelId, ms: elapsed() });

  // No wait lies between these assignments, so the session never gets the device of this join
  // without both of its transports.
  session.device = device;
  session.recvTransport = wired(device.createRecvTransport(withIcePolicy(recvOptions)));
  session.sendTransport = wired(device.createSendTransport(withIcePolicy(sendOptions)));
  return true;

  async function askForTransport(direction: "recv" | "send"): Promise<types.TransportOptions> {
    const options = await signalling.emitVoiceAsync<types.TransportOptions>(
      "voice.createTransport",
      { direction },
    );
    return options!;
  }

  /** Through a relay only where there is one: without, the transport could never connect. */
  function withIcePolicy(options: types.TransportOptions): types.TransportOptions {
    // With forceRelay set and an empty or absent iceServers list, the options pass through
    // unchanged.
    return session.forceRelay && options.iceServers?.length
      ? { ...options, iceTransportPolicy: "relay" }
      : options;
  }

  function wired(transport: RoomTransport): RoomTransport {
    const transportId = transport.id;
    // mediasoup holds the transport's first use until one of the two callbacks is called, so both
    // outcomes of the request must be passed on.
    transport.on("connect", ({ dtlsParameters }, onConnected, onRefused) => {
      const request = { transportId, dtlsParameters };
      signalling
        .emitVoiceAsync("voice.connectTransport", request)
        .then(onConnected)
        .catch(onRefused);
    });
    transport.on("produce", ({ kind, rtpParameters, appData }, onProduced, onRefused) => {
      // The id in the answer becomes the id of the local producer, which is why produce resolves
      // to an object with id.
      produce({ transportId, kind, rtpParameters, appData }).then(onProduced).catch(onRefused);
    });
    transport.on("connectionstatechange", (connectionState) =>
      room.recovery.handleTransportState(transport, connectionState),
    );
    return transport;
  }

  async function produce(request: Record<string, unknown>): Promise<{ id: string }> {
    const produced = await signalling.emitVoiceAsync<{ id?: unknown }>("voice.produce", request);
    const id = toText(produced?.id);
    // An answer without a usable id counts as a failure and reaches the caller of the transport's
    // produce through onRefused.
    if (!id) throw new Error("Failed to produce");
    return { id };
  }
}
