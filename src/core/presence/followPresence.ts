/*
 * Connects the gateway with presence in both directions. Incoming, each event is reduced to a user
 * id and a value and passed to the store's setters, which drop bad ids and repeats. Outgoing, a
 * periodic beat is sent while the connection is up. Both functions start work at once and return
 * the function that ends it, which suits them as effects.
 */
import { listenTo } from "../gateway/listenTo";
import type { Gateway } from "../gateway/listenTo";
import { listOf } from "../recordFields";
import type { PresenceActivity, UserStatus } from "../records";
import type { PresenceStore } from "./presenceStore";

const HEARTBEAT_MS = 25_000;

interface Concerned {
  userId?: unknown;
}
type StatusEvent = Concerned & { status?: UserStatus | null };
type ActivityEvent = Concerned & { activity?: PresenceActivity | null };

/** Keeps the store up to date from the gateway's events until the result is called. */
export function followPresence(gateway: Gateway, presence: PresenceStore): () => void {
  // Taking the setters out once is enough: a publication replaces only the reading functions in
  // the state.
  const { replaceOnline, setOnline, setStatus, setActivity } = presence.getState();
  const takeStatus = (event?: StatusEvent | null) => setStatus(event?.userId, event?.status);
  const takeActivity = (event?: ActivityEvent | null) =>
    setActivity(event?.userId, event?.activity);

  return listenTo(gateway, {
    "users.online": (event?: { userIds?: unknown[] }) => replaceOnline(listOf(event?.userIds)),
    "user.online": (event?: Concerned) => setOnline(event?.userId, true),
    "user.offline": (event?: Concerned) => setOnline(event?.userId, false),
    "user.status": takeStatus,
    "users.status": (event?: { statuses?: StatusEvent[] }) =>
      listOf(event?.statuses).forEach(takeStatus),
    "user.activity": takeActivity,
    "users.activity": (event?: { activities?: ActivityEvent[] }) =>
      listOf(event?.activities).forEach(takeActivity),
  });
}

/** Tells the service regularly that the user is still here, while the gateway is connected. */
export function startHeartbeat(gateway: Gateway): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  const beat = () => {
    if (gateway.connected) {
      gateway.emit("presence.heartbeat");
    }
  };
  const beatWhenVisible = () => {
    if (document.visibilityState === "visible") {
      beat();
    }
  };
  const start = () => {
    beat();
    // A start during a running timer keeps that timer, so two intervals never beat side by side.
    timer ??= setInterval(beat, HEARTBEAT_MS);
  };
  const stop = () => {
    clearInterval(timer);
    // Without this reset `??=` would find the old handle and no timer would start after a
    // reconnect.
    timer = undefined;
  };

  // The gateway may be connected already, and then no connect event would come to start the beat.
  start();
  const endListening = listenTo(gateway, { connect: start, disconnect: stop });
  window.addEventListener("focus", beatWhenVisible);
  document.addEventListener("visibilitychange", beatWhenVisible);
  return () => {
    stop();
    endListening();
    window.removeEventListener("focus", beatWhenVisible);
    document.removeEventListener("visibilitychange", beatWhenVisible);
  };
}
