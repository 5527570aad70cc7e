import { isTextField } from "../../ui/isTextField";
import { shut } from "../../voice/session/ownWishes";
import { hasPushToTalk } from "../../voice/settings/pttKey";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/**
 * Opens the microphone while the member holds his key, also while he is on his way back into the room: there it would
 * write into the chat. The page is not always told that the key was let go: his turn also ends when the window loses the
 * focus, when another key is chosen and when he leaves.
 */
export function followPushToTalk({ state, dependencies, follow }: GuildVoiceRoom): void {
  function listen(pttKey: string): () => void {
    const listening = new AbortController();
    const { signal } = listening;
    const release = (): void => state.setState({ pttActive: false });
    // Ahead of all that would take it, but for the choice of another key.
    document.addEventListener(
      "keydown",
      (event) => {
        // Under Command, browsers on a Mac never tell that another key was let go.
        if (event.code !== pttKey && event.key === "Meta") release();
        if (event.code !== pttKey || isTextField(event.target) || isShortcut(event)) return;
        // It would also press the switch or change the choice that has the focus.
        event.preventDefault();
        if (!event.repeat) state.setState({ pttActive: true });
      },
      { signal, capture: true },
    );
    window.addEventListener("keyup", ({ code }) => code === pttKey && release(), { signal });
    window.addEventListener("blur", release, { signal });
    return () => {
      listening.abort();
      release();
    };
  }

  follow(
    () => [hasPushToTalk()],
    (hasPttKey) => {
      // Who has no key to wait for any more would be on air by that.
      if (!hasPttKey && state.getState().settings.pushToTalk) shut(state, "microphone");
      state.setState({ hasPttKey });
    },
  );
  follow(
    () => {
      const { settings } = state.getState();
      const isInRoom = dependencies.callUi.getState().hud?.owner === "guild";
      return [isInRoom && settings.pushToTalk, settings.pttKey];
    },
    (isOn, pttKey) => (isOn ? listen(pttKey) : undefined),
  );
}

/** A key pressed together with Control, Command or Alt, but not one of these by itself. */
function isShortcut({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return (ctrlKey || metaKey || altKey) && !["Control", "Meta", "Alt", "AltGraph"].includes(key);
}
