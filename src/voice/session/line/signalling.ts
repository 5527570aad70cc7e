import type { GatewayListener } from "../../../core/gateway/listenTo";
import { toText } from "../../../core/toText";
import type { RoomBase } from "../roomBase";
import { request, tell } from "../joining/voiceRequest";
import type { VoiceRouting } from "./voiceRouting";

/**
 * The room's talk with the service, on whatever socket serves it at the moment. Events are named
 * without the prefix of the room's kind.
 */
export interface Signalling {
  /**
   * Asks and waits for the answer. The room's id goes with every request. Fails with the service's
   * own words, or when no answer comes in time.
   */
  readonly emitVoiceAsync: <T = unknown>(
    event: string,
    payload?: Record<string, unknown>,
    options?: { timeoutMs?: number },
  ) => Promise<T | undefined>;
  /** Tells without waiting, with the room's id. Lost when there is no connection. */
  readonly emitVoiceEvent: (event: string, payload?: Record<string, unknown>) => void;
  /** Listeners that stay on the active socket, whichever it is; the result removes them. */
  readonly listen: (listeners: Record<string, GatewayListener>) => () => void;
  /** Whether the connection stands. */
  readonly isOnLine: () => boolean;
  /** The same as `listen` for the connection itself, as it comes and goes. */
  readonly followConnection: (listeners: {
    connect: () => void;
    disconnect: () => void;
  }) => () => void;
  /**
   * Moves the room to a voice server. Gives false, with all as it was, when another session has begun
   * or this one has ended meanwhile; fails, with all as it was, when the server can't be reached.
   */
  readonly connectVoiceSocketByWsUrl: (wsUrl: string) => Promise<boolean>;
  /**
   * Ranks the voice servers anew, the nearest first; the last known order when that fails. A lost session does not
   * wait for it: its room runs on one of them already, and the service ends a call of two whose member stays away.
   */
  readonly resolveVoicePreferredNodeIds: () => Promise<readonly string[]>;
}

export function signalling(room: RoomBase, routing: VoiceRouting): Signalling {
  const { kind, dependencies } = room;
  let preferredNodeIds: readonly string[] = [];
  let ranking: Promise<readonly string[]> | null = null;

  function here(event: string, payload?: Record<string, unknown>) {
    const roomId = room.session.connectedRoomId ?? room.state.getState().roomId;
    return { socket: routing.active().socket, roomId, event, payload };
  }

  async function rank(): Promise<readonly string[]> {
    try {
      const hints = await dependencies.rankNodes();
      if (hints.nodes.length > 0) room.state.setState({ voiceNodeCatalog: hints.nodes });
      const ids = hints.preferredNodeIds.map((id) => toText(id).trim().toLowerCase());
      const named = ids.filter((id) => id !== "");
      if (named.length > 0) preferredNodeIds = named;
    } catch {
      // The order known from before will do: the service has the last word anyway.
    }
    ranking = null;
    return preferredNodeIds;
  }

  return {
    emitVoiceAsync: async <T>(
      event: string,
      payload?: Record<string, unknown>,
      { timeoutMs }: { timeoutMs?: number } = {},
    ) => (await request(room, here(event, payload), timeoutMs)) as T,
    emitVoiceEvent: (event, payload) => tell(room, here(event, payload)),
    listen(listeners) {
      const entries = Object.entries(listeners);
      return routing.listen(
        Object.fromEntries(entries.map(([name, job]) => [`${kind.prefix}.${name}`, job])),
      );
    },
    isOnLine: () => routing.active().socket.connected,
    followConnection: (listeners) => routing.listen(listeners),
    connectVoiceSocketByWsUrl: routing.connectVoiceSocketByWsUrl,
    async resolveVoicePreferredNodeIds() {
      if (room.session.reconnectPending && preferredNodeIds.length > 0) return preferredNodeIds;
      // Every press on another channel asks for it.
      return (ranking ??= rank());
    },
  };
}
