import type { types } from "mediasoup-client";
import { toText } from "../../../core/toText";
import { answerProduce } from "../sending/publishTrack";
import { logVoiceDiag, stopwatch } from "../roomLog";
import type { TransportDirection } from "../roomKind";
import type { RoomTransport } from "../roomSession";
import type { VoiceRoom } from "../voiceRoom";

/** Where a browser finds no way at all to the voice server, some say nothing of it, and try no more. */
const BEGINS_WITHIN_MS = 10_000;

/** Prepares what media needs. False when the session has moved on: then nothing of it is left. */
export async function loadDeviceAndTransports(
  room: VoiceRoom,
  routerRtpCapabilities: unknown,
): Promise<boolean> {
  const { kind, session, dependencies, signalling } = room;
  const { roomId } = room.state.getState();
  const isCurrent = room.holdSession();
  const elapsed = stopwatch();

  const DeviceClass = await during("device_module", dependencies.loadDevice());
  if (!isCurrent()) return false;
  if (!DeviceClass) throw new Error("SFU device is not available");
  const device = new DeviceClass();
  const capabilities = { routerRtpCapabilities: routerRtpCapabilities as types.RtpCapabilities };
  await during("device_load", device.load(capabilities));
  if (!isCurrent()) return false;
  logVoiceDiag("device:loaded", { roomId, ms: elapsed() });

  const options = new Map<TransportDirection, types.TransportOptions>();
  for (const direction of kind.transports) {
    options.set(direction, await askForTransport(direction));
    if (!isCurrent()) return false;
  }
  logVoiceDiag("transport:created", { roomId, ms: elapsed() });

  session.device = device;
  session.recvTransport = wired("recv", device.createRecvTransport(optionsFor("recv")));
  session.sendTransport = wired("send", device.createSendTransport(optionsFor("send")));
  return true;

  async function askForTransport(direction: TransportDirection): Promise<types.TransportOptions> {
    const asked = signalling.emitVoiceAsync<types.TransportOptions>("createTransport", {
      direction,
    });
    return (await during(`${direction}_transport_create`, asked))!;
  }

  /** Through a relay only where there is one: without, the transport could never connect. */
  function optionsFor(direction: TransportDirection): types.TransportOptions {
    const given = options.get(direction)!;
    return session.forceRelay && given.iceServers?.length
      ? { ...given, iceTransportPolicy: "relay" }
      : given;
  }

  function wired(direction: TransportDirection, transport: RoomTransport): RoomTransport {
    const transportId = transport.id;
    const tell = (state: types.ConnectionState): void => {
      kind.note?.({ type: "transport", direction, state });
      room.recovery.handleTransportState(transport, state);
    };
    // Asked for when there is something to send or to hear, and not before.
    transport.on("connect", ({ dtlsParameters }, onConnected, onRefused) => {
      room.recovery.handleTransportState(transport, "new");
      const endWatch = dependencies.clock.every(BEGINS_WITHIN_MS, () => {
        if (transport.connectionState === "new") tell("failed");
        else endWatch();
      });
      const request = { transportId, dtlsParameters };
      signalling.emitVoiceAsync("connectTransport", request).then(onConnected).catch(onRefused);
    });
    answerProduce(transport, (request) => produce({ transportId, ...request }));
    transport.on("connectionstatechange", tell);
    return transport;
  }

  async function produce(request: Record<string, unknown>): Promise<{ id: string }> {
    const produced = await signalling.emitVoiceAsync<{ id?: unknown }>("produce", request);
    const id = toText(produced?.id);
    if (!id) throw new Error("Failed to produce");
    return { id };
  }
}

/** Fails as the step does. The error tells which one it was, for who looks into it. */
async function during<T>(stage: string, step: Promise<T>): Promise<T> {
  try {
    return await step;
  } catch (error) {
    throw Object.assign(error as Error, { stage });
  }
}
