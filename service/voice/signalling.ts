import { z } from "zod";
import type { Id } from "../../src/core/records";
import type { Connection, Gateway } from "../kernel/gateway";
import { anId, isWrittenWithin } from "../kernel/inputs";
import { note } from "../kernel/metrics";
import { found, refuse } from "../kernel/refusal";
import { ROUTER_CAPABILITIES, rtpCapabilities, rtpParameters } from "./media/capabilities";
import type { Transport } from "./media/transport";
import type { VoiceNodes } from "./nodes";
import { sends, type Room, type Session } from "./rooms";
import type { JoinRequest, RoomSet } from "./roomSet";
import { RIGHT_TO_SEND, type MediaTag } from "./standing";

interface Seat {
  room: Room;
  session: Session;
}

/**
 * Of one person: a voice, a face, a screen with its sound, and those that are just taking their place. The others get
 * them one after the other, so that with hundreds nobody who comes later would ever hear anybody.
 */
const MOST_TRACKS = 10;
/** Clients need two, and two more whenever they begin anew. Each is looked at for every new way that anybody finds. */
const MOST_TRANSPORTS = 100;

const aKey = z.string().max(100);
const figure = z.number().optional();
const join = {
  preferredNodeIds: z.array(aKey).max(50).default([]),
  callId: aKey.nullish(),
  voiceSessionId: aKey.nullish(),
};
const connect = {
  transportId: aKey,
  dtlsParameters: z.object({
    fingerprints: z.array(z.object({ algorithm: aKey, value: aKey })).max(20),
  }),
};
const produce = {
  transportId: aKey,
  kind: z.enum(["audio", "video"]),
  rtpParameters,
  /** The others get it as it was sent. */
  appData: z
    .looseObject({ mediaTag: z.enum(["audio", "camera", "screen", "screen-audio"]).optional() })
    .refine((data) => isWrittenWithin(2000, data))
    .default({}),
};
const consume = { transportId: aKey, producerId: aKey, rtpCapabilities };
const quality = { rttMs: figure, jitterMs: figure, packetLossPct: figure };

/** The requests that members of guild rooms and of calls have in common. */
export function declareRequests(gateway: Gateway, nodes: VoiceNodes, rooms: RoomSet): void {
  const scope = { [rooms.key]: anId };
  const idIn = (sent: object): Id => (sent as Record<string, Id>)[rooms.key]!;
  const on = <Shape extends z.ZodRawShape>(
    event: string,
    shape: Shape,
    answer: (seat: Seat, body: z.infer<z.ZodObject<Shape>>) => unknown,
  ): void => {
    gateway.on(`${rooms.prefix}.${event}`, { ...shape, ...scope }, async (connection, sent) => {
      await nodes.opened;
      const session = rooms.sessionOf(connection, idIn(sent));
      if (!session) throw refuse.right(rooms.absent);
      const seat = { room: rooms.rooms.get(idIn(sent))!, session };
      return answer(seat, sent as z.infer<z.ZodObject<Shape>>);
    });
  };

  gateway.on(`${rooms.prefix}.join`, { ...join, ...scope }, async (connection, sent) => {
    await nodes.open();
    // The connection may have gone while the nodes were opening.
    if (!connection.socket.connected) throw refuse.right(rooms.absent);
    const request = { ...(sent as JoinRequest), id: idIn(sent) };
    const session = rooms.join(connection, nodes.at(gateway), request);
    if ("redirect" in session) return session;
    const room = rooms.rooms.get(request.id)!;
    return {
      voiceSessionId: session.id,
      routerRtpCapabilities: ROUTER_CAPABILITIES,
      producers: room.tracksFor(session),
      userIds: room.userIds,
      ...rooms.welcome(room, session),
    };
  });
  gateway.on(`${rooms.prefix}.leave`, scope, async (connection, sent) => {
    await nodes.opened;
    const room = rooms.rooms.get(idIn(sent));
    // Who hangs up while his line is away says so over the next one: his place need not wait for him.
    if (room && (room.isAway(connection) || rooms.sessionOf(connection, room.id))) {
      rooms.leave(room, connection.user.id);
    }
  });

  on("createTransport", { direction: z.enum(["send", "recv"]) }, ({ session }) => {
    if (session.peer.transportCount >= MOST_TRANSPORTS) {
      throw refuse.conflict("Слишком много соединений сразу.");
    }
    return session.peer.openTransport(localAddress(session.connection));
  });
  on("connectTransport", connect, ({ session }, body) =>
    transportOf(session, body.transportId).connect(body.dtlsParameters.fingerprints),
  );
  on("restartIce", { transportId: aKey }, ({ session }, { transportId }) => ({
    iceParameters: transportOf(session, transportId).restartIce(),
  }));

  on("produce", produce, ({ room, session }, body) => {
    const { transportId, kind, appData } = body;
    const tag = appData.mediaTag ?? (kind === "audio" ? "audio" : "camera");
    if (kindOf(tag) !== kind) throw refuse.input();
    requireRight(rooms, room, session, tag);
    if (session.tracks.size >= MOST_TRACKS)
      throw refuse.conflict("Слишком много трансляций сразу.");
    transportOf(session, transportId);
    const producer = session.peer.produce(transportId, kind, body.rtpParameters);
    if (!producer) throw refuse.input("Cannot produce");
    room.publish(session, { producer, tag, appData });
    return { id: producer.id };
  });
  on("pauseProducer", { producerId: aKey }, ({ room, session }, { producerId }) => {
    found(session.tracks.get(producerId)).producer.pause();
    room.sendsLess(session);
  });
  on("resumeProducer", { producerId: aKey }, ({ room, session }, { producerId }) => {
    const { producer, tag } = found(session.tracks.get(producerId));
    requireRight(rooms, room, session, tag);
    producer.resume();
    room.tellState(session.userId);
  });
  on("closeProducer", { producerId: aKey }, ({ room, session }, { producerId }) =>
    room.withdraw(session, producerId),
  );

  on("consume", consume, ({ room, session }, body) => {
    transportOf(session, body.transportId);
    const { owner, track } = found(room.findTrack(session, body.producerId), "Cannot consume");
    // Browsers play tracks of one name in step: a face with its voice, a screen with its sound.
    const name = `${owner.id}-${RIGHT_TO_SEND[track.tag] === "stream" ? "screen" : "self"}`;
    const { producer, appData } = track;
    const consumer = found(
      session.peer.consume(body.transportId, producer, body.rtpCapabilities, name),
      "Cannot consume",
    );
    const { kind } = producer;
    if (kind === "audio") consumer.silence(rooms.standingOf(room, session.userId).deafened);
    const { id, rtpParameters: parameters } = consumer;
    return { id, producerId: body.producerId, kind, rtpParameters: parameters, appData };
  });
  on("resumeConsumer", { consumerId: aKey }, ({ session }, { consumerId }) =>
    found(session.peer.consumers.find(({ id }) => id === consumerId)).resume(),
  );
  on(
    "consumerLayout",
    { producerId: aKey, layoutProfile: z.enum(["thumbnail", "default", "focus", "fullscreen"]) },
    ({ session }, { producerId, layoutProfile }) => {
      for (const consumer of session.peer.consumers) {
        if (consumer.producer.id === producerId) consumer.prefer(layoutProfile === "thumbnail");
      }
    },
  );

  on("outputMute", { outputMuted: z.boolean() }, ({ room, session }, { outputMuted }) => {
    session.outputMuted = outputMuted;
    room.tellState(session.userId);
  });
  // Their hints about nodes repeat the same figures, and rooms move only when somebody wants it.
  on("stats", quality, ({ session }, figures) => {
    for (const [name, value] of Object.entries(figures)) {
      note(session.connection.service, "voice", name, value);
    }
  });
}

function transportOf(session: Session, id: string): Transport {
  return found(session.peer.transport(id), "Transport not found");
}

function requireRight(rooms: RoomSet, room: Room, session: Session, tag: MediaTag): void {
  const { voicePermissions } = rooms.standingOf(room, session.userId);
  if (!voicePermissions[RIGHT_TO_SEND[tag]]) throw refuse.right();
  // Alone it could be a microphone, heard from somebody whom the others see muted.
  if (tag === "screen-audio" && !sends(session, "screen")) throw refuse.right();
}

function kindOf(tag: MediaTag): "audio" | "video" {
  return tag === "audio" || tag === "screen-audio" ? "audio" : "video";
}

/** Where the client has reached this machine, media reaches it too. */
function localAddress({ socket }: Connection): string {
  const address = socket.request.socket.localAddress?.replace(/^::ffff:/, "") ?? "";
  return /^[\d.]+$/.test(address) ? address : "127.0.0.1";
}
