import { placesTogether } from "./drawnRows";
import type { DrawnRows } from "./drawnRows";
import { createRowOffsets } from "./rowOffsets";
import type { RowId } from "./rowOffsets";

interface StageSettings {
  /** Rows drawn beyond each end of the view. */
  overscanCount: number;
  /** Another list opens at its end, and not at its top. */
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
/** A view that hasn't moved for so long has come to rest. */
const REST_MS = 150;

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
  /** The very end, although the rows there get their heights only on the way. */
  showEnd: () => void;
  /** Brings a row into the middle of the view: gliding where it is near, at once from afar. */
  scrollTo: (id: RowId) => void;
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
  /**
   * How much lower than their places the rows lie. A view that is set while it scrolls loses its
   * momentum, so until it rests the rows give way instead.
   */
  let shift = 0;
  let isScrolling = false;
  let restTimer = 0;

  const observer = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(arrange);

  function arrange(): void {
    if (!scroller || !box || !drawn || !settings) return;
    const { scrollTop, clientHeight } = scroller;
    const lead = box.offsetTop;
    const landmarks = landmarksFrom(scrollTop - lead - shift, clientHeight);
    offsets.setRows(drawn.ids);
    for (const [id, element] of elements) {
      offsets.setHeight(offsets.indexOf(id), heightOf(element));
    }

    // Who reads a list from its top wants to see what is new there.
    const staysAtTop = !settings.opensAtEnd && scrollTop <= ROUNDING_PX;
    const held = staysAtTop ? null : heldPlace(landmarks);
    const from = held ?? scrollTop - lead - shift;
    const distanceToEnd = offsets.total() - from - clientHeight;
    const follows = settings.stickToBottom && (isAtEnd || isNearEnd(distanceToEnd));
    const goesToEnd = isOpening || follows;
    const staysPut = isScrolling && !goesToEnd && scrollTop > clientHeight;
    shift = staysPut ? scrollTop - lead - from : 0;
    setPixels(box, "height", offsets.total() + shift);
    for (const [id, element] of elements) {
      setPixels(element, "top", offsets.top(offsets.indexOf(id)) + shift);
    }
    if (goesToEnd) scroller.scrollTop = scroller.scrollHeight;
    // The box itself moves while its list is shorter than the view.
    else if (!staysPut) setScrollTop(scroller, box.offsetTop + from);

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
      const edge = offsets.top(index + 1) <= from + height ? 1 : 0;
      landmarks.push({ id: ids[index]!, edge, distance: offsets.top(index + edge) - from });
    }
    return landmarks;
  }

  /** Where in the list the view has to begin for the first row that stayed among the others not to move. */
  function heldPlace(landmarks: readonly Landmark[]): number | null {
    const ids = landmarks.map(({ id }) => id);
    const places = placesTogether(ids, offsets.indexOf, 1);
    const first = places.findIndex((place) => place >= 0);
    const landmark = landmarks[first];
    if (!landmark) return null;
    return Math.max(0, offsets.top(places[first]! + landmark.edge) - landmark.distance);
  }

  function isNearEnd(distance: number): boolean {
    return distance <= (settings?.bottomThreshold ?? 0) + ROUNDING_PX;
  }

  function drawView(atOnce: boolean): void {
    if (!scroller || !box || !drawn || !settings) return;
    const { scrollTop, clientHeight, scrollHeight } = scroller;
    isAtEnd = isNearEnd(scrollHeight - clientHeight - scrollTop);
    const from = scrollTop - box.offsetTop - shift;
    const lastInView = offsets.indexAt(from + clientHeight);
    const first = Math.max(0, offsets.indexAt(from) - settings.overscanCount);
    const last = Math.min(drawn.ids.length - 1, lastInView + settings.overscanCount);
    if (first !== drawn.first || last !== drawn.last) draw(first, last, atOnce);
  }

  function rest(): void {
    isScrolling = false;
    if (shift !== 0) arrange();
  }

  function open(): void {
    cancelAnimationFrame(openingFrame);
    openingFrame = 0;
    shift = 0;
    offsets.forget();
    isAtEnd = false;
    isOpening = settings?.opensAtEnd ?? false;
    if (scroller) scroller.scrollTop = 0;
  }

  /** Where the view has to stand for a row to be in its middle. */
  function middleOf(index: number): number {
    const rowMiddle = (offsets.top(index) + offsets.top(index + 1)) / 2;
    return (box?.offsetTop ?? 0) + shift + rowMiddle - (scroller?.clientHeight ?? 0) / 2;
  }

  return {
    mount(scrollerElement, boxElement) {
      scroller = scrollerElement;
      box = boxElement;
      observer?.observe(scrollerElement);
      return () => {
        cancelAnimationFrame(openingFrame);
        window.clearTimeout(restTimer);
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
    handleScroll() {
      isScrolling = true;
      window.clearTimeout(restTimer);
      restTimer = window.setTimeout(rest, REST_MS);
      drawView(true);
    },
    showEnd() {
      isOpening = true;
      arrange();
    },
    scrollTo(id) {
      const index = offsets.indexOf(id);
      if (!scroller || index < 0) return;
      const isNear = elements.has(id);
      if (!isNear) {
        // The rows there get their heights first.
        scroller.scrollTop = middleOf(index);
        drawView(true);
      }
      scroller.scrollTo({ top: middleOf(index), behavior: isNear ? "smooth" : "instant" });
    },
  };
}

/** As it is laid out: in a window that still grows into its place it looks smaller. */
function heightOf(element: HTMLElement): number {
  return Math.ceil(Number.parseFloat(getComputedStyle(element).height));
}

/** Setting it costs a scroll event, also where nothing moves. */
function setScrollTop(element: HTMLElement, value: number): void {
  if (element.scrollTop !== value) element.scrollTop = value;
}

function setPixels(element: HTMLElement, property: "top" | "height", value: number): void {
  const text = `${value}px`;
  if (element.style[property] !== text) element.style[property] = text;
}
