import { useCallUi, useCallUiStore } from "../../voice/CallUiProvider";
import type { CallHud } from "../../voice/CallUiProvider";

/**
 * A part of the running call's record; undefined when there is none any more. The record changes
 * several times a second, so select no more than is drawn.
 */
export function useCallHud<T>(select: (hud: CallHud) => T): T | undefined {
  return useCallUi(({ hud }) => (hud ? select(hud) : undefined));
}

/** Calls an operation of the record as it is at that moment. */
export function useCallControl(): (control: (hud: CallHud) => unknown) => void {
  const callUi = useCallUiStore();
  return (control) => {
    const { hud } = callUi.getState();
    if (hud) {
      control(hud);
    }
  };
}

/** A key that stays the same during one call, whatever else changes in its record. */
export function callKeyOf({ owner, dialogId, channelId }: CallHud): string {
  return `${owner}:${dialogId ?? channelId ?? ""}`;
}
