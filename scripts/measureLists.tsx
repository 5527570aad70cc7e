/** Runs in a page: draws the same rows with our list and with a well-known one. */
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { Virtuoso } from "react-virtuoso";
import { VirtualList } from "../src/ui/list/VirtualList";
import { makeRows, Row } from "./listRows";
import type { ListRow } from "./listRows";
import { workOfFrame } from "./workOfFrame";

const HEIGHT = 800;
const ESTIMATE = 64;
const OVERSCAN = 6;

const draw = (row: ListRow): ReactNode => <Row {...row} />;

const LISTS = {
  ours: (rows: ListRow[]) => (
    <VirtualList
      className="list"
      style={{ height: HEIGHT }}
      items={rows}
      renderItem={draw}
      estimatedItemSize={ESTIMATE}
      overscanCount={OVERSCAN}
      stickToBottom
      initialScrollToBottom
    />
  ),
  theirs: (rows: ListRow[]) => (
    <Virtuoso
      className="list"
      style={{ height: HEIGHT }}
      data={rows}
      computeItemKey={(_, row) => row.id}
      itemContent={(_, row) => draw(row)}
      defaultItemHeight={ESTIMATE}
      increaseViewportBy={ESTIMATE * OVERSCAN}
      initialTopMostItemIndex={{ index: "LAST", align: "end" }}
    />
  ),
};

export type ListName = keyof typeof LISTS;

export interface ListFigures {
  /** Milliseconds until the last row stands in view. */
  open: number;
  /** Milliseconds of work for each frame while the list scrolls up. */
  frames: number[];
  /** How many frames showed no row at all. */
  emptyFrames: number;
  rowsInPage: number;
  /** How far rows have jumped under a resting reader while pictures loaded, in pixels. */
  jumped: number;
}

/** Opens a list at its end and scrolls it up by so many pixels a frame. */
export async function measureList(
  name: ListName,
  count: number,
  speed: number,
): Promise<ListFigures> {
  const rows = makeRows(count);
  const host = document.body.appendChild(document.createElement("div"));
  host.style.cssText = "position: absolute; inset: 0";
  const root = createRoot(host);
  const start = performance.now();
  root.render(LISTS[name](rows));
  while (!isInView(host.querySelector(`[data-row="${count - 1}"]`))) await frame();
  const open = performance.now() - start;
  const list = host.querySelector<HTMLElement>(".list")!;
  await pause(500);

  const shown = (): Element[] => [...host.querySelectorAll("[data-row]")].filter(isInView);
  const frames: number[] = [];
  let emptyFrames = 0;
  for (let count = 0; count < 300; count += 1) {
    frames.push(await workOfFrame(() => void (list.scrollTop -= speed)));
    if (shown().length === 0) emptyFrames += 1;
  }
  const rowsInPage = host.querySelectorAll("[data-row]").length;
  // Read after a frame: between a row's change and its painting nothing is in its place yet.
  await workOfFrame(() => {});
  const looked = shown()[0];
  const place = looked?.getBoundingClientRect().bottom ?? 0;
  await pause(500);
  await workOfFrame(() => {});
  const jumped = Math.abs((looked?.getBoundingClientRect().bottom ?? 0) - place);
  root.unmount();
  host.remove();
  return { open, frames, emptyFrames, rowsInPage, jumped };
}

/** Whether the row's lower edge is. */
function isInView(row: Element | null): boolean {
  const bottom = row?.getBoundingClientRect().bottom ?? 0;
  return bottom > 0 && bottom <= HEIGHT + 1;
}

function frame(): Promise<number> {
  return new Promise(requestAnimationFrame);
}

function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
