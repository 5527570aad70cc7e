import type { EventSource } from "../core/gateway/listenTo";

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
