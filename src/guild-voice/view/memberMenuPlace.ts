const WIDTH = 240;
const VOICE_HEIGHT = 220;
const SCREEN_HEIGHT = 260;
/** Stays free between the menu and the edges of the window. */
const MARGIN = 8;

/** What of a member the menu was opened on. */
export type MemberMenuRole = "voice" | "screen";

/** The menu's top left corner: at the pointer, or as far from it as the window demands. */
export function memberMenuPlace(
  pointer: { clientX?: number; clientY?: number },
  role: MemberMenuRole,
): { x: number; y: number } {
  const height = role === "screen" ? SCREEN_HEIGHT : VOICE_HEIGHT;
  return {
    x: fit(pointer.clientX ?? 0, WIDTH, window.innerWidth),
    y: fit(pointer.clientY ?? 0, height, window.innerHeight),
  };
}

function fit(start: number, size: number, room: number): number {
  return start + size > room - MARGIN ? Math.max(MARGIN, room - size - MARGIN) : start;
}
