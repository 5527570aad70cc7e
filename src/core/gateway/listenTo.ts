/** Written as a method, so that each listener may name the payload that it expects. */
export type GatewayListener = { listen(payload?: unknown): void }["listen"];

/** Gets every event that comes, by name. */
export type CatchAllListener = (event: string, payload?: unknown) => void;

/** The part of a socket that followers of events need, so that tests can hand in a plain emitter. */
export interface EventSource {
  on(event: string, listener: GatewayListener): unknown;
  off(event: string, listener: GatewayListener): unknown;
}

/** The gateway connection as its users see it. */
export interface Gateway extends EventSource {
  readonly connected: boolean;
  emit(event: string, ...payload: unknown[]): unknown;
  onAny(listener: CatchAllListener): unknown;
  offAny(listener: CatchAllListener): unknown;
}

/**
 * Adds listeners by event name; the result removes exactly these. What happens without a connection is told
 * to nobody: whoever follows a list here reads it again at each "connect", also the first one, which comes
 * later than the page.
 */
export function listenTo(
  source: EventSource,
  listeners: Record<string, GatewayListener>,
): () => void {
  const entries = Object.entries(listeners);
  for (const [event, listener] of entries) {
    source.on(event, listener);
  }
  return () => {
    for (const [event, listener] of entries) {
      source.off(event, listener);
    }
  };
}
