import { listenTo } from "../core/gateway/listenTo";
import type { EventSource, GatewayListener } from "../core/gateway/listenTo";
import type { Id } from "../core/records";
import { normalizeVoiceSocketUrl } from "../voice/voiceSessionPlans";
import { ensureSocketConnected } from "../voice/voiceSocket";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/** The gateway's connection or a voice server's own. */
export interface VoiceSocket extends EventSource {
  readonly connected: boolean;
  connect(): unknown;
  disconnect(): unknown;
  emit(event: string, ...payload: unknown[]): unknown;
  /** What is not answered in time is not sent any more either. */
  timeout(ms: number): {
    emit(
      event: string,
      payload: unknown,
      answered: (failure: unknown, reply?: unknown) => void,
    ): unknown;
  };
}

export interface VoiceRoute {
  readonly socket: VoiceSocket;
  readonly url: string;
  /** The joins that this socket has asked for last, by channel; true until they are answered. */
  readonly joins: Map<Id, { unanswered: boolean }>;
  /** Goes as soon as its leave is answered. */
  leaving: boolean;
}

/**
 * Which socket serves the room. Every session begins on the gateway's; the service sends it on to the
 * voice server that runs the channel.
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
  /** A new session does not go on where one is just being left. */
  readonly quitLeavingSocket: () => void;
  readonly resetVoiceSocketRouting: () => void;
  /** The same once the leave is answered, for the socket that served the session that ends now. */
  readonly resetWhenLeft: (answered: Promise<unknown>) => void;
}

export function voiceRouting(
  room: Pick<GuildVoiceRoom, "state" | "surroundings" | "holdSession">,
): VoiceRouting {
  const { gateway, gatewayUrl, connectGateway, createNodeSocket } = room.surroundings;
  const home = routeOf(gateway, gatewayUrl);
  /** The socket to a voice server; it may exist while the gateway's is the active one. */
  let node: VoiceRoute | null = null;
  let active = home;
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
    connectGateway();
    await ensureSocketConnected(gateway);
    if (!isCurrent()) return false;
    activate(home);
    return true;
  }

  async function connectNode(url: string): Promise<boolean> {
    const isCurrent = room.holdSession();
    const held = node?.url === url && !node.leaving ? node : null;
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
    if (previous !== next && !previous?.leaving) previous?.socket.disconnect();
    return true;
  }

  function quit(): void {
    const gone = node;
    node = null;
    activate(home);
    if (gone && !gone.leaving) hangUp(gone);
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
        // The voice server is gone: the gateway knows which one runs the channel now.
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
    quitLeavingSocket() {
      if (node?.leaving) quit();
    },
    resetVoiceSocketRouting: quit,
    resetWhenLeft(answered) {
      const left = node;
      if (!left) return;
      left.leaving = true;
      void answered.finally(() => {
        if (node === left) quit();
        hangUp(left);
      });
    },
  };
}

function routeOf(socket: VoiceSocket, url: string): VoiceRoute {
  return { socket, url, joins: new Map(), leaving: false };
}

/** A socket that is just cut off keeps the member's place for a while, so that he can come back. */
function hangUp({ socket, joins }: VoiceRoute): void {
  for (const [channelId, { unanswered }] of joins) {
    if (unanswered && socket.connected) socket.emit("voice.leave", { channelId });
  }
  socket.disconnect();
}
