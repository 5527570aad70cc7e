import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { whenChanged } from "../../core/whenChanged";
import type { VoiceStore } from "../../voice/voiceStore";

interface Closable {
  close: () => void;
}

export interface VoiceRoomKeeper<R extends Closable> {
  /** The client's one room, or null. */
  readonly current: StoreApi<R | null>;
  /** Until the returned function is called, which closes the room. */
  readonly follow: () => () => void;
}

/**
 * There is a room as long as the voice store holds a channel. It does not live in a component, since React may make
 * those anew at any time, and each time the user would leave and join again.
 */
export function keepVoiceRoom<R extends Closable>(
  voice: VoiceStore,
  open: () => R,
): VoiceRoomKeeper<R> {
  const current = createStore<R | null>(() => null);

  function show(isWanted: boolean): void {
    const room = current.getState();
    if (isWanted === (room !== null)) return;
    current.setState(isWanted ? open() : null, true);
    room?.close();
  }

  return {
    current,
    follow() {
      const end = whenChanged([voice], () => [voice.getState().voiceChannel !== null], show);
      return () => {
        end();
        show(false);
      };
    },
  };
}
