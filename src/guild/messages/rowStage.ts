import type { DrawnRows } from "./drawnRows";
import { createRowOffsets } from "./rowOffsets";
import type { RowId } from "./rowOffsets";

export interface StageSettings {
  /** Rows drawn beyond each end of the view. */
  overscanCount: number;
  /** Another list opens at its end. */
  opensAtEnd: boolean;
  /** A reader at the list's end stays there, whatever grows. */
  stickToBottom: boolean;
  /** How near to the end counts as being there, in pixels. */
  bottomThreshold: number;
}

/** A row's lower edge (its upper one, where the lower is out of sight), from the top of the view. */
interface Landmark {
  id: RowId;
  edge: 0 | 1;
  distance: number;
}

/** Rows lie on whole pixels, the view may stand between two of them. */
const ROUNDING_PX = 2;

/**
 * Puts the drawn rows of a long list where they belong and holds the reader in his place: rows get
 * their real heights only when they are drawn, pictures load late and older messages arrive above.
 * React decides what a row shows; the stage measures and moves it before the screen is painted.
 */
export interface RowStage {
  /** Takes the scrolling element and the tall box inside it; the result lets them go. */
  mount: (scroller: HTMLElement, box: HTMLElement) => () => void;
  addRow: (id: RowId, element: HTMLElement) => () => void;
  /** To be called whenever React has drawn rows. */
  arrange: (drawn: DrawnRows, settings: StageSettings) => void;
  handleScroll: () => void;
}

interface Options {
  estimatedItemSize: number;
  /** Other rows are to be drawn; at once, when it is the reader who scrolls. */
  draw: (first: number, last: number, atOnce: boolean) => void;
}

export function createRowStage({ estimatedItemSize, draw }: Options): RowStage {
  const offsets = createRowOffsets(estimatedItemSize);
  const elements = new Map<RowId, HTMLElement>();
  let scroller: HTMLElement | null = null;
  let box: HTMLElement | null = null;
  let drawn: DrawnRows | null = null;
  let settings: StageSettings | null = null;
  let isAtEnd = false;
  /** The list has yet to show its end: until its first rows have got their heights. */
  let isOpening = false;
  let openingFrame = 0;

  const observer = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(arrange);

  function arrange(): void {
    if (!scroller || !box || !drawn || !settings) return;
    const offset = scroller.scrollTop;
    const landmarks = landmarksFrom(offset - box.offsetTop, scroller.clientHeight);
    offsets.setRows(drawn.ids);
    for (const [id, element] of elements) {
      offsets.setHeight(offsets.indexOf(id), Math.ceil(element.getBoundingClientRect().height));
    }
    setPixels(box, "height", offsets.total());
    for (const [id, element] of elements) {
      setPixels(element, "top", offsets.top(offsets.indexOf(id)));
    }

    const held = heldOffset(landmarks, box.offsetTop) ?? offset;
    const end = scroller.scrollHeight - scroller.clientHeight;
    const follows = settings.stickToBottom && (isAtEnd || isNearEnd(end - held));
    const target = isOpening || follows ? end : held;
    if (target !== offset) scroller.scrollTop = target;
    if (isOpening && drawn.ids.length > 0) openingFrame ||= requestAnimationFrame(finishOpening);
    drawView(false);
  }

  function finishOpening(): void {
    openingFrame = 0;
    arrange();
    isOpening = false;
  }

  function landmarksFrom(from: number, height: number): Landmark[] {
    const { ids } = offsets;
    const landmarks: Landmark[] = [];
    for (let index = offsets.indexAt(from); index < ids.length; index += 1) {
      if (offsets.top(index) >= from + height) break;
      // Nobody has looked at a row that was never drawn, and it is about to change its height.
      if (!offsets.isMeasured(index)) continue;
      const edge = offsets.top(index + 1) <= from + height ? 1 : 0;
      landmarks.push({ id: ids[index]!, edge, distance: offsets.top(index + edge) - from });
    }
    return landmarks;
  }

  /** Where the view has to stand for the first row that is still there to stay in its place. */
  function heldOffset(landmarks: readonly Landmark[], lead: number): number | null {
    for (const { id, edge, distance } of landmarks) {
      const index = offsets.indexOf(id);
      if (index >= 0) return Math.max(0, lead + offsets.top(index + edge) - distance);
    }
    return null;
  }

  function isNearEnd(distance: number): boolean {
    return distance <= (settings?.bottomThreshold ?? 0) + ROUNDING_PX;
  }

  function drawView(atOnce: boolean): void {
    if (!scroller || !box || !drawn || !settings) return;
    const { scrollTop, clientHeight, scrollHeight } = scroller;
    isAtEnd = isNearEnd(scrollHeight - clientHeight - scrollTop);
    const from = scrollTop - box.offsetTop;
    const lastInView = offsets.indexAt(from + clientHeight);
    const first = Math.max(0, offsets.indexAt(from) - settings.overscanCount);
    const last = Math.min(drawn.ids.length - 1, lastInView + settings.overscanCount);
    if (first !== drawn.first || last !== drawn.last) draw(first, last, atOnce);
  }

  function open(): void {
    cancelAnimationFrame(openingFrame);
    openingFrame = 0;
    offsets.forget();
    isAtEnd = false;
    isOpening = settings?.opensAtEnd ?? false;
    if (scroller) scroller.scrollTop = 0;
  }

  return {
    mount(scrollerElement, boxElement) {
      scroller = scrollerElement;
      box = boxElement;
      observer?.observe(scrollerElement);
      return () => {
        cancelAnimationFrame(openingFrame);
        observer?.disconnect();
        scroller = null;
        box = null;
      };
    },
    addRow(id, element) {
      elements.set(id, element);
      observer?.observe(element);
      return () => {
        elements.delete(id);
        observer?.unobserve(element);
      };
    },
    arrange(nextDrawn, nextSettings) {
      const isAnotherList = !drawn || drawn.listKey !== nextDrawn.listKey;
      drawn = nextDrawn;
      settings = nextSettings;
      if (isAnotherList) open();
      arrange();
    },
    handleScroll: () => drawView(true),
  };
}

function setPixels(element: HTMLElement, property: "top" | "height", value: number): void {
  const text = `${value}px`;
  if (element.style[property] !== text) element.style[property] = text;
}
