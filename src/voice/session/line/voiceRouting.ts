import { listenTo } from "../../../core/gateway/listenTo";
import type { GatewayListener } from "../../../core/gateway/listenTo";
import type { Id } from "../../../core/records";
import { normalizeVoiceSocketUrl } from "./serviceOrders";
import type { RoomBase } from "../roomBase";
import { requestLeave } from "../joining/voiceRequest";
import { ensureSocketConnected } from "./voiceSocket";
import type { VoiceSocket } from "./voiceSocket";

interface VoiceRoute {
  readonly socket: VoiceSocket;
  readonly url: string;
  /** The last join that was asked for here, unless it was sent on. */
  lastJoin: { readonly roomId: Id; isAnswered: boolean } | null;
  /** Goes as soon as its leave is answered. */
  isLeaving: boolean;
}

/**
 * Which socket serves the room. Every session begins on the gateway's; the service sends it on to the
 * voice server that runs the room.
 */
export interface VoiceRouting {
  readonly active: () => VoiceRoute;
  readonly listen: (listeners: Record<string, GatewayListener>) => () => void;
  /**
   * Each ends with a connected active socket, and gives false, with all as it was, when the session
   * has moved on while it waited.
   */
  readonly ensureActiveVoiceSocket: () => Promise<boolean>;
  readonly connectVoiceSocketByWsUrl: (wsUrl: string) => Promise<boolean>;
  /** Back to the gateway, at once. */
  readonly resetVoiceSocketRouting: () => void;
  /** Leaves the room, and goes back to the gateway as soon as that is answered. */
  readonly leave: (roomId: Id) => void;
  /** Before a join: a session does not go on where another one is just being left. */
  readonly quitLeavingSocket: () => void;
  /**
   * Ends when no other socket is still leaving. The voice servers don't wait for each other: a join
   * would be undone by an older one that is heard later.
   */
  readonly othersHaveLeft: () => Promise<unknown>;
}

export function voiceRouting(room: RoomBase): VoiceRouting {
  const { gateway, gatewayUrl, createNodeSocket } = room.dependencies;
  const home = routeOf(gateway, gatewayUrl);
  /** The socket to a voice server; it may exist while the gateway's is the active one. */
  let node: VoiceRoute | null = null;
  let active = home;
  const partings = new Set<Promise<void>>();
  const listening = new Map<Record<string, GatewayListener>, () => void>();

  function activate(route: VoiceRoute): void {
    if (route === active) return;
    for (const end of listening.values()) end();
    active = route;
    for (const listeners of listening.keys()) {
      listening.set(listeners, listenTo(route.socket, listeners));
    }
    room.state.setState({ voiceSocketUrl: route.url });
  }

  async function ensureDefaultVoiceSocket(): Promise<boolean> {
    const isCurrent = room.holdSession();
    await ensureSocketConnected(gateway);
    if (!isCurrent()) return false;
    activate(home);
    return true;
  }

  async function connectNode(url: string): Promise<boolean> {
    const isCurrent = room.holdSession();
    const held = node?.url === url && !node.isLeaving ? node : null;
    const next = held ?? routeOf(await createNodeSocket(url), url);
    try {
      await ensureSocketConnected(next.socket);
    } catch (error) {
      if (next !== held) next.socket.disconnect();
      throw error;
    }
    if (!isCurrent()) {
      if (next !== held) next.socket.disconnect();
      return false;
    }
    const previous = node;
    node = next;
    activate(next);
    if (previous !== next && !previous?.isLeaving) previous?.socket.disconnect();
    return true;
  }

  function quit(): void {
    const gone = node;
    node = null;
    activate(home);
    if (!gone || gone.isLeaving) return;
    // A socket that is just cut off keeps the member's place for a while, so that he can come back.
    const { lastJoin } = gone;
    if (lastJoin && !lastJoin.isAnswered) hangUpAfter(gone, lastJoin.roomId);
    else gone.socket.disconnect();
  }

  function hangUpAfter(route: VoiceRoute, roomId: Id, on = route.socket): void {
    route.isLeaving = true;
    const parting = requestLeave(room, on, roomId).then(() => {
      partings.delete(parting);
      if (node === route) quit();
      route.socket.disconnect();
    });
    // A voice server that is gone undoes nothing.
    if (on.connected) partings.add(parting);
  }

  return {
    active: () => active,
    listen(listeners) {
      listening.set(listeners, listenTo(active.socket, listeners));
      return () => {
        listening.get(listeners)?.();
        listening.delete(listeners);
      };
    },
    async ensureActiveVoiceSocket() {
      if (active === home) return ensureDefaultVoiceSocket();
      const isCurrent = room.holdSession();
      try {
        await ensureSocketConnected(active.socket);
      } catch {
        // The voice server is gone: the gateway knows which one runs the room now.
        return isCurrent() && ensureDefaultVoiceSocket();
      }
      return isCurrent();
    },
    connectVoiceSocketByWsUrl(wsUrl) {
      const url = normalizeVoiceSocketUrl(wsUrl);
      return url === "" || url === normalizeVoiceSocketUrl(gatewayUrl)
        ? ensureDefaultVoiceSocket()
        : connectNode(url);
    },
    resetVoiceSocketRouting: quit,
    leave(roomId) {
      if (node) hangUpAfter(node, roomId, active.socket);
      // On the way to a voice server the session may still be here.
      if (!node || home.lastJoin?.roomId === roomId) void requestLeave(room, home.socket, roomId);
      home.lastJoin = null;
    },
    quitLeavingSocket() {
      if (node?.isLeaving) quit();
    },
    othersHaveLeft: () => Promise.all(partings),
  };
}

function routeOf(socket: VoiceSocket, url: string): VoiceRoute {
  return { socket, url, lastJoin: null, isLeaving: false };
}
