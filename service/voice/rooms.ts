import { randomUUID } from "node:crypto";
import { PLACE_KEPT_MS } from "../../src/core/dialogs/callTimes";
import { JOINED_ELSEWHERE } from "../../src/core/dialogs/joinedElsewhere";
import type { Id } from "../../src/core/records";
import { addExperience } from "../accounts/balances";
import type { Connection } from "../kernel/gateway";
import type { Service } from "../kernel/service";
import { MINUTE_MS } from "../kernel/time";
import type { Peer } from "./media/peer";
import type { Producer } from "./media/producer";
import type { VoiceNode } from "./nodes";
import type { MediaTag, MemberState, Standing } from "./standing";

const POINTS_PER_MINUTE = 10;

const LOST = "Соединение с голосовым сервером потеряно.";

/** One stay of somebody in a room, over one connection. */
export interface Session {
  readonly id: string;
  readonly userId: Id;
  readonly connection: Connection;
  readonly node: VoiceNode;
  readonly peer: Peer;
  readonly tracks: Map<string, Track>;
  outputMuted: boolean;
  stopCounting(): void;
}

export interface Track {
  producer: Producer;
  tag: MediaTag;
  appData: object;
}

/** What guild rooms and calls do differently. */
export interface RoomKind {
  readonly prefix: "voice" | "dm.voice";
  readonly key: "channelId" | "dialogId";
  standingOf(room: Room, userId: Id): Standing;
  /** What else goes with the events of the room. */
  more(room: Room): object;
  /** After every change of people and mutes. */
  changed(room: Room): void;
  /** Tells somebody whose connection stands that his session has ended. */
  dismiss(room: Room, session: Session, reason: string): void;
  leave(room: Room, userId: Id): void;
}

/** People who hear and see each other: in a guild's voice channel, or in the call of a dialog. */
export class Room {
  /** In the order of arrival; null stands for a place that is only kept. */
  readonly #places = new Map<Id, Session | null>();
  /** Ends the wait for those who are expected back. */
  readonly #expected = new Map<Id, () => void>();
  /** The sign-ins whose connections were lost: each device speaks for itself. */
  readonly #lostBy = new Map<Id, Id>();
  #migrations = 0;

  constructor(
    private readonly service: Service,
    private readonly kind: RoomKind,
    readonly id: Id,
    public node: VoiceNode,
  ) {}

  get userIds(): Id[] {
    return [...this.#places.keys()];
  }

  get sessions(): Session[] {
    return [...this.#places.values()].filter((session) => session !== null);
  }

  has(userId: Id): boolean {
    return this.#places.has(userId);
  }

  /** His line was lost, or the room moves: without a new join he is out of it soon. */
  isExpected(userId: Id): boolean {
    return this.#expected.has(userId);
  }

  /** A place is kept for the device of this connection. */
  isAway({ user, session }: Connection): boolean {
    return this.#places.get(user.id) === null && this.#lostBy.get(user.id) === session.id;
  }

  sessionOf(userId: Id): Session | null {
    return this.#places.get(userId) ?? null;
  }

  enter(connection: Connection): Session {
    const userId = connection.user.id;
    const outputMuted = this.sessionOf(userId)?.outputMuted ?? false;
    this.giveWay(connection);
    const session: Session = {
      id: randomUUID(),
      userId,
      connection,
      node: this.node,
      peer: this.node.running!.media.openPeer(),
      tracks: new Map(),
      outputMuted,
      stopCounting: () => {},
    };
    this.#countMinute(session);
    this.#places.set(userId, session);
    // Clients look at it once they have the answer to their join.
    setImmediate(() => {
      if (this.sessionOf(userId) === session) this.tell(session, "states", { states: this.states });
    });
    this.#tellOthers(userId, "users", { userIds: this.userIds });
    this.#tellOthers(userId, "state", this.stateOf(userId));
    this.kind.changed(this);
    return session;
  }

  /** The user joins over this connection, here or elsewhere: what he had here before ends. */
  giveWay(connection: Connection): void {
    const userId = connection.user.id;
    const session = this.sessionOf(userId);
    const isExpected = this.isExpected(userId);
    this.#expectNoLonger(userId);
    if (!session) return;
    this.#end(session);
    this.#places.set(userId, null);
    if (session.connection !== connection && !isExpected) {
      this.kind.dismiss(this, session, JOINED_ELSEWHERE);
    }
  }

  /** What came over the lost connection ends, but the place is kept for a while. */
  lose(session: Session): void {
    this.#end(session);
    this.#places.set(session.userId, null);
    this.#lostBy.set(session.userId, session.connection.session.id);
    this.#expect(session.userId);
    this.tellState(session.userId);
  }

  /** `isQuiet` keeps it from the others for now. */
  leave(userId: Id, isQuiet = false): void {
    const session = this.sessionOf(userId);
    this.#expectNoLonger(userId);
    if (session) this.#end(session);
    if (!this.#places.delete(userId)) return;
    if (!isQuiet) this.#tellOthers(null, "users", { userIds: this.userIds });
    this.kind.changed(this);
  }

  /** Everybody is asked to join again on the other node. */
  migrate(node: VoiceNode, reasonCode: string, addressFor: (session: Session) => string): void {
    this.node = node;
    this.#migrations++;
    for (const session of this.sessions) {
      this.#expect(session.userId);
      this.tell(session, "migrate", {
        voiceSessionId: session.id,
        reasonCode,
        wsUrl: addressFor(session),
        seq: this.#migrations,
        nodeId: node.id,
        region: node.region,
      });
    }
  }

  publish(session: Session, track: Track): void {
    session.tracks.set(track.producer.id, track);
    for (const other of this.#besides(session)) {
      this.tell(other, "newProducer", describe(session, track));
    }
    this.tellState(session.userId);
  }

  withdraw(session: Session, producerId: string): void {
    this.#close(session, producerId);
    this.sendsLess(session);
  }

  /** To be called when somebody has stopped to send a track, or pauses it. */
  sendsLess(session: Session): void {
    for (const { tag, producer } of session.tracks.values()) {
      if (tag === "screen-audio" && !sends(session, "screen")) this.#close(session, producer.id);
    }
    this.tellState(session.userId);
  }

  /** What the others send. */
  tracksFor(session: Session): object[] {
    return this.#besides(session).flatMap((other) =>
      [...other.tracks.values()].map((track) => describe(other, track)),
    );
  }

  findTrack(session: Session, producerId: string): { owner: Session; track: Track } | null {
    for (const owner of this.#besides(session)) {
      const track = owner.tracks.get(producerId);
      if (track) return { owner, track };
    }
    return null;
  }

  get states(): MemberState[] {
    return this.userIds.map((userId) => this.stateOf(userId));
  }

  stateOf(userId: Id): MemberState {
    const session = this.sessionOf(userId);
    return {
      userId,
      muted: !sends(session, "audio"),
      deafened: this.kind.standingOf(this, userId).deafened,
      outputMuted: session?.outputMuted ?? false,
      video: sends(session, "camera"),
      stream: sends(session, "screen"),
    };
  }

  tellState(userId: Id): void {
    this.#tellOthers(null, "state", this.stateOf(userId));
    this.kind.changed(this);
  }

  tell({ connection }: Session, event: string, payload: object): void {
    const { prefix, key } = this.kind;
    const scope = { [key]: this.id, ...this.kind.more(this) };
    connection.socket.emit(`${prefix}.${event}`, { ...scope, ...payload });
  }

  #tellOthers(userId: Id | null, event: string, payload: object): void {
    for (const session of this.sessions) {
      if (session.userId !== userId) this.tell(session, event, payload);
    }
  }

  /** Those whose media runs on the same node: while a room moves there are two. */
  #besides(session: Session): Session[] {
    return this.sessions.filter((other) => other !== session && other.node === session.node);
  }

  #end(session: Session): void {
    session.stopCounting();
    for (const producerId of session.tracks.keys()) this.#close(session, producerId);
    session.peer.close();
  }

  #close(session: Session, producerId: string): void {
    const track = session.tracks.get(producerId);
    if (!track) return;
    session.tracks.delete(producerId);
    session.peer.closeProducer(track.producer);
    for (const other of this.#besides(session)) {
      for (const consumer of other.peer.consumersOf(track.producer)) {
        other.peer.closeConsumer(consumer);
        this.tell(other, "consumerClosed", { consumerId: consumer.id });
      }
    }
    this.#tellOthers(session.userId, "producerClosed", { producerId, userId: session.userId });
  }

  #expect(userId: Id): void {
    this.#expectNoLonger(userId);
    const giveUp = (): void => {
      const session = this.sessionOf(userId);
      this.kind.leave(this, userId);
      if (session) this.kind.dismiss(this, session, LOST);
    };
    this.#expected.set(userId, this.service.after(PLACE_KEPT_MS, giveUp));
  }

  #expectNoLonger(userId: Id): void {
    this.#expected.get(userId)?.();
    this.#expected.delete(userId);
  }

  #countMinute(session: Session): void {
    session.stopCounting = this.service.after(MINUTE_MS, () => {
      addExperience(this.service, session.connection.user, POINTS_PER_MINUTE);
      this.service.changed();
      this.#countMinute(session);
    });
  }
}

/** Whether the others get anything of this kind from him. */
export function sends(session: Session | null, tag: MediaTag): boolean {
  const tracks = [...(session?.tracks.values() ?? [])];
  return tracks.some((track) => track.tag === tag && !track.producer.isPaused);
}

function describe({ userId }: Session, { producer, appData }: Track): object {
  return { producerId: producer.id, userId, kind: producer.kind, appData };
}
