/*
 * While room.isTalking() holds, derives session.forceRelay from what the browser tells of the
 * network and sends rebalance hints: at the start, every 30 seconds and on a network change. A
 * change also restarts ICE on the transports. The watch hands room.follow a function that takes
 * its listeners and its timer down again.
 */
import { shouldForceRelayForVoiceConnection } from "./transportRecovery";
import type { VoiceRoom } from "../voiceRoom";
import type { RebalanceHints } from "./rebalanceHints";

/** What some browsers tell of the network that the machine is on. */
interface NetworkInformation extends EventTarget {
  readonly effectiveType?: string;
  readonly saveData?: boolean;
}

const HINT_EVERY_MS = 30_000;

/** While people talk, keeps up with the network under the session and with its distance to the servers. */
export function followNetwork(room: VoiceRoom, hints: RebalanceHints): void {
  const { session, dependencies } = room;

  function watch(): () => void {
    // Where the browser has no such object, both fields stay undefined and only the window's
    // "online" event tells of a change.
    const { connection } = navigator as { connection?: NetworkInformation };
    const watching = new AbortController();
    const { signal } = watching;
    const applyLinkPolicy = (): void => {
      const { effectiveType, saveData } = connection ?? {};
      session.forceRelay = shouldForceRelayForVoiceConnection({ effectiveType, saveData });
    };
    const onChange = (): void => {
      applyLinkPolicy();
      room.recovery.restartIce();
      void hints.sendVoiceRebalanceHint("network_change");
    };

    // Recovery may have forced the relay after transport failures; a kind with keepsRelay goes on
    // with it here instead of having it overwritten. A later network change applies the policy
    // anyway.
    if (!room.kind.keepsRelay || !session.forceRelay) applyLinkPolicy();
    void hints.sendVoiceRebalanceHint("connected");
    const endHints = dependencies.clock.every(
      HINT_EVERY_MS,
      () => void hints.sendVoiceRebalanceHint("periodic"),
    );
    // Both listeners hang on one signal, so a single abort removes them.
    window.addEventListener("online", onChange, { signal });
    connection?.addEventListener("change", onChange, { signal });
    return () => {
      watching.abort();
      endHints();
    };
  }

  room.follow(
    () => [room.isTalking()],
    (isTalking) => (isTalking ? watch() : undefined),
  );
}
