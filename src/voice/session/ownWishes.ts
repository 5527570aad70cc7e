import type { StoreApi } from "zustand/vanilla";

/** What a member can send of himself. */
export type OwnMedia = "microphone" | "camera" | "screen";
export type OwnWishes = Readonly<Record<OwnMedia, boolean>>;

/**
 * A microphone, a camera or a screen is sent only while the user's last wish says so, and that wish is a press
 * of his own on this device. This record holds it, for rooms and for calls, and whatever resumes, restarts or
 * publishes by itself goes by it. Connections, moves and changes of the voice server leave it as it is: what was
 * open goes on, and what was shut stays shut.
 */
interface Wishing {
  readonly wishes: OwnWishes;
}

export const NOTHING_OPEN: OwnWishes = { microphone: false, camera: false, screen: false };

/** For the user's own presses alone: no event, timer, device or answer of the service may open anything. */
export function openByPress(state: StoreApi<Wishing>, media: OwnMedia): void {
  setWish(state, media, true);
}

/** For everybody: the user, a moderator, a right that is missing, a device that is gone. */
export function shut(state: StoreApi<Wishing>, media: OwnMedia): void {
  setWish(state, media, false);
}

function setWish(state: StoreApi<Wishing>, media: OwnMedia, isOpen: boolean): void {
  const { wishes } = state.getState();
  if (wishes[media] !== isOpen) state.setState({ wishes: { ...wishes, [media]: isOpen } });
}
