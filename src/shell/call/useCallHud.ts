import { useCallUi, useCallUiStore } from "../../voice/CallUiProvider";
import type { CallHud } from "../../voice/CallUiProvider";

/**
 * A part of the running call's record; undefined when there is none any more. The record changes
 * several times a second, so select no more than is drawn.
 */
export function useCallHud<T>(select: (hud: CallHud) => T): T | undefined {
  return useCallUi(({ hud }) => (hud ? select(hud) : undefined));
}

/** Steers the call through the record that is there at that moment. */
export function useCallControl(): (control: (hud: CallHud) => unknown) => void {
  const callUi = useCallUiStore();
  return (control) => {
    const { hud } = callUi.getState();
    if (hud) {
      control(hud);
    }
  };
}

/** Tells one call from the next, while everything else in the record may change. */
export function callKeyOf({ owner, dialogId, channelId }: CallHud): string {
  return `${owner}:${dialogId ?? channelId ?? ""}`;
}
