import type { GatewayListener } from "../core/gateway/listenTo";

export const EMIT_TIMEOUT_MS = 10_000;

/** The room's talk with the service, on whatever socket serves it at the moment. */
export interface Signalling {
  /**
   * Asks and waits for the answer. The channel's id goes with every request. Fails with the service's
   * own words, or when no answer comes in time.
   */
  emitVoiceAsync<T = unknown>(
    event: string,
    payload?: Record<string, unknown>,
    options?: { timeoutMs?: number },
  ): Promise<T>;
  /** Tells without waiting, with the channel's id. Lost when there is no connection. */
  emitVoiceEvent(event: string, payload?: Record<string, unknown>): void;
  /** Listeners that stay on the active socket, whichever it is; the result removes them. */
  listen(listeners: Record<string, GatewayListener>): () => void;
  /** Moves the room to a voice server; on failure everything stays as it was. */
  connectVoiceSocketByWsUrl(wsUrl: string): Promise<void>;
  /** Ranks the voice servers anew, the nearest first; the last known order when that fails. */
  resolveVoicePreferredNodeIds(): Promise<readonly string[]>;
}
