/*
 * Checks where menus are put as plain arithmetic: the window's size is stubbed and no element is
 * drawn. First menus at a pointer or a button come first, then second menus beside or over their
 * entry, and last whether a moving pointer is on its way into a second menu.
 */
import { expect, test, vi } from "vitest";
import { placeAtButton, placeAtPointer, placeSubmenu } from "./menuPlace";
import { leadsInto } from "./useSubmenuHover";

const size = { width: 280, height: 320 };

// Near the bottom the menu ends at the pointer, 758 - 320 = 438, and keeps 8 px from the right
// edge, 1024 - 280 - 8 = 736.
test.each([
  ["at the pointer", [1024, 768], [300, 200], { left: 300, top: 200, side: "right" }],
  ["above it near the bottom", [1024, 768], [1014, 758], { left: 736, top: 438, side: "left" }],
  ["in the corner of a low window", [1024, 300], [300, 90], { left: 300, top: 8, side: "right" }],
] as const)("a menu opens %s", (_, [width, height], [x, y], expected) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  expect(placeAtPointer({ x, y }, size)).toEqual(expected);
});

test.each([
  ["below its button", [1440, 900], [250, 60], { left: 260, top: 68, side: "right" }],
  ["inside on the right", [800, 900], [700, 60], { left: 508, top: 68, side: "left" }],
  ["above a button at the bottom", [1440, 900], [250, 880], { left: 260, top: 520 }],
  ["lifted where neither fits", [1440, 360], [250, 60], { left: 260, top: 28 }],
  ["without room beside it", [390, 844], [280, 120], { left: 98, top: 128, side: "over" }],
] as const)("a menu stands %s", (_, [width, height], [left, bottom], expected) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  // The button is 32 px high. A partial match lets the two rows about height leave out the side.
  expect(placeAtButton({ left, bottom, top: bottom - 32 }, size)).toMatchObject(expected);
});

test.each([
  ["beside its entry", "right", 200, { left: 590, top: 194, width: 240 }],
  ["lifted near the bottom", "left", 700, { left: 50, top: 440, width: 240 }],
  ["over its entry", "over", 200, { left: 300, top: 194, width: 280, isAbove: false }],
  ["over it, and above", "over", 700, { left: 300, top: 422, width: 280, isAbove: true }],
] as const)("a second menu stands %s", (_, side, entryTop, expected) => {
  vi.stubGlobal("innerHeight", 768);
  // The first menu spans 300 to 580, so a second one stands 10 px off, at 590 or at 300 - 10 - 240
  // = 50.
  const opener = { left: 300, width: 280, side, entryTop, entryHeight: 36 };
  expect(placeSubmenu(opener, 320)).toMatchObject(expected);
});

test.each([
  ["down into it", { x: 550, y: 330 }, true],
  ["straight down, to another entry", { x: 502, y: 330 }, false],
  ["away from it", { x: 400, y: 300 }, false],
  ["above it", { x: 560, y: 250 }, false],
])("a pointer goes %s", (_, now, expected) => {
  // Drawn on, the way to (550, 330) meets the menu's edge at x 600 and y 360, between 290 and 400;
  // the way to (502, 330) passes far below.
  const start = { x: 500, y: 300 };
  expect(leadsInto({ left: 600, right: 840, top: 290, bottom: 400 }, start, now)).toBe(expected);
  // The same menu reflected about x 500, for one that opens to the left.
  const mirrored = { left: 160, right: 400, top: 290, bottom: 400 };
  expect(leadsInto(mirrored, start, { x: 1000 - now.x, y: now.y })).toBe(expected);
});
