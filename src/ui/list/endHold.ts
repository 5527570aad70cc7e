/** Of what scrolls, as much as tells where its reader stands. */
interface View extends Pick<HTMLElement, "scrollTop" | "scrollHeight" | "clientHeight"> {
  getBoundingClientRect: () => Pick<DOMRect, "top">;
}

/** Rows lie on whole pixels, the view may stand between two of them, and a finger at rest trembles. */
export const TREMBLE_PX = 2;

/**
 * Decides whether a list that grows at its end holds its reader there: until he moves away, however
 * little and by whatever means, and again from when he has come back. Only a movement tells what he
 * wants, and a browser moves the view by itself when that changes its size.
 */
export interface EndHold {
  readonly isOn: boolean;
  /**
   * Takes note of where the view has gone. In a lower one a reader near the end stays as near to it, and what
   * opens or closes above the view moves nothing that he reads.
   */
  look: (view: View) => void;
  /** For the list's own movements, which tell nothing of the reader. */
  move: (view: View, top: number) => void;
  /** To the very end, but for a trembling. */
  goToEnd: (view: View) => void;
}

/** Who comes down again is back at the end when he is nearer than `endPx`. */
export function createEndHold(endPx: number): EndHold {
  let isOn = true;
  /** The furthest that the view has come: down while it is held, and up since it was not. */
  let furthest = 0;
  let height = 0;
  /** Where the view's upper edge is on the screen. */
  let edge = 0;
  /** Where the view stood last: a browser pushes a higher one back from the end. */
  let place = 0;

  return {
    get isOn() {
      return isOn;
    },
    look(view) {
      // Nobody reads what isn't shown.
      if (view.clientHeight === 0) return;
      const { top } = view.getBoundingClientRect();
      if (view.clientHeight !== height) {
        const lost = height - view.clientHeight;
        const isFromAbove = Math.abs(top - edge - lost) < 1;
        const isNearEnd = lost > 0 && distanceToEnd(view) - lost < endPx;
        if (!isOn && isFromAbove) view.scrollTop = place + lost;
        else if (!isOn && isNearEnd) view.scrollTop += lost;
        furthest = placeOf(view);
        height = view.clientHeight;
      }
      edge = top;
      place = placeOf(view);
      const way = place - furthest;
      const left = distanceToEnd(view);
      const hasTurned = isOn
        ? way < -TREMBLE_PX && left > TREMBLE_PX
        : left <= TREMBLE_PX || (way > TREMBLE_PX && left < endPx);
      if (hasTurned) isOn = !isOn;
      if (hasTurned || way > 0 === isOn) furthest = place;
    },
    move(view, top) {
      const before = placeOf(view);
      // Setting it costs a scroll event, also where nothing moves.
      if (view.scrollTop !== top) view.scrollTop = top;
      place = placeOf(view);
      furthest += place - before;
    },
    goToEnd(view) {
      const left = distanceToEnd(view);
      // Where the list has become shorter, it was the browser that has moved the view.
      const trembled = isOn ? Math.max(0, Math.min(furthest - placeOf(view), left)) : 0;
      isOn = true;
      // Setting the view ends the movement that may have begun with the trembling.
      if (trembled === 0 || left > trembled + 1) {
        view.scrollTop = view.scrollHeight;
        if (trembled > 0) view.scrollTop -= trembled;
      }
      place = placeOf(view);
      furthest = place + trembled;
    },
  };
}

export function distanceToEnd(view: View): number {
  return view.scrollHeight - view.clientHeight - placeOf(view);
}

/** Safari tells a place beyond the list while the view bounces at one of its ends. */
function placeOf({ scrollTop, scrollHeight, clientHeight }: View): number {
  return Math.max(0, Math.min(scrollTop, scrollHeight - clientHeight));
}
