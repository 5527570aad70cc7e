import type { DrawnRows } from "./drawnRows";
import { createEndHold, distanceToEnd, TREMBLE_PX } from "./endHold";
import { landmarksIn, placeBy } from "./landmarks";
import type { ListActions } from "./listActions";
import { createRowOffsets } from "./rowOffsets";
import type { RowId } from "./rowOffsets";
import { rowsInHand } from "./rowsInHand";

interface StageSettings {
  /** Rows drawn beyond each end of the view. */
  overscanCount: number;
  /** Another list opens at its end, and not at its top. */
  opensAtEnd: boolean;
  /** A reader at the list's end stays there, whatever grows. */
  stickToBottom: boolean;
}

/** A quick hand moves the view so far in a frame. */
const STEP_PX = 100;
/** A view that hasn't moved for so long has come to rest. */
const REST_MS = 150;

/**
 * Puts the drawn rows of a long list where they belong and holds the reader in his place: rows get
 * their real heights only when they are drawn, pictures load late and older messages arrive above.
 * React decides what a row shows; the stage measures and moves it before the screen is painted.
 */
export interface RowStage extends ListActions {
  /** Takes the scrolling element and the tall box inside it; the result lets them go. */
  mount: (scroller: HTMLElement, box: HTMLElement) => () => void;
  addRow: (id: RowId, element: HTMLElement) => () => void;
  /** To be called whenever React has drawn rows. */
  arrange: (drawn: DrawnRows, settings: StageSettings) => void;
  handleScroll: () => void;
  showTop: () => void;
}

interface Options {
  estimatedItemSize: number;
  /** How near to the end counts as being there, in pixels. */
  endPx: number;
  /** Other rows are to be drawn; at once, when it is the reader who scrolls. */
  draw: (rows: Pick<DrawnRows, "first" | "last" | "kept">, atOnce: boolean) => void;
}

export function createRowStage({ estimatedItemSize, endPx, draw }: Options): RowStage {
  const offsets = createRowOffsets(estimatedItemSize);
  const elements = new Map<RowId, HTMLElement>();
  let scroller: HTMLElement | null = null;
  let box: HTMLElement | null = null;
  let drawn: DrawnRows | null = null;
  let settings: StageSettings | null = null;
  const endHold = createEndHold(endPx);
  /** The list has yet to show its end: until its first rows have got their heights. */
  let isOpening = false;
  let openingFrame = 0;
  /**
   * How much lower than their places the rows lie. A view that is set while it scrolls loses its
   * momentum, so until it rests the rows give way instead.
   */
  let shift = 0;
  let isScrolling = false;
  /** The list is on its way to a row: whoever wanted to see that one is held nowhere else. */
  let isGliding = false;
  /** The row that it has led to. It stays where it is, whatever loads above it, until the reader goes on. */
  let goal: RowId | null = null;
  /** Where the list itself has put the view. */
  let placedAt = 0;
  let restTimer = 0;

  const observer = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(arrange);

  function arrange(): void {
    if (!scroller || !box || !drawn || !settings) return;
    const isHeld = isHeldAtEnd();
    const { scrollTop, clientHeight } = scroller;
    const lead = box.offsetTop;
    const landmarks = landmarksIn(offsets, scrollTop - lead - shift, clientHeight);
    // Who stands at the top stays there. Only what is older than a chat's first message comes above him.
    const isSameTop = !settings.opensAtEnd || offsets.ids[0] === drawn.ids[0];
    const staysAtTop = isSameTop && scrollTop <= TREMBLE_PX;
    offsets.setRows(drawn.ids);
    for (const [id, element] of elements) {
      offsets.setHeight(offsets.indexOf(id), heightOf(element));
    }

    const goals = landmarks.filter(({ id }) => id === goal);
    const others = staysAtTop ? [] : landmarks;
    const held = placeBy(offsets, goals.length > 0 ? goals : others);
    const from = held ?? scrollTop - lead - shift;
    const goesToEnd = isOpening || isHeld;
    const lag = scrollTop - lead - from;
    const staysPut = isScrolling && !goesToEnd && hasRoomFor(lag);
    shift = staysPut ? lag : 0;
    setPixels(box, "height", offsets.total() + shift);
    for (const [id, element] of elements) {
      setPixels(element, "top", offsets.top(offsets.indexOf(id)) + shift);
    }
    if (goesToEnd) endHold.goToEnd(scroller);
    // The box itself moves while its list is shorter than the view.
    else if (!staysPut) endHold.move(scroller, box.offsetTop + from);
    placedAt = scroller.scrollTop;

    if (isOpening && drawn.ids.length > 0) openingFrame ||= requestAnimationFrame(finishOpening);
    drawView(false);
  }

  function noteReader(): void {
    if (scroller && settings?.stickToBottom) endHold.look(scroller);
  }

  function isHeldAtEnd(): boolean {
    noteReader();
    return Boolean(settings?.stickToBottom) && endHold.isOn && !isGliding;
  }

  /** Rows that lie lower leave the top empty, and those that lie higher can't be reached there. */
  function hasRoomFor(lag: number): boolean {
    return scroller !== null && scroller.scrollTop > Math.abs(lag) + STEP_PX;
  }

  function finishOpening(): void {
    openingFrame = 0;
    arrange();
    isOpening = false;
  }

  function drawView(atOnce: boolean): void {
    if (!scroller || !box || !drawn || !settings) return;
    const { scrollTop, clientHeight } = scroller;
    const from = scrollTop - box.offsetTop - shift;
    const lastInView = offsets.indexAt(from + clientHeight);
    const first = Math.max(0, offsets.indexAt(from) - settings.overscanCount);
    const last = Math.min(drawn.ids.length - 1, lastInView + settings.overscanCount);
    const kept = rowsInHand(box, elements, offsets.indexOf).flatMap((place) =>
      place < first || place > last ? (offsets.ids[place] ?? []) : [],
    );
    const isSame =
      first === drawn.first && last === drawn.last && String(kept) === String(drawn.kept);
    if (!isSame) draw({ first, last, kept }, atOnce);
  }

  /** Whoever adds to a selection from afar marks rows that were never drawn. */
  function noteSelection(): void {
    if (document.getSelection()?.isCollapsed === false) drawView(false);
  }

  function moveOn(): void {
    isScrolling = true;
    window.clearTimeout(restTimer);
    restTimer = window.setTimeout(rest, REST_MS);
  }

  function rest(): void {
    const isLate = shift !== 0 || isGliding;
    isScrolling = false;
    isGliding = false;
    if (isLate) arrange();
  }

  function open(): void {
    cancelAnimationFrame(openingFrame);
    openingFrame = 0;
    shift = 0;
    goal = null;
    offsets.forget();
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
      document.addEventListener("selectionchange", noteSelection);
      return () => {
        cancelAnimationFrame(openingFrame);
        window.clearTimeout(restTimer);
        observer?.disconnect();
        document.removeEventListener("selectionchange", noteSelection);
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
      if (!isGliding && scroller?.scrollTop !== placedAt) goal = null;
      moveOn();
      noteReader();
      if (shift !== 0 && !hasRoomFor(shift)) arrange();
      drawView(true);
    },
    showTop() {
      shift = 0;
      if (scroller) scroller.scrollTop = 0;
      arrange();
    },
    showEnd() {
      isOpening = true;
      arrange();
    },
    scrollToItem(id) {
      const index = offsets.indexOf(id);
      if (!scroller || !drawn || index < 0) return;
      goal = id;
      isGliding = true;
      moveOn();
      const isNear = index >= drawn.first && index <= drawn.last;
      if (!isNear) {
        // The rows there get their heights first.
        scroller.scrollTop = middleOf(index);
        drawView(true);
      }
      scroller.scrollTo({ top: middleOf(index), behavior: isNear ? "smooth" : "instant" });
    },
    isHeldAtEnd,
    distances() {
      if (!scroller?.clientHeight) return null;
      return { toTop: scroller.scrollTop, toEnd: distanceToEnd(scroller) };
    },
    itemsInView() {
      if (!scroller || !box) return [];
      const from = scroller.scrollTop - box.offsetTop - shift;
      return landmarksIn(offsets, from, scroller.clientHeight).map(({ id }) => id);
    },
  };
}

/** As it is laid out: in a window that still grows into its place it looks smaller. */
function heightOf(element: HTMLElement): number {
  return Math.ceil(Number.parseFloat(getComputedStyle(element).height));
}

function setPixels(element: HTMLElement, property: "top" | "height", value: number): void {
  const text = `${value}px`;
  if (element.style[property] !== text) element.style[property] = text;
}
