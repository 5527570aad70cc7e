import type { Id } from "../../src/core/records";
import type { Settings } from "../settings";
import type { Storage } from "./storage";
import type { World } from "./world";

/** What every section of the service works with. */
export interface Service {
  readonly world: World;
  readonly storage: Storage;
  readonly settings: Settings;
  readonly gateway: GatewaySender;
  /** The address people open; links in letters begin with it. */
  origin: string;
  now(): number;
  /** Runs later, and not at all once the service has ended. */
  after(delayMs: number, job: () => void): () => void;
  /** To be called by jobs and GET requests that change the world; other requests and events do so by themselves. */
  changed(size?: number): void;
  log(text: string): void;
  /**
   * Everybody whose presence the user sees and who sees the user's: friends, fellow members, dialog
   * partners; or those of them who are `among` others.
   */
  circleOf(userId: Id, among?: ReadonlySet<Id>): Set<Id>;
  /** The account is about to go: every section hands over or removes what it holds there. */
  releaseAccount(userId: Id): void;
}

export interface GatewaySender {
  toUser(userId: Id, event: string, payload?: unknown): void;
  toUsers(userIds: Iterable<Id>, event: string, payload?: unknown): void;
  toRoom(room: string, event: string, payload: unknown): void;
  /** A function makes the payload for each receiver. */
  toRoomEach(room: string, event: string, payloadFor: (userId: Id) => unknown): void;
  readonly connectionCount: number;
  /** Users with at least one open connection. */
  connectedUserIds(): Set<Id>;
  /** Takes a user's connections out of a room, when a right to read has gone. */
  leaveRoom(userId: Id, room: string): void;
  /** Ends connections of one session, or all of a user. */
  disconnect(userId: Id, sessionId?: Id): void;
}

/**
 * Declares what a service remembers only while it runs: `const rooms = inMemory(() => new Map<Id, Room>())`,
 * then `rooms(service).get(id)`.
 */
export function inMemory<T>(create: () => T): (service: Service) => T {
  const remembered = new WeakMap<World, T>();
  return ({ world }) => {
    if (!remembered.has(world)) remembered.set(world, create());
    return remembered.get(world)!;
  };
}
