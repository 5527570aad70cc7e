import { useEffect, useEffectEvent, useInsertionEffect, useRef } from "react";
import type { RefObject } from "react";
import { createStore, useStore } from "zustand";
import { composesWord } from "./composesWord";
import { isTextField } from "./isTextField";
import { isNewcomer } from "./newcomers";

interface Layer {
  /** As the style sheets have it: what is drawn on top has the keyboard. */
  level: number;
  onEscape(): void;
  /** What the focus may not leave, for a layer that covers the page. */
  box?: HTMLElement;
  /** Where it goes afterwards: to the first of them that is still there, and as it stood there. */
  waysBack?: readonly HTMLElement[];
  asBefore?: FocusOptions;
}

/** What lies over the page now, the topmost last. */
const openLayers: Layer[] = [];
const pageCovers = createStore<{ boxes: readonly HTMLElement[] }>(() => ({ boxes: [] }));

/** Nobody can press what stands beneath a box over the whole page. `except` selects boxes that don't count. */
export function useIsPageCovered(except: string): boolean {
  return useStore(pageCovers, ({ boxes }) => boxes.some((box) => !box.matches(except)));
}

function noteCovers(): void {
  pageCovers.setState({ boxes: openLayers.flatMap(({ box }) => box ?? []) });
}

/**
 * Escape closes what is open, the topmost alone, and not even that one when something smaller inside it
 * has already used the key and prevented its default. Without a box it lies on whatever is on top by then.
 */
export function useEscape(
  isOpen: boolean,
  onEscape: () => void,
  boxRef?: RefObject<HTMLElement | null>,
): void {
  const escape = useEffectEvent(onEscape);
  useEffect(() => {
    if (!isOpen) return undefined;
    const level = boxRef ? levelOf(boxRef.current) : (openLayers.at(-1)?.level ?? 0);
    const closeLayer = openLayer({ level, onEscape: () => escape() });
    return () => {
      closeLayer();
      focusTop();
    };
  }, [isOpen, boxRef]);
}

/** A press beside what is open closes it, unless the callback knows better from what was pressed. */
export function usePressOutside(
  areaRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  onPress: (pressed: Node, press: PointerEvent) => void,
): void {
  const close = useEffectEvent(onPress);
  useEffect(() => {
    if (!isOpen) {
      return undefined;
    }
    const closeOutside = (press: PointerEvent): void => {
      const pressed = press.target as Node;
      if (!areaRef.current?.contains(pressed)) {
        close(pressed, press);
      }
    };
    // On its way down, before whatever is pressed can stop it.
    document.addEventListener("pointerdown", closeOutside, true);
    return () => document.removeEventListener("pointerdown", closeOutside, true);
  }, [areaRef, isOpen]);
}

/**
 * The keyboard closes what it leaves, which may lie over where it has gone on to. It comes back from a
 * dialog over both.
 */
export function useFocusOutside(
  areaRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  onLeave: () => void,
): void {
  const leave = useEffectEvent(onLeave);
  useEffect(() => {
    if (!isOpen) {
      return undefined;
    }
    const closeOutside = ({ target }: Event): void => {
      const focused = target as Node;
      const area = areaRef.current;
      // What surrounds the area gets the focus when something is pressed that can't hold it.
      const isBeside = !area?.contains(focused) && !focused.contains(area);
      if (isBeside && !openLayers.at(-1)?.box?.contains(focused)) {
        leave();
      }
    };
    document.addEventListener("focusin", closeOutside);
    return () => document.removeEventListener("focusin", closeOutside);
  }, [areaRef, isOpen]);
}

/** Keeps the focus inside a box that covers the page, and gives it back when the box closes. */
export function useOverlay(
  boxRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  onEscape: () => void,
): void {
  const escape = useEffectEvent(onEscape);

  // Read before a field inside takes the focus, which happens ahead of other effects.
  const waysBack = useRef<readonly HTMLElement[]>([]);
  const asBefore = useRef<FocusOptions>(undefined);
  useInsertionEffect(() => {
    if (isOpen) {
      const replaced = openLayers.findLast(({ box }) => box);
      const isNowhere = document.activeElement === document.body;
      asBefore.current = (isNowhere && replaced?.asBefore) || focusedAsNow();
      waysBack.current = [...waysBackTo(document.activeElement), ...(replaced?.waysBack ?? [])];
    }
  }, [isOpen]);

  useEffect(() => {
    const box = boxRef.current;
    if (!isOpen || !box) {
      return undefined;
    }
    const closeLayer = openLayer({
      level: levelOf(box),
      box,
      waysBack: waysBack.current,
      asBefore: asBefore.current,
      onEscape: () => escape(),
    });
    focusTop();
    return () => {
      closeLayer();
      const { activeElement } = document;
      const focusIsLost = activeElement === document.body || box.contains(activeElement);
      if (focusIsLost) {
        const wayBack = waysBack.current.find((way) => way.isConnected && way !== document.body);
        wayBack?.focus(asBefore.current);
      }
      focusTop();
    };
  }, [boxRef, isOpen]);
}

/**
 * For giving the focus back to where it is now. After Escape some browsers would mark it as the keyboard's, also for
 * whoever has come there by hand.
 */
export function focusedAsNow(): FocusOptions {
  const isMarked = document.activeElement?.matches(":focus-visible");
  return { preventScroll: true, ...(!isMarked && { focusVisible: false }) };
}

/** What opened a box may go with what is done there: then the keyboard goes on from what surrounded it. */
function waysBackTo(opener: Element | null): HTMLElement[] {
  const ways: (Element | null | undefined)[] = [opener];
  for (let around = opener?.parentElement?.closest("[tabindex]"); around;) {
    ways.push(around);
    around = around.parentElement?.closest("[tabindex]");
  }
  return ways.filter((way) => way instanceof HTMLElement);
}

function levelOf(element: Element | null): number {
  if (!element) return 0;
  const { zIndex } = getComputedStyle(element);
  return Number(zIndex) || levelOf(element.parentElement);
}

/** Whoever writes when a window comes by itself writes on, and can go there. */
function focusTop(): void {
  const { activeElement } = document;
  const box = openLayers.at(-1)?.box;
  if (!box || box.contains(activeElement)) return;
  if (!(isNewcomer(box) && isTextField(activeElement))) box.focus({ preventScroll: true });
}

/** Puts a layer over all that are not drawn above it; the result takes it away again. */
function openLayer(layer: Layer): () => void {
  const beneath = openLayers.findLastIndex(({ level }) => level <= layer.level);
  openLayers.splice(beneath + 1, 0, layer);
  if (openLayers.length === 1) {
    document.addEventListener("keydown", handleKey);
  }
  noteCovers();
  return () => {
    openLayers.splice(openLayers.indexOf(layer), 1);
    noteCovers();
    if (openLayers.length === 0) {
      document.removeEventListener("keydown", handleKey);
    }
  };
}

function handleKey(event: KeyboardEvent): void {
  // Escape may also end the typing of a composed letter.
  if (event.defaultPrevented || composesWord(event)) {
    return;
  }
  if (event.key === "Escape") {
    event.preventDefault();
    openLayers.at(-1)?.onEscape();
  } else if (event.key === "Tab") {
    const box = openLayers.findLast((layer) => layer.box)?.box;
    if (box) {
      keepFocusInside(box, event);
    }
  }
}

const FOCUSABLE =
  "a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, summary, audio[controls], video[controls], [contenteditable], [tabindex]";

function keepFocusInside(box: HTMLElement, event: KeyboardEvent): void {
  const stops = [...box.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && element.getClientRects().length > 0,
  );
  const focused = document.activeElement;
  const leaves = event.shiftKey
    ? focused === stops[0] || focused === box
    : focused === stops.at(-1);
  const isInside = box.contains(focused);
  if (leaves || !isInside) {
    event.preventDefault();
    // Who comes from elsewhere first hears what this is, and answers nothing by a key meant for there.
    ((isInside && stops.at(event.shiftKey ? -1 : 0)) || box).focus();
  }
}
