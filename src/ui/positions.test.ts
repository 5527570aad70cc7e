/*
 * Checks where a context menu and a rail's tooltip are placed, both at ease and where the window's
 * edges leave no room.
 */
import { expect, it } from "vitest";
import { resolveCompactRailTooltipPosition } from "./compactRailTooltipPosition";
import { resolveContextMenuPosition } from "./contextMenuPosition";

// The test window is 1024 by 768.

it.each([
  ["at the pointer", { x: 300, y: 200 }, { left: 300, top: 200 }],
  ["upwards and inside in the far corner", { x: 1014, y: 758 }, { left: 796, top: 498 }],
  ["in the near corner when it fills the window", { menuHeight: 800, y: 90 }, { left: 8, top: 8 }],
])("opens a menu %s", (_, menu, position) => {
  // A menu 800 high can't fit into 768, so its top left corner stays in view at 8 and 8.
  expect(resolveContextMenuPosition(menu)).toEqual(position);
});

const item = (left: number, top: number) => ({ left, right: left + 50, top, height: 40 });

// The first item ends at 20 + 50 = 70 and its tooltip starts at 82, a gap of 12.
it.each([
  ["right of its item", item(20, 300), { left: 82, top: 300, side: "right", arrowTop: 20 }],
  ["left of an item at the edge", item(960, 300), { left: 768, top: 300, side: "left" }],
  ["inside, its arrow still at the item", item(20, 738), { top: 718, arrowTop: 28 }],
  ["nowhere without an item", null, { left: 0, top: 0, side: "right", arrowTop: 20 }],
])("places a rail's tooltip %s", (_, targetRect, position) => {
  // A row may leave out fields that it isn't about, as toMatchObject compares just those named.
  expect(resolveCompactRailTooltipPosition({ targetRect })).toMatchObject(position);
});
