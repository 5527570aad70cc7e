import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { GameActivityConfig } from "../../core/desktopShell";
import {
  announceGameActivityUpdate,
  DEFAULT_GAME_ACTIVITY_BLOCKLIST,
  gameActivityBootstrap,
  gameActivitySettings,
  readGameActivityConfig,
} from "../../core/session/gameActivitySettings";
import { storedText } from "../../core/storedPreference";

const GAME_ACTIVITY_PERSIST_DELAY_MS = 180;

export interface GameActivity {
  /** Others see what the user plays. */
  readonly isShown: boolean;
  readonly show: (isShown: boolean) => void;
  /** Puts the stored settings in order; a change that still waits when the result is called is dropped. */
  readonly start: () => () => void;
}

export function createGameActivity({
  after,
}: Pick<Clock, "after"> = pageClock): StoreApi<GameActivity> {
  return createStore<GameActivity>((set) => {
    let changes: Partial<GameActivityConfig> = {};
    let cancel = (): void => {};

    /** Whatever wasn't changed here stays as it is stored by then: others write to it too. */
    function persist(): void {
      const config = { ...readGameActivityConfig(), ...changes };
      changes = {};
      gameActivitySettings.enabled.write(config.enabled);
      gameActivitySettings.allowlist.write(config.allowlist);
      gameActivitySettings.auto.write(config.auto);
      gameActivitySettings.blocklist.write(config.blocklist || DEFAULT_GAME_ACTIVITY_BLOCKLIST);
      gameActivitySettings.recognized.write(config.recognized);
      gameActivitySettings.recognizedOnly.write(config.recognizedOnly);
      announceGameActivityUpdate();
    }

    function change(more: Partial<GameActivityConfig>): void {
      changes = { ...changes, ...more };
      set({ isShown: changes.enabled ?? gameActivitySettings.enabled.read() });
      cancel();
      cancel = after(GAME_ACTIVITY_PERSIST_DELAY_MS, persist);
    }

    return {
      isShown: gameActivitySettings.enabled.read(),
      // Without these two it would find nothing to show.
      show: (isShown) =>
        change(isShown ? { enabled: true, auto: true, recognizedOnly: true } : { enabled: false }),
      start() {
        change(isUntouched() ? { enabled: true, auto: true } : {});
        gameActivityBootstrap.write("1");
        return () => cancel();
      },
    };
  });
}

/** Nobody has set it up yet: older versions came with everything off and no games. */
function isUntouched(): boolean {
  const { enabled, auto, allowlist, recognized } = gameActivitySettings;
  const isOff = ({ key }: { key: string }): boolean =>
    ["", "0", "false"].includes(storedText(key).read());
  return (
    !gameActivityBootstrap.read() &&
    isOff(enabled) &&
    isOff(auto) &&
    !allowlist.read().trim() &&
    !recognized.read().trim()
  );
}
