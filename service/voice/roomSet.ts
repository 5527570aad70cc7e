import type { Id } from "../../src/core/records";
import type { Connection } from "../kernel/gateway";
import { refuse } from "../kernel/refusal";
import { inMemory, type Service } from "../kernel/service";
import { rememberDevice, requireLastDevice } from "./lastDevice";
import type { VoiceNode, VoiceNodes } from "./nodes";
import { Room, type RoomKind, type Session } from "./rooms";
import type { Standing } from "./standing";

export interface JoinRequest {
  id: Id;
  preferredNodeIds: string[];
  callId?: string | null;
  /** The session that a client has lost when it comes back by itself. */
  voiceSessionId?: string | null;
}

/** The room runs on another node, and the client has to ask there. */
export interface Redirect {
  redirect: { wsUrl: string };
}

/** Guild rooms and calls: whoever joins one leaves the other. */
const kindsOf = inMemory(() => new Set<RoomSet>());

/** All rooms of one kind. A user is in one room at most, of whatever kind. */
export abstract class RoomSet implements RoomKind {
  abstract readonly prefix: RoomKind["prefix"];
  abstract readonly key: RoomKind["key"];
  /** What those read who ask for something in a room and are not in it; clients know it and try again. */
  abstract readonly absent: string;
  readonly rooms = new Map<Id, Room>();

  constructor(
    protected readonly service: Service,
    protected readonly nodes: VoiceNodes,
  ) {
    kindsOf(service).add(this);
  }

  abstract standingOf(room: Room, userId: Id): Standing;
  abstract more(room: Room): object;
  abstract changed(room: Room): void;
  abstract dismiss(room: Room, session: Session, reason: string): void;
  /** What a join answers beyond what all kinds have in common. */
  abstract welcome(room: Room, session: Session): object;
  /** `at` is the node that was asked, if it is up. */
  abstract join(
    connection: Connection,
    at: VoiceNode | undefined,
    request: JoinRequest,
  ): Session | Redirect;

  leave(room: Room, userId: Id): void {
    room.leave(userId);
  }

  /** The session that this connection itself has in the room. */
  sessionOf(connection: Connection, id: Id): Session | null {
    const session = this.rooms.get(id)?.sessionOf(connection.user.id);
    return session?.connection === connection ? session : null;
  }

  lose(isLost: (session: Session) => boolean): void {
    for (const room of this.rooms.values()) {
      for (const session of room.sessions.filter(isLost)) room.lose(session);
    }
  }

  migrate(room: Room, node: VoiceNode, reasonCode: "manual_admin" | "optimal_region"): void {
    if (!node.running || room.node === node) return;
    room.migrate(node, reasonCode, ({ connection }) =>
      this.nodes.addressFor(node, connection.session),
    );
  }

  /** Lets somebody in, who may come in, and out of wherever else he was. */
  protected seat(
    connection: Connection,
    at: VoiceNode | undefined,
    { id, preferredNodeIds, voiceSessionId }: JoinRequest,
  ): Session | Redirect {
    const userId = connection.user.id;
    requireLastDevice(this.service, userId, voiceSessionId);
    const known = this.rooms.get(id);
    const node = known?.node.running ? known.node : this.nodes.choose(preferredNodeIds);
    if (!node) throw refuse.conflict("Голосовые серверы недоступны.");
    if (node !== at)
      return { redirect: { wsUrl: this.nodes.addressFor(node, connection.session) } };
    for (const kind of kindsOf(this.service)) kind.#release(connection, known);
    const room = known ?? new Room(this.service, this, id, node);
    room.node = node;
    this.rooms.set(id, room);
    const session = room.enter(connection);
    rememberDevice(this.service, session, voiceSessionId);
    return session;
  }

  #release(connection: Connection, kept: Room | undefined): void {
    const userId = connection.user.id;
    for (const room of this.rooms.values()) {
      if (room === kept || !room.has(userId)) continue;
      room.giveWay(connection);
      this.leave(room, userId);
    }
  }
}
