/*
 * Builds the media side of a session: a mediasoup device fitted to the service's router, then one
 * transport for receiving and one for sending. The service creates its end of each transport
 * first, and its answer holds the options for the local end. `wired` then passes the transport's
 * own events on to the service and to the room's recovery. Each wait is followed by a look whether
 * the session is still the same, and the session's fields are set only after the last one.
 */
import type { types } from "mediasoup-client";
import { toText } from "../../core/toText";
import type { GuildVoiceRoom, RoomTransport } from "./voiceRoom";
import { logVoiceDiag, stopwatch } from "./roomLog";

/** Prepares what media needs. False when the session has moved on: then nothing of it is left. */
export async function loadDeviceAndTransports(
  room: GuildVoiceRoom,
  routerRtpCapabilities: unknown,
): Promise<boolean> {
  const { session, dependencies, signalling } = room;
  const { channelId } = room.state.getState();
  // Taken before the first wait: taken later, it could hold a session that has already replaced
  // this one.
  const isCurrent = room.holdSession();
  const elapsed = stopwatch();

  const DeviceClass = await dependencies.loadDevice();
  if (!isCurrent()) return false;
  // Comes after the look at the session, so one that has moved on ends with false and not with an
  // error.
  if (!DeviceClass) throw new Error("SFU device is not available");
  const device = new DeviceClass();
  // The device has to know the router's capabilities before it can create a transport.
  await device.load({ routerRtpCapabilities: routerRtpCapabilities as types.RtpCapabilities });
  if (!isCurrent()) return false;
  logVoiceDiag("device:loaded", { channelId, ms: elapsed() });

  const recvOptions = await askForTransport("recv");
  if (!isCurrent()) return false;
  const sendOptions = await askForTransport("send");
  if (!isCurrent()) return false;
  logVoiceDiag("transport:created", { channelId, ms: elapsed() });

  // Nothing waits between the last look and the return, so the session cannot change halfway
  // through these lines.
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
    return session.forceRelay && options.iceServers?.length
      ? { ...options, iceTransportPolicy: "relay" }
      : options;
  }

  function wired(transport: RoomTransport): RoomTransport {
    const transportId = transport.id;
    // mediasoup raises this when the transport is first used, not when it is created, and holds
    // that use back until one of the two callbacks is called.
    transport.on("connect", ({ dtlsParameters }, onConnected, onRefused) => {
      const request = { transportId, dtlsParameters };
      signalling
        .emitVoiceAsync("voice.connectTransport", request)
        .then(onConnected)
        .catch(onRefused);
    });
    transport.on("produce", ({ kind, rtpParameters, appData }, onProduced, onRefused) => {
      produce({ transportId, kind, rtpParameters, appData }).then(onProduced).catch(onRefused);
    });
    // The transport goes along, since both directions report to the same handler.
    transport.on("connectionstatechange", (connectionState) =>
      room.recovery.handleTransportState(transport, connectionState),
    );
    return transport;
  }

  async function produce(request: Record<string, unknown>): Promise<{ id: string }> {
    const produced = await signalling.emitVoiceAsync<{ id?: unknown }>("voice.produce", request);
    // The answer may be missing or hold an id of another type; without a usable id the track
    // counts as not published.
    const id = toText(produced?.id);
    if (!id) throw new Error("Failed to produce");
    return { id };
  }
}
