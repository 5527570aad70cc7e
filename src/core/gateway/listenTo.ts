/** Written as a method, so that each listener may name the payload that it expects. */
export type GatewayListener = { listen(payload?: unknown): void }["listen"];

/** Gets every event that comes, by name. */
export type CatchAllListener = (event: string, payload?: unknown) => void;

/** The part of a socket that followers of events need, so that tests can hand in a plain emitter. */
export interface EventSource {
  on(event: string, listener: GatewayListener): unknown;
  off(event: string, listener: GatewayListener): unknown;
  /** The connection was up and is lost, or is being made anew: of what happens now nobody will tell. */
  readonly isCut?: boolean;
}

/** The gateway connection as its users see it. */
export interface Gateway extends EventSource {
  readonly connected: boolean;
  emit(event: string, ...payload: unknown[]): unknown;
  onAny(listener: CatchAllListener): unknown;
  offAny(listener: CatchAllListener): unknown;
}

/** Adds listeners by event name; the result removes exactly these. */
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

/**
 * Events sent while the connection was cut are lost: what follows them has to be read again afterwards,
 * also where it was opened during the cut, with what was known from before or with nothing at all.
 * These listeners go to `listenTo` with the others, unless one of those hears "connect" itself.
 */
export function afterCut(
  { isCut = false }: EventSource,
  readAgain: () => void,
): Record<"disconnect" | "connect_error" | "connect", () => void> {
  let wasCut = isCut;
  return {
    disconnect() {
      wasCut = true;
    },
    // What was asked for before a first connection that came late may have failed with it.
    connect_error() {
      wasCut = true;
    },
    connect() {
      if (wasCut) readAgain();
    },
  };
}
