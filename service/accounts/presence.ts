import { z } from "zod";
import type { Id, PresenceActivity, UserStatus } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Connection, Gateway } from "../kernel/gateway";
import { inMemory, type Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { blocks, isBlockedBy } from "./blocks";
import { users, type User } from "./users";

/** A reload or a short loss of the network doesn't make anybody leave. */
const OFFLINE_DELAY_MS = 10_000;

/** Who is here: the open sockets of each user, and the end of the delay after the last of them. */
interface Presence {
  sockets: number;
  cancelLeaving?: () => void;
  /** The connection that told of the game: it is over with that device, whatever else is open. */
  playingOn?: string;
}
const present = inMemory(() => new Map<Id, Presence>());

const shortText = z.string().max(200);
const activity = z
  .object({ name: shortText, application: shortText, details: shortText, startedAt: shortText })
  .nullable();
const status = z.enum(["online", "idle", "dnd", "offline"]);

export const presence = {
  endpoints({ signedIn }: Api): void {
    signedIn.patch("/users/me/status", { status }, ({ service, user, body }) => {
      changeStatus(service, user, body.status);
      return { status: user.status };
    });
  },
  events(gateway: Gateway, service: Service): void {
    gateway.onConnected((connection) => {
      arrive(connection);
      connection.socket.on("disconnect", () => leave(connection));
    });
    gateway.on("presence.heartbeat", ({ user }) => see(service, user));
    gateway.on("presence.activity", ({ user }) => see(service, user));
    gateway.on("presence.activity.set", { activity }, ({ user, socket }, body) => {
      const entry = present(service).get(user.id);
      if (entry) entry.playingOn = socket.id;
      changeActivity(service, user, body.activity);
    });
  },
};

/** Everybody who is online to others; `asking` is here too, though his page may not be connected yet. */
export function onlineIds(service: Service, asking?: User): Set<Id> {
  const here = [...present(service).keys(), ...(asking ? [asking.id] : [])];
  return new Set(here.filter((id) => users(service).get(id)?.status !== "offline"));
}

/** These users have come to know more people: each learns anew who is there. */
export function greet(service: Service, userIds: Iterable<Id>): void {
  const connected = service.gateway.connectedUserIds();
  for (const userId of userIds) {
    if (!connected.has(userId)) continue;
    sendPresence(service, userId, (event, payload) =>
      service.gateway.toUser(userId, event, payload),
    );
  }
}

function sendPresence(
  service: Service,
  userId: Id,
  send: (event: string, payload: unknown) => void,
): void {
  const online = onlineIds(service);
  const known = [userId, ...service.circleOf(userId)].flatMap((id) => {
    const user = users(service).get(id);
    return user ? [user] : [];
  });
  const here = known.filter((user) => online.has(user.id));
  send("users.online", { userIds: here.map((user) => user.id) });
  send("users.status", {
    statuses: known.map((user) => ({ userId: user.id, status: user.status })),
  });
  const open = here.filter((user) => !isBlockedBy(service, user.id, userId));
  send("users.activity", {
    activities: open.map((user) => ({ userId: user.id, activity: user.activity })),
  });
}

function arrive({ service, user, socket }: Connection): void {
  appear(service, user);
  sendPresence(service, user.id, (event, payload) => void socket.emit(event, payload));
}

/** Somebody is here, over one connection more. */
export function appear(service: Service, user: User): void {
  const people = present(service);
  const already = people.get(user.id);
  if (already) {
    already.sockets++;
    already.cancelLeaving?.();
  } else {
    people.set(user.id, { sockets: 1 });
    // What was played before the service or the client started anew is told again.
    user.activity = null;
    tellPresence(service, user);
  }
  see(service, user);
}

function leave({ service, user, socket }: Connection): void {
  const people = present(service);
  const entry = people.get(user.id);
  if (!entry) return;
  if (entry.playingOn === socket.id && user.activity) {
    service.after(OFFLINE_DELAY_MS, () => {
      if (entry.playingOn === socket.id) changeActivity(service, user, null);
    });
  }
  if (--entry.sockets > 0) return;
  see(service, user);
  service.changed();
  entry.cancelLeaving = service.after(OFFLINE_DELAY_MS, () => {
    people.delete(user.id);
    tellPresence(service, user);
  });
}

/** Whoever hides was last seen when he began to. */
function see(service: Service, user: User): void {
  if (user.status !== "offline") user.lastSeenAt = isoNow(service);
}

export function changeStatus(service: Service, user: User, next: UserStatus): void {
  const hid = user.status === "offline";
  user.status = next;
  tell(service, user, "user.status", { userId: user.id, status: next });
  if (hid === (next === "offline")) return;
  tellPresence(service, user);
  if (hid) tellActivity(service, user);
}

function changeActivity(service: Service, user: User, next: PresenceActivity | null): void {
  user.activity = next;
  // Whoever hides isn't given away by a game.
  if (user.status !== "offline") tellActivity(service, user);
}

/** To all but those whom the user has blocked. */
function tellActivity(service: Service, user: User): void {
  const connected = service.gateway.connectedUserIds();
  for (const { userId } of blocks(service).where("byId", user.id)) connected.delete(userId);
  tell(service, user, "user.activity", { userId: user.id, activity: user.activity }, connected);
}

function tellPresence(service: Service, user: User): void {
  const isOnline = present(service).has(user.id) && user.status !== "offline";
  const event = isOnline ? "user.online" : "user.offline";
  tell(service, user, event, { userId: user.id });
}

/** To the user's own sockets and to all who see the user. */
function tell(
  service: Service,
  user: User,
  event: string,
  payload: unknown,
  connected = service.gateway.connectedUserIds(),
): void {
  if (connected.size === 0) return;
  service.gateway.toUsers([user.id, ...service.circleOf(user.id, connected)], event, payload);
}
